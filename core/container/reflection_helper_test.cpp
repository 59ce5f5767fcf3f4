#include "core/container/reflection_helper.h"

#include <gtest/gtest.h>
#include <stdexcept>

namespace Qorvel::Core::Util {
namespace {

struct Screen {
  explicit Screen(int width_) : width(width_) {
    if (width < 0) throw std::invalid_argument("narrow");
  }
  int width;
};

TEST(ReflectionHelper, FindsWhatThisBuildHas) {
  using ReflectionHelper::TryGetProperty;
  using ReflectionHelper::TryResolve;
  ReflectionHelper::Register("Shop.BigScreen",
                             ReflectionHelper::Factory<Screen, int>(
                                 [](int width) { return std::make_unique<Screen>(2 * width); }));
  ReflectionHelper::Register("Shop.BigScreen.Title", std::string("Welcome"));

  EXPECT_TRUE(ReflectionHelper::TryResolveType("Shop.BigScreen"));
  EXPECT_FALSE(ReflectionHelper::TryResolveType("Shop.SmallScreen"));
  EXPECT_EQ(TryResolve<Screen>("Shop.BigScreen", 21)->width, 42);
  EXPECT_EQ(TryResolve<Screen>("Shop.BigScreen", -1), nullptr);
  EXPECT_EQ(TryResolve<Screen>("Shop.BigScreen"), nullptr);
  EXPECT_EQ(TryResolve<Screen>("Shop.SmallScreen", 21), nullptr);

  EXPECT_EQ(TryGetProperty<std::string>("Shop.BigScreen", "Title"), "Welcome");
  EXPECT_EQ(TryGetProperty<int>("Shop.BigScreen", "Title"), 0);
  EXPECT_EQ(TryGetProperty<std::string>("Shop.BigScreen", "Width"), std::nullopt);

  using ReflectionHelper::TryResolveStaticMethod;
  ReflectionHelper::Register("Shop.BigScreen.Half",
                             std::function<int(int)>([](int width) { return width / 2; }));
  EXPECT_EQ(TryResolveStaticMethod<int(int)>("Shop.BigScreen", "Half")(42), 21);
  EXPECT_FALSE(TryResolveStaticMethod<void()>("Shop.BigScreen", "Half"));
}

}  // namespace
}  // namespace Qorvel::Core::Util
