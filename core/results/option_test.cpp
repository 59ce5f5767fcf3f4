/*
 * Pins down how Option treats absence: reading it gives a default, mapping it gives another empty
 * option, and equality and hash go by the value read. It also covers building options from
 * pointers and ranges, and flattening many of them. Short tests of Either, Unit and Ref follow.
 * The tests share no state.
 */
#include "core/results/option.h"

#include <gtest/gtest.h>
#include <map>
#include <memory>
#include <vector>

#include "core/results/either.h"
#include "core/results/ref.h"
#include "core/results/unit.h"

namespace Qorvel::Core::Util {
namespace {

using Number = Option<int>;

TEST(Option, GivesItsValueOrAnother) {
  const auto five = Number::Some(5);
  const auto none = Number::None();
  EXPECT_EQ(none.Value(), 0);
  EXPECT_EQ(none.ValueOrElse(7), 7);
  EXPECT_EQ(five.ValueOrElse(7), 5);
  EXPECT_EQ(five.ToString(), "Some(5)");
  EXPECT_EQ(none.ToString(), "None");
}

TEST(Option, PassesItsValueThroughFunctions) {
  const auto five = Number::Some(5);
  const auto none = Number::None();
  const auto half = [](int value) { return value % 2 == 0 ? Number::Some(value / 2) : Number(); };
  const auto is_odd = [](int value) { return value % 2 != 0; };
  const std::map<int, std::string> names{{5, "five"}};

  EXPECT_EQ(five.Map([](int value) { return ToText(value); }).Value(), "5");
  EXPECT_TRUE(none.Map(is_odd).IsEmpty());
  // Here the option holds a value, but 5 is odd, so the empty result comes from `half` itself.
  // FlatMap returns that option as it is instead of wrapping it in another.
  EXPECT_TRUE(five.FlatMap(half).IsEmpty());
  EXPECT_EQ(Number::Some(4).FlatMap(half).Value(), 2);
  EXPECT_EQ(five.FlatLookup(names).Value(), "five");
  EXPECT_TRUE(Number::Some(6).FlatLookup(names).IsEmpty());
  EXPECT_TRUE(five.Filter(is_odd).IsSet());
  EXPECT_TRUE(Number::Some(4).Filter(is_odd).IsEmpty());
  EXPECT_TRUE(five.Contains(5));
  // Contains compares the stored optional and not Value(), so an empty option doesn't contain 0
  // although it equals Some(0).
  EXPECT_FALSE(none.Contains(0));
}

TEST(Option, AnEmptyOneEqualsTheDefault) {
  EXPECT_EQ(Number::None(), Number::Some(0));
  // Options that are equal must have equal hashes, or unordered containers would break. Both
  // therefore go through Value().
  EXPECT_EQ(std::hash<Number>()(Number::None()), std::hash<Number>()(Number::Some(0)));
  EXPECT_NE(Number::None(), Number::Some(1));
}

TEST(Option, IsMadeFromWhatMayBeNull) {
  using Pointer = Option<std::shared_ptr<int>>;
  // Some takes what it gets; only Create looks for null.
  EXPECT_TRUE(Pointer::Some(nullptr).IsSet());
  EXPECT_TRUE(Pointer::Create(nullptr).IsEmpty());
  // Zero is a proper number, so Create leaves arithmetic types out of its null test.
  EXPECT_TRUE(Number::Create(0).IsSet());
  // Unscoped on purpose: it converts to bool and Left is 0, so without the exception for enums
  // Create would take it for null.
  enum Side { Left, Right };
  EXPECT_TRUE(Option<Side>::Create(Left).IsSet());
  // Only the first element counts. It is null, so the result is empty, and the pointer behind it
  // isn't looked for.
  EXPECT_TRUE(
      FirstOption(std::vector<std::shared_ptr<int>>{nullptr, std::make_shared<int>(1)}).IsEmpty());
  EXPECT_EQ(FirstOption(std::vector{3, 4}).Value(), 3);
  EXPECT_TRUE(FirstOption(std::vector<int>()).IsEmpty());
}

TEST(Option, ManyFlattenToTheirValues) {
  std::vector<int> values;
  const std::vector options{Number::Some(1), Number::None(), Number::Some(3)};
  // Joining works because an option is itself a range of one element or none.
  for (const int value : options | Flatten) values.push_back(value);
  EXPECT_EQ(values, (std::vector{1, 3}));

  std::map<std::string, int> named;
  const std::map<std::string, Number> by_name{{"a", Number::Some(1)}, {"b", Number::None()}};
  // Empty options are filtered out before their values are read; otherwise "b" would turn up with
  // the default 0.
  for (const auto& [name, value] : by_name | FlattenValues) named[name] = value;
  EXPECT_EQ(named, (std::map<std::string, int>{{"a", 1}}));
}

TEST(Either, KnowsItsSide) {
  using Reply = Either<int, std::string>;
  const Reply payload = 5;
  const Reply error = std::string("offline");
  EXPECT_EQ(payload.ToString(), "Either(Left(5))");
  EXPECT_EQ(error.ToString(), "Either(Right(offline))");
  EXPECT_EQ(payload, Reply::Left(5));
  EXPECT_EQ(std::hash<Reply>()(payload), std::hash<Reply>()(Reply::Left(5)));

  using Same = Either<int, int>;
  // With the same type and value on both sides, only the side tells them apart.
  EXPECT_NE(Same::Left(1), Same::Right(1));
  int right = 0;
  Same::Right(4).Match([](int) {}, [&](int value) { right = value; });
  EXPECT_EQ(right, 4);
}

TEST(Unit, AllAreOne) {
  EXPECT_EQ(Unit(), Unit());
  EXPECT_LE(Unit(), Unit());
  EXPECT_EQ(ToText(Unit()), "()");
}

TEST(Ref, KnowsWhetherItsValueHasCome) {
  Ref<int> number;
  EXPECT_FALSE(number.IsSet());
  // 0 is also what an unset Ref<int> holds, so the flag has to make the difference.
  number.SetValue(0);
  EXPECT_TRUE(number.IsSet());
}

}  // namespace
}  // namespace Qorvel::Core::Util
