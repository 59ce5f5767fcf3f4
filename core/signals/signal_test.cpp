/*
 * Exercises signals, both on the shared bus and as a member of an object, along with the commands
 * mapped to them and the notifier for changed properties. The empty signal types are keys: the bus
 * finds its signal by type alone. Listeners and commands append to one shared string, so its final
 * text shows who ran and in which order. The fixture clears that text before each test.
 */
#include "core/signals/signal.h"

#include <gtest/gtest.h>
#include <memory>
#include <stdexcept>
#include <string>

#include "core/signals/property_updated_notifier.h"
#include "core/signals/signal_command_map.h"

namespace Pennoro::Core {
namespace {

using Commands::SignalCommandMap;
using Signals::Signal;
using Signals::SignalBus;

struct NameSignal : Signal<std::string> {};
struct TitleSignal : Signal<std::string> {};
struct MoveSignal : Signal<int, int> {};

std::string heard;

struct Greet {
  explicit Greet(std::string name_) : name(std::move(name_)) {}
  void Execute() const { heard += "Hello " + name + ". "; }
  std::string name;
};

struct Leave {
  // The argument is unused, but commands are built from what the signal carries, so the
  // constructor has to accept it.
  explicit Leave(const std::string&) {}
  void Execute() const { heard += "Bye. "; }
};

class SignalTest : public testing::Test {
 protected:
  void SetUp() override { heard.clear(); }
  Engine::Lifetime lifetime;
};

TEST_F(SignalTest, TheBusHasOneSignalOfEachType) {
  lifetime += SignalBus::Get<NameSignal>().AddListener([](const auto& name) { heard += name; });
  // Both signals carry a string. If the bus went by argument type, "Duke" would be heard, too.
  SignalBus::Get<TitleSignal>().Emit("Duke");
  SignalBus::Get<NameSignal>().Emit("Ada");
  EXPECT_EQ(heard, "Ada");
}

TEST_F(SignalTest, CommandsRunAfterListenersAndInTheirOrder) {
  {
    SignalCommandMap commands;
    // The second Greet here and the repeated mapping below add nothing: one emit gives one "Hello"
    // and one "Bye".
    commands.Map<NameSignal>().To<Greet>().To<Leave>().To<Greet>();
    commands.Map<NameSignal>().To<Greet>();
    auto& signal = SignalBus::Get<NameSignal>();
    // Added after the commands were mapped, yet "Ada! " is expected first, so the time of
    // registration doesn't decide.
    lifetime += signal.AddListener([](const auto& name) { heard += name + "! "; });
    signal.Emit("Ada");
    EXPECT_EQ(heard, "Ada! Hello Ada. Bye. ");

    // Takes away the listener but not the commands, so Bo gets "Hello Bo. Bye. " without "Bo! ".
    signal.RemoveAllListeners();
    signal.Emit("Bo");
  }
  // The map has gone out of scope and its commands with it, so this adds no text.
  SignalBus::Get<NameSignal>().Emit("nobody");
  EXPECT_EQ(heard, "Ada! Hello Ada. Bye. Hello Bo. Bye. ");
}

TEST_F(SignalTest, AListenerThatThrowsEndsTheEmit) {
  SignalCommandMap commands;
  commands.Map<NameSignal>().To<Greet>();
  lifetime += SignalBus::Get<NameSignal>().AddListener(
      [](const auto&) { throw std::runtime_error("no name"); });
  EXPECT_THROW(SignalBus::Get<NameSignal>().Emit("Ada"), std::runtime_error);
  // The listener threw before the turn of the commands, so Greet never ran.
  EXPECT_EQ(heard, "");
}

TEST_F(SignalTest, TheSenderMayGoWhileItsListenersAreCalled) {
  struct Button {
    std::string name = "a name too long for the text's own buffer";
    Signal<std::string> clicked;
  };
  auto button = std::make_unique<Button>();
  // Destroys the signal in the middle of its own emit, together with the string that was passed to
  // it. The next listener must still get the whole name, of which it keeps the first 6 characters,
  // "a name".
  lifetime += button->clicked.AddListener([&](const auto&) { button.reset(); });
  lifetime += button->clicked.AddListener([](const auto& name) { heard += name.substr(0, 6); });
  lifetime += button->clicked.AddBaseListener([](const auto&) { heard += "never"; });
  button->clicked.Emit(button->name);
  EXPECT_EQ(heard, "a name");
}

TEST_F(SignalTest, CarriesSeveralArguments) {
  auto& signal = SignalBus::Get<MoveSignal>();
  // 10 * 4 + 2 gives 42, while swapped arguments would give 24.
  lifetime += signal.AddListener([](int x, int y) { heard = std::to_string(10 * x + y); });
  signal.Emit(4, 2);
  EXPECT_EQ(heard, "42");
}

TEST(PropertyUpdatedNotifier, TellsOnlyOfAnotherValue) {
  Qorvel::Core::Util::PropertyUpdatedNotifier<std::string> notifier;
  std::string changed;
  const auto listening =
      notifier.OnPropertyUpdated([&](const std::string& name) { changed += name; });
  int coins = 5;
  EXPECT_FALSE(notifier.TryNotifyPropertyUpdated(coins, 5, "coins"));
  // Assigns the 7 as well as telling the listener. Had the call with the equal value told it, too,
  // the text would be "coinscoins".
  EXPECT_TRUE(notifier.TryNotifyPropertyUpdated(coins, 7, "coins"));
  EXPECT_EQ(coins, 7);
  EXPECT_EQ(changed, "coins");
}

}  // namespace
}  // namespace Pennoro::Core
