/*
 * Checks the exact texts of failures, the difference between absent and empty values, and the life
 * of the callback. The callback belongs to the process, so the test that sets one has to remove it
 * again.
 */
#include "core/results/preconditions.h"

#include <functional>
#include <gtest/gtest.h>
#include <memory>

namespace Qorvel::Core::ErrorHandling {
namespace {

TEST(Preconditions, SaysWhatWasWrong) {
  // There is no argument 9, but a passed check returns before it reads the format.
  EXPECT_TRUE(Preconditions::True(true, "never formatted {9}"));
  // An empty message counts as none, and adds no space at the end. In the last case {1} lies
  // behind the only argument and reaches the default message.
  const std::pair<PreconditionsResult, std::string> cases[] = {
      {Preconditions::True(false), "Precondition Failed! Statement is not true."},
      {Preconditions::True(false, ""), "Precondition Failed! Statement is not true."},
      {Preconditions::False(true, "disposed"),
       "Precondition Failed! Statement is not false. disposed"},
      {Preconditions::False(true, "Too many {0} in {1}", 3, "store"),
       "Precondition Failed! Statement is not false. Too many 3 in store"},
      {Preconditions::True(false, "{0}: {1}", "x"),
       "Precondition Failed! Statement is not true. x: Statement is not true."},
  };
  for (const auto& [result, expected] : cases) {
    EXPECT_FALSE(result);
    EXPECT_EQ(result.ErrorMessage, expected);
  }
  // "x" is 0 and the default message is 1, so 2 is the first number without an argument.
  EXPECT_THROW(Preconditions::True(false, "{2}", "x"), FormatError);
}

TEST(Preconditions, TellsAbsentFromEmpty) {
  const std::shared_ptr<int> none;
  EXPECT_TRUE(Preconditions::Null(none));
  // A std::function without a target compares equal to nullptr.
  EXPECT_FALSE(Preconditions::NotNull(std::function<void()>()));
  EXPECT_TRUE(Preconditions::NotNull(std::make_unique<int>()));
  EXPECT_TRUE(Preconditions::NullStruct(std::optional<int>()));
  // 0 is a value like any other; only an optional without one is null.
  EXPECT_TRUE(Preconditions::NotNullStruct(std::optional(0)));

  const std::optional<std::string> absent;
  EXPECT_TRUE(Preconditions::NullOrEmpty(absent));
  EXPECT_TRUE(Preconditions::NullOrEmpty(""));
  EXPECT_FALSE(Preconditions::NotNullOrEmpty(absent));
  EXPECT_FALSE(Preconditions::NotNullOrEmpty(""));
  // The check sees only a view of this temporary string, which lives until the end of the
  // statement.
  EXPECT_TRUE(Preconditions::NotNullOrEmpty(std::string("x")));
}

TEST(Preconditions, TheCallbackHearsFailuresUntilItIsRemoved) {
  std::vector<std::string> heard;
  Preconditions::EnablePreconditionFailCallback([&](const auto& text) { heard.push_back(text); });
  EXPECT_TRUE(Preconditions::True(true));
  EXPECT_FALSE(Preconditions::True(false, "first"));
  // Must happen before `heard` goes out of scope, because the callback refers to it.
  Preconditions::DisablePreconditionFailCallback();
  EXPECT_FALSE(Preconditions::True(false, "second"));
  EXPECT_EQ(heard, std::vector<std::string>{"Precondition Failed! Statement is not true. first"});
}

}  // namespace
}  // namespace Qorvel::Core::ErrorHandling
