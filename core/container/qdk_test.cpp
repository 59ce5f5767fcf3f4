/*
 * Tests the container through a log of events: services write "+" when made, "-" when disposed and
 * "~" when destroyed, followed by their letter. Tests register factories on a fresh builder,
 * build, and compare the log with the expected order. Clearing it between building and ending lets
 * a test look at the end alone.
 */
#include "core/container/qdk.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "core/container/qdk_builder.h"

namespace Qorvel::Core {
namespace {

std::vector<std::string> events;

/// Tells when it is made, disposed and destroyed.
template <char Name>
struct Service {
  explicit Service(std::string detail_ = "") : detail(std::move(detail_)) {
    events.push_back(std::string("+") + Name + detail);
  }
  virtual ~Service() { events.push_back(std::string("~") + Name); }
  void Dispose() { events.push_back(std::string("-") + Name); }
  std::string detail;
};
// A type of its own, not an alias, so that A and Service<'A'> can be registered side by side.
struct A : Service<'A'> {
  using Service::Service;
};
struct B : Service<'B'> {
  using Service::Service;
};
struct C : Service<'C'> {
  using Service::Service;
};

// The needed services are asked for and let go again; only the order in which that makes them
// matters.
template <class T, class... Needed>
auto Make() {
  return [](Qdk::Initializer& services) {
    (services.Get<Needed>(), ...);
    return std::make_unique<T>();
  };
}

class QdkTest : public testing::Test {
 protected:
  // The log is global and would otherwise still hold the events of the test before.
  void SetUp() override { events.clear(); }
  std::string BuildError() const {
    try {
      builder.Build();
    } catch (const std::exception& error) {
      return error.what();
    }
    return "";
  }
  using Events = std::vector<std::string>;
  Qdk::Builder builder{{.AppId = "gl", .AppVersion = "1.2"}};
};

TEST_F(QdkTest, MakesEachServiceAfterWhatItNeedsAndEndsItBefore) {
  builder.SetFactory<A>(Make<A, B>());
  builder.SetFactory<C>(Make<C>());
  builder.SetFactory<B>(Make<B>());
  {
    const Qdk qdk = builder.Build();
    // A comes first in the builder, but its factory asks for B, so B is finished before it. The
    // end is the reverse of B, A, C.
    EXPECT_EQ(events, (Events{"+B", "+A", "+C"}));
    EXPECT_EQ(qdk.Get<B>(), qdk.Get<B>());
    EXPECT_EQ(qdk.Get<QdkSettings>()->AppVersion, "1.2");
    events.clear();
  }
  EXPECT_EQ(events, (Events{"-C", "~C", "-A", "~A", "-B", "~B"}));
}

TEST_F(QdkTest, AReplacedFactoryKeepsItsPlace) {
  builder.SetFactory<A>(Make<A>());
  builder.SetFactory<B>(Make<B>());
  builder.SetFactory<A>([](auto&) { return std::make_unique<A>("2"); });
  const auto qdk = builder.Build();
  EXPECT_EQ(events, (Events{"+A2", "+B"}));
}

TEST_F(QdkTest, DecoratorsChangeWhatTheFactoryMade) {
  // Returns a value, which becomes a new string. So the "a" that Set shares between builds stays
  // as it was, and the last build below gives "a" again.
  builder.AddDecorator<std::string>([](auto&, auto text) { return *text + "b"; });
  builder.AddDecorator<std::string>([](auto&, auto text) {
    *text += "c";
    return text;
  });
  // No factory for A follows, so this decorator never runs.
  builder.AddDecorator<A>([](auto&, auto service) { return service; });
  builder.Set<std::string>("a");
  EXPECT_EQ(*builder.Build().Get<std::string>(), "abc");
  EXPECT_TRUE(builder.RemoveDecorators<std::string>());
  EXPECT_FALSE(builder.RemoveDecorators<std::string>());
  EXPECT_EQ(*builder.Build().Get<std::string>(), "a");
}

TEST_F(QdkTest, AServiceUnderTwoTypesIsDisposedOnceWithTheOlder) {
  builder.SetFactory<A>(Make<A>());
  builder.SetFactory<B>(Make<B>());
  // Only A's entry, the older one, ends the shared instance: when this entry goes, AreSame still
  // finds A in the list.
  builder.SetFactory<Service<'A'>>([](auto& services) { return services.template Get<A>(); });
  // A null service can be registered and got, but there is nothing to dispose, so C leaves no
  // event.
  builder.SetFactory<C>([](auto&) { return nullptr; });
  {
    const auto qdk = builder.Build();
    EXPECT_EQ(qdk.Get<Service<'A'>>(), qdk.Get<A>());
    EXPECT_EQ(qdk.Get<C>(), nullptr);
    events.clear();
  }
  EXPECT_EQ(events, (Events{"-B", "~B", "-A", "~A"}));
}

TEST_F(QdkTest, DisposalActionsRunNewestFirstWhateverTheyThrow) {
  const auto note = [](const char* text) { return [text] { events.push_back(text); }; };
  builder.OnDispose<A>(note("first"));
  // B has no factory, so its action never runs.
  builder.OnDispose<B>(note("never"));
  builder.SetFactory<A>([&](Qdk::Initializer& services) {
    // The actions of A are "first", this one and "last". Run backwards, this one throws between
    // the other two, and "first" still runs.
    services.OnDispose<A>([] { throw std::runtime_error("in a disposal action"); });
    services.OnDispose<A>(note("last"));
    return std::make_unique<A>();
  });
  auto qdk = builder.Build();
  events.clear();
  qdk.Dispose();
  EXPECT_EQ(events, (Events{"last", "first", "-A", "~A"}));
  EXPECT_THROW(qdk.Get<A>(), std::runtime_error);
}

TEST_F(QdkTest, AServiceThatEndsMayAskForTheEndOfAll) {
  std::optional<Qdk> qdk;
  builder.SetFactory<A>(Make<A>());
  builder.SetFactory<B>(Make<B, A>());
  // Comes back into Dispose while it is running; the inner call returns at once and the outer loop
  // goes on to A.
  builder.OnDispose<B>([&] { qdk->Dispose(); });
  qdk.emplace(builder.Build());
  events.clear();
  qdk->Dispose();
  EXPECT_EQ(events, (Events{"-B", "~B", "-A", "~A"}));
}

TEST_F(QdkTest, SaysWhyAServiceCanNotBeMade) {
  builder.SetFactory<A>(Make<A, B>());
  EXPECT_EQ(BuildError(),
            "Attempting to get B which has not been registered with set or set factory");
  builder.SetFactory<B>(Make<B, A>());
  EXPECT_EQ(BuildError(), "Cycle detected when executing factory for A\nB -> A -> A");
}

struct Base : Qdk::Dependency<> {
  static void Init(Qdk::Builder& builder) {
    events.push_back("Base");
    builder.Set<std::string>("base");
  }
};
struct Left : Qdk::Dependency<Base> {
  static void Init(Qdk::Builder& builder) {
    events.push_back("Left");
    // Replaces "base", which shows that Init of the required module ran earlier.
    builder.Set<std::string>("left");
  }
};
struct Right : Qdk::Dependency<Base> {
  static constexpr std::array DependencyUnions{
      DependencyUnionExpected{"Shop.left", "Shop.Extra.Missing"}};
  static void Init(Qdk::Builder&) { events.push_back("Right"); }
};
struct Root : Qdk::Dependency<Left, Right> {
  static void Init(Qdk::Builder&) { events.push_back("Root"); }
};

TEST_F(QdkTest, ModulesComeOnceAndAfterThoseTheyRequire) {
  builder.Register<Left>();
  EXPECT_EQ(*builder.Build().Get<std::string>(), "left");
  // Left is skipped as known already, and Right skips Base, so each name is in the log once.
  builder.Register<Root>();
  EXPECT_EQ(events, (Events{"Base", "Left", "Right", "Root"}));
  EXPECT_EQ(BuildError(),
            "The class Right requires Missing if left is registered. Please either register the "
            "package Shop.Extra containing Missing or remove the package Shop containing left");
  EXPECT_EQ(*builder.Build(false).Get<std::string>(), "left");
}

}  // namespace
}  // namespace Qorvel::Core
