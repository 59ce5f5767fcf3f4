/*
 * Turns a condition into a result that is either empty or carries a finished message. The public
 * checks reduce their argument to a bool and pass it to CheckForFailure with their default
 * message. A passed check ends there, while a failed one goes on to Fail, which formats the text,
 * tells the callback and returns the result. The callback is the only state, and all threads share
 * it.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/text/text.h"

namespace Qorvel::Core::ErrorHandling {

/// The result of a check: true when it passed, otherwise with a message.
struct PreconditionsResult {
  // Absent after a passed check. Only its presence counts, so even an empty text would mean
  // failure.
  std::optional<std::string> ErrorMessage;

  // Implicit, so a check can stand directly in a condition. Comparing two results with == also
  // goes through it, and then looks at the outcome and not at the text.
  operator bool() const { return !ErrorMessage; }
};

/// Checks at the beginning of an operation. They never throw or log. When one fails, the caller
/// returns early:
///
///     if (!Preconditions::False(_disposed, "disposed")) return;
///
/// The message is a format; its arguments follow it.
class Preconditions {
 public:
  static constexpr std::string_view TrueDefaultMessage = "Statement is not true.";
  static constexpr std::string_view FalseDefaultMessage = "Statement is not false.";
  static constexpr std::string_view NullObjectDefaultMessage =
      "Object is not null when it's supposed to be null.";
  static constexpr std::string_view NotNullObjectDefaultMessage =
      "Object is null when it's supposed to be not null.";
  static constexpr std::string_view NullStructDefaultMessage =
      "Nullable struct is not null when it's supposed to be null.";
  static constexpr std::string_view NotNullStructDefaultMessage =
      "Nullable struct is null when it's supposed to be not null.";
  static constexpr std::string_view NullOrEmptyDefaultMessage =
      "String is not null or empty when it's supposed to be null or empty.";
  static constexpr std::string_view NotNullOrEmptyDefaultMessage =
      "String is null or empty when it's supposed to be not null or empty.";

  // The arguments travel by reference and are turned into text only after a failure. The caller
  // still evaluates them each time, so an expensive expression costs its time even when the check
  // passes.
  template <class... Arguments>
  static PreconditionsResult True(bool value, std::string_view message = {},
                                  const Arguments&... arguments) {
    return CheckForFailure(value, TrueDefaultMessage, message, arguments...);
  }
  template <class... Arguments>
  static PreconditionsResult False(bool value, std::string_view message = {},
                                   const Arguments&... arguments) {
    return CheckForFailure(!value, FalseDefaultMessage, message, arguments...);
  }

  /// For pointers of every kind, and for functions that may be empty.
  template <class Pointer, class... Arguments>
  static PreconditionsResult Null(const Pointer& pointer, std::string_view message = {},
                                  const Arguments&... arguments) {
    // The type only has to compare with nullptr. Taking it by const reference lets a unique_ptr be
    // checked without giving it up.
    return CheckForFailure(pointer == nullptr, NullObjectDefaultMessage, message, arguments...);
  }
  template <class Pointer, class... Arguments>
  static PreconditionsResult NotNull(const Pointer& pointer, std::string_view message = {},
                                     const Arguments&... arguments) {
    return CheckForFailure(pointer != nullptr, NotNullObjectDefaultMessage, message, arguments...);
  }

  // T is deduced from the argument, so it has to be an optional already; a plain value or
  // std::nullopt doesn't match.
  template <class T, class... Arguments>
  static PreconditionsResult NullStruct(const std::optional<T>& value,
                                        std::string_view message = {},
                                        const Arguments&... arguments) {
    return CheckForFailure(!value, NullStructDefaultMessage, message, arguments...);
  }
  template <class T, class... Arguments>
  static PreconditionsResult NotNullStruct(const std::optional<T>& value,
                                           std::string_view message = {},
                                           const Arguments&... arguments) {
    // Asks for presence and not for the value: an optional that holds 0 or false passes.
    return CheckForFailure(value.has_value(), NotNullStructDefaultMessage, message, arguments...);
  }

  /// For texts that may be absent: pass `{}` or an optional text.
  template <class... Arguments>
  static PreconditionsResult NullOrEmpty(std::optional<std::string_view> text,
                                         std::string_view message = {},
                                         const Arguments&... arguments) {
    // The order matters, as an absent text can't be asked whether it is empty. A char pointer must
    // not be null, because string_view measures it before the check begins.
    return CheckForFailure(!text || text->empty(), NullOrEmptyDefaultMessage, message,
                           arguments...);
  }
  template <class... Arguments>
  static PreconditionsResult NotNullOrEmpty(std::optional<std::string_view> text,
                                            std::string_view message = {},
                                            const Arguments&... arguments) {
    // The exact opposite of NullOrEmpty: for the same text one of the two passes and the other
    // fails.
    return CheckForFailure(text && !text->empty(), NotNullOrEmptyDefaultMessage, message,
                           arguments...);
  }

  template <class... Arguments>
  static PreconditionsResult CheckForFailure(bool passed, std::string_view default_message,
                                             std::string_view message,
                                             const Arguments&... arguments) {
    // Leaves before anything is converted or formatted, which keeps passed checks cheap. A wrong
    // placeholder in the message therefore shows only once the check fails.
    if (passed) return {};
    // The default message comes last, so the array has an element even without arguments, as C++
    // requires. It can also be used in the format, by the number after the last argument: "{0}:
    // {1}" with "x" gives "x: Statement is not true."
    const TextArgument all[] = {TextArgument(arguments)..., TextArgument(default_message)};
    return Fail(default_message, message, all);
  }

  /// Called with the text of every failed check, on the thread that checks.
  static void EnablePreconditionFailCallback(std::function<void(const std::string&)> callback);
  // A call that has already begun on another thread may still be running when this returns.
  static void DisablePreconditionFailCallback();

 private:
  // Takes a span instead of a parameter pack, so that it needs no template and can stay in the
  // source file.
  static PreconditionsResult Fail(std::string_view default_message, std::string_view message,
                                  std::span<const TextArgument> arguments);
};

}  // namespace Qorvel::Core::ErrorHandling
