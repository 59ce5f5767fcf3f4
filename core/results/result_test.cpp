/*
 * Follows results through the TRY macros, in plain functions and in routines, and then through
 * their own methods. Small helpers that halve a number supply the failures: an odd number fails,
 * and the tests look at what arrives some calls further up. The rest covers the check mark, the
 * reports on reading the wrong side, mapping, fallbacks, and how ErrorInfo picks its message and
 * prints its causes.
 */
#include "core/results/result.h"

#include <gmock/gmock.h>
#include <memory>
#include <optional>
#include <vector>

#include "engine/runtime/task.h"

namespace Qorvel::Core::Util {
namespace {

// None comes first and is therefore the zero value, which a test below expects as the default
// error.
enum class LevelError { None, NoSuchLevel, Unreadable };

using Number = Result<int, LevelError>;

Number Half(int number) {
  if (number % 2 != 0) return Fail(LevelError::NoSuchLevel, Format("{0} is odd", number));
  return number / 2;
}

// 12 becomes 6, then 3, and returns "3". 6 becomes 3, and the second TRY leaves with "3 is odd".
Result<std::string, LevelError> Quarter(int number) {
  const int half = TRY(Half(number));
  return ToText(TRY(Half(half)));
}

Result<LevelError> CheckQuarter(int number) {
  // The value is dropped; TRY stands here only for its early return.
  TRY(Quarter(number));
  return Result<LevelError>::Success();
}

Result<> CheckAnything(int number) {
  // This result has no success value, so TRY yields nothing. A failure loses its error type on the
  // way into Result<>, but keeps its information.
  TRY(CheckQuarter(number));
  return Result<>::Success();
}

TEST(Result, TryGivesTheValueOrPassesTheSameFailureOn) {
  int failures = 0;
  const auto counting = OnAnyError([&](const auto&) { ++failures; });

  EXPECT_EQ(Quarter(12).SuccessValue(), "3");
  EXPECT_TRUE(CheckAnything(4).IsSuccessful());
  EXPECT_EQ(failures, 0);

  EXPECT_EQ(CheckQuarter(6).ErrorValue(), LevelError::NoSuchLevel);
  EXPECT_EQ(CheckAnything(6).ErrorInfo()->Message(), "3 is odd");
  // One for each of the two calls above. The second failure passes through three functions on its
  // way up, but isn't counted again.
  EXPECT_EQ(failures, 2);
}

enum class StartError { NoLevel, Torn };

Result<int, StartError> Start(int number) {
  // TRY_AS is an expression, so the sum uses the success value: 4 gives 2 + 1 = 3. When Half
  // fails, the function returns before the addition.
  return TRY_AS(StartError::NoLevel, Half(number)) + 1;
}

Engine::Task<Result<StartError>> StartLater(int number) {
  CO_TRY_AS(StartError::Torn, Start(number));
  co_return Result<StartError>::Success();
}

TEST(Result, TryCanFailWithAnotherErrorThatKeepsTheCause) {
  EXPECT_EQ(Start(4).SuccessValue(), 3);
  EXPECT_TRUE(StartLater(4).Result().IsSuccessful());

  // 3 fails in Half, and each level wraps what it got: Torn holds NoLevel, which holds "3 is odd".
  const auto failed = StartLater(3).Result();
  EXPECT_EQ(failed.ErrorValue(), StartError::Torn);
  const auto cause = failed.ErrorInfo()->InnerError();
  EXPECT_EQ(*cause->ErrorAs<StartError>(), StartError::NoLevel);
  EXPECT_EQ(cause->InnerError()->Message(), "3 is odd");
}

TEST(Result, AnErrorMayBeATextAlone) {
  const Result<int, std::string> failed = Fail("torn");
  EXPECT_EQ(failed.ErrorValue(), "torn");
  EXPECT_EQ(failed.ErrorInfo()->Message(), "torn");
}

TEST(Result, NothingIsAValueWhereItMayBeOne) {
  // std::nullopt converts to the success type, so this is a success whose value happens to be
  // empty, and not a missing value.
  const Result<std::optional<int>, LevelError> none = std::nullopt;
  EXPECT_TRUE(none.IsSuccessful());
  EXPECT_EQ(none.SuccessValue(), std::nullopt);
}

TEST(Result, TryLeavesANamedResultAsItIs) {
  const auto length = [](const Result<std::string, LevelError>& text) -> Result<int, LevelError> {
    // `text` is a named result, so TRY copies its value. Only a temporary one has its value moved
    // out.
    return static_cast<int>(TRY(text).size());
  };
  Result<std::string, LevelError> text = "five";
  EXPECT_EQ(length(text).SuccessValue(), 4);
  EXPECT_EQ(text.SuccessValue(), "five");
}

Engine::Task<Result<std::unique_ptr<int>, LevelError>> HalfLater(Engine::Task<int> number) {
  co_return std::make_unique<int>(CO_TRY(Half(co_await number)));
}

Engine::Task<Result<std::string, LevelError>> TextLater(Engine::Task<int> number) {
  // A unique_ptr can't be copied, so this compiles only because TRY moves the value out of the
  // awaited temporary.
  const auto half = CO_TRY(co_await HalfLater(number));
  co_return ToText(half);
}

TEST(Result, TryWorksInRoutines) {
  Engine::TaskCompletionSource<int> number;
  // The routine is called before its number exists; the result is set on the next line.
  const auto text = TextLater(number.Task());
  number.SetResult(8);
  EXPECT_EQ(text.Result().SuccessValue(), "4");
  // The number is there from the start. 7 is odd, so the failure crosses both routines.
  EXPECT_EQ(TextLater(Engine::Task<int>::Done(7)).Result().ErrorValue(), LevelError::NoSuchLevel);
}

TEST(Result, RemembersWhetherAnybodyLookedAtTheOutcome) {
  // Reads the result first and asks for the mark afterwards. IsErrorChecked doesn't set the mark
  // itself.
  const auto looks_at = [](const Number& result, auto read) {
    static_cast<void>(read(result));
    return result.IsErrorChecked();
  };
  const auto success = [] { return Number::Success(1); };
  const auto error = [] { return Number(Fail(LevelError::Unreadable)); };

  EXPECT_FALSE(looks_at(error(), [](auto& result) { return result.PeekSuccessful(); }));
  EXPECT_FALSE(looks_at(error(), [](auto& result) { return result.ToString(); }));
  // Reading the wrong side doesn't count as looking: SuccessValue and ErrorValue test the outcome
  // with PeekSuccessful, which sets no mark.
  EXPECT_FALSE(looks_at(error(), [](auto& result) { return result.SuccessValue(); }));
  EXPECT_FALSE(looks_at(success(), [](auto& result) { return result.ErrorValue(); }));

  EXPECT_TRUE(looks_at(success(), [](auto& result) { return result.IsSuccessful(); }));
  EXPECT_TRUE(looks_at(success(), [](auto& result) { return result.ErrorInfo(); }));
  // On a real failure ErrorValue goes on to ErrorInfo, and that sets the mark.
  EXPECT_TRUE(looks_at(error(), [](auto& result) { return result.ErrorValue(); }));

  auto checked = error();
  checked.DiscardErrors();
  checked.ResetErrorCheck();
  EXPECT_FALSE(checked.IsErrorChecked());
}

TEST(Result, ReadingTheWrongSideGivesTheDefaultAndReportsIt) {
  std::vector<std::string> reports;
  ErrorHandling::Preconditions::EnablePreconditionFailCallback(
      [&](const std::string& text) { reports.push_back(text); });
  // Both reads are wrong on purpose. SuccessValue checks with True and ErrorValue with False,
  // hence the two different texts below.
  EXPECT_EQ(Number(Fail(LevelError::Unreadable)).SuccessValue(), 0);
  EXPECT_EQ(Number::Success(1).ErrorValue(), LevelError::None);
  // The callback refers to `reports`, so it must be gone before the test ends.
  ErrorHandling::Preconditions::DisablePreconditionFailCallback();
  EXPECT_EQ(reports, (std::vector<std::string>{"Precondition Failed! Statement is not true.",
                                               "Precondition Failed! Statement is not false."}));
}

TEST(Result, MapsOneSideAndKeepsTheOther) {
  const auto success = Number::Success(20);
  const Number error = Fail(LevelError::Unreadable, "torn");
  const auto twice = [](int value) { return 2.0 * value; };
  const auto name = [](LevelError value) { return ToText(value); };

  EXPECT_EQ(success.Map(twice).SuccessValue(), 40.0);
  // Compares pointers: Map hands on the same error information, and not an equal copy.
  EXPECT_EQ(error.Map(twice).ErrorInfo(), error.ErrorInfo());
  EXPECT_EQ(success.MapError(name).SuccessValue(), 20);
  // MapError makes a new failure, so "torn" is lost and the mapped text becomes the message.
  EXPECT_EQ(error.MapError(name).ErrorInfo()->Message(), "Unreadable");

  EXPECT_EQ(success.Match([](int value) { return ToText(value); }, name), "20");
  EXPECT_EQ(error.Match([](int value) { return ToText(value); }, name), "Unreadable");
}

TEST(Result, FallsBack) {
  const auto one = Number::Success(1);
  const auto two = Number::Success(2);
  const Number error = Fail(LevelError::Unreadable);

  EXPECT_EQ(one.And(two).SuccessValue(), 2);
  // The first failure wins; And returns its second result only after a success.
  EXPECT_FALSE(error.And(two).IsSuccessful());
  EXPECT_EQ(one.Or(two).SuccessValue(), 1);
  EXPECT_EQ(error.Or(two).SuccessValue(), 2);
  EXPECT_EQ(error.SuccessOrDefault(), 0);
  EXPECT_EQ(error.SuccessOrElse(7), 7);
  EXPECT_EQ(one.SuccessOrThrow(), 1);
  EXPECT_THROW(error.SuccessOrThrow(), std::runtime_error);
}

TEST(ErrorInfo, TheMessageIsTheFirstThereIs) {
  const auto exception = std::make_exception_ptr(std::runtime_error("disk full"));
  const auto inner = std::make_shared<const ErrorInfo<>>("inner");
  // Shows the order: the message given, then that of the inner error, then that of the exception.
  // An empty text counts as given, while {} doesn't.
  const std::pair<ErrorInfo<>, std::string> cases[] = {
      {ErrorInfo<>("", inner, exception), ""},
      {ErrorInfo<>({}, inner, exception), "inner"},
      {ErrorInfo<>({}, {}, exception), "disk full"},
      {ErrorInfo<>({}), ""},
  };
  for (const auto& [info, message] : cases) EXPECT_EQ(info.Message(), message);
  // With an error value, its name comes before the inner message.
  EXPECT_EQ(ErrorInfo(LevelError::Unreadable, {}, inner, exception).Message(), "Unreadable");
}

TEST(ErrorInfo, TellsWhatCausedIt) {
  EXPECT_EQ(Number::Success(5).ToString(), "Success: 5");
  EXPECT_EQ(ErrorInfo<>({}).ToString(), "Error=, Message=.");

  const Result<> torn = Fail(LevelError::Unreadable, "torn");
  // No message is given, so the name of the error appears in both places of the text below.
  const Number failed = Fail(LevelError::NoSuchLevel, {}, torn.ErrorInfo());
  EXPECT_EQ(failed.ToString(),
            "Error: Error=NoSuchLevel, Message=NoSuchLevel.  Inner Error: \n"
            "Error=Unreadable, Message=torn.");
  EXPECT_EQ(*failed.ErrorInfo()->InnerError()->ErrorAs<LevelError>(), LevelError::Unreadable);

  const auto thrown = std::make_exception_ptr(std::runtime_error("disk full"));
  // A stack trace differs from build to build, so the pattern asks only for some text, a line
  // break and more text after it.
  EXPECT_THAT(ErrorInfo(LevelError::Unreadable, "torn", torn.ErrorInfo(), thrown).ToString(),
              testing::MatchesRegex("Error=Unreadable, Message=torn, Exception Type="
                                    "std::runtime_error, Exception Message=disk full, "
                                    "Stack Trace: .+\n(.|\n)+"));
}

}  // namespace
}  // namespace Qorvel::Core::Util
