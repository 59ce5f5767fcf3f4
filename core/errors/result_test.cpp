/*
 * Checks that `TRY` and `CO_TRY` unwrap a success and pass a failure on, through functions and
 * tasks with different success types. A quarter is the half of a half here, so an odd number at
 * either step ends the chain.
 */
#include "core/errors/result.h"

#include <gtest/gtest.h>
#include <memory>

#include "engine/runtime/task.h"

namespace Qorvel::Core::Util {
namespace {

enum class LevelError { None, NoSuchLevel, Unreadable };

Result<int, LevelError> Half(int number) {
  if (number % 2 != 0) return Fail(LevelError::NoSuchLevel, Format("{0} is odd", number));
  return number / 2;
}

Result<std::string, LevelError> Quarter(int number) {
  const int half = TRY(Half(number));
  return ToText(TRY(Half(half)));
}

Result<LevelError> CheckQuarter(int number) {
  // The value is dropped. A failure carries only the error, so it also fits a result that has no
  // success value.
  TRY(Quarter(number));
  return Result<LevelError>::Success();
}

TEST(ResultTest, TryPassesTheSameFailureOn) {
  EXPECT_EQ(Quarter(12).SuccessValue(), "3");
  // 6 gives 3, which the second `Half` refuses, so the message names 3.
  const auto failed = Quarter(6);
  EXPECT_EQ(failed.ErrorValue(), LevelError::NoSuchLevel);
  EXPECT_EQ(failed.ErrorInfo()->Message(), "3 is odd");
  EXPECT_TRUE(CheckQuarter(4).IsSuccessful());
  EXPECT_FALSE(CheckQuarter(3).IsSuccessful());
}

Engine::Task<Result<std::unique_ptr<int>, LevelError>> HalfLater(Engine::Task<int> number) {
  co_return std::make_unique<int>(CO_TRY(Half(co_await number)));
}

Engine::Task<Result<std::string, LevelError>> TextLater(Engine::Task<int> number) {
  const auto half = CO_TRY(co_await HalfLater(number));
  co_return ToText(half);
}

TEST(ResultTest, TryWorksInRoutines) {
  Engine::TaskCompletionSource<int> number;
  const auto text = TextLater(number.Task());
  number.SetResult(8);
  EXPECT_EQ(text.Result().SuccessValue(), "4");
  // 7 is odd, so the failure passes through both routines.
  EXPECT_EQ(TextLater(Engine::Task<int>::Done(7)).Result().ErrorValue(), LevelError::NoSuchLevel);
}

}  // namespace
}  // namespace Qorvel::Core::Util
