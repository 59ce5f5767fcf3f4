/*
 * Checks that the current object follows the newest living `MakeCurrent`, and that using a missing
 * one ends the program.
 */
#include "engine/runtime/current.h"

#include <gtest/gtest.h>
#include <optional>

namespace Engine {
namespace {

TEST(MakeCurrent, WhatIsLeftIsCurrentWhicheverGoesFirst) {
  int one = 1;
  int two = 2;
  int three = 3;
  std::optional<MakeCurrent<int>> first(one);
  std::optional<MakeCurrent<int>> second(two);
  EXPECT_EQ(current<int>, &two);
  // Unlinks the older entry from under the newer one, which must stay current.
  first.reset();
  EXPECT_EQ(current<int>, &two);
  std::optional<MakeCurrent<int>> third(three);
  third.reset();
  EXPECT_EQ(current<int>, &two);
  second.reset();
  EXPECT_EQ(current<int>, nullptr);
}

struct Weather {};

TEST(MakeCurrent, WhoeverNeedsWhatIsNotThereLearnsItsName) {
  EXPECT_DEATH(static_cast<void>(*current<const Weather>), "There is no Weather yet");
}

}  // namespace
}  // namespace Engine
