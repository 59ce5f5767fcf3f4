#pragma once

#include <atomic>
#include <concepts>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "core/errors/error_info.h"
#include "core/errors/preconditions.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// How an operation ended that can fail for an expected reason, in three forms:
/// `Result<>`, `Result<TError>` and `Result<TSuccess, TError>`.
///
///     Result<Level, LevelError> LoadLevel(int number) {
///       if (number < 1) return Fail(LevelError::NoSuchLevel);
///       const std::string text = TRY(ReadText(PathOf(number)));
///       return ParseLevel(text);
///     }
///
/// Copies share the same error information. A success costs no allocation.
template <class...>
class Result;

/// A failure on its way out: turns into any result with this type of error.
template <class TError>
class Failure {
 public:
  explicit Failure(SharedError<TError> info) : _info(std::move(info)) {}
  SharedError<TError> Take() && { return std::move(_info); }

 private:
  SharedError<TError> _info;
};

namespace Detail {

/// Set by readers of a shared result too, so for any thread.
class CheckedFlag {
 public:
  CheckedFlag() = default;
  CheckedFlag(const CheckedFlag& other) : _is_set(other.IsSet()) {}
  CheckedFlag& operator=(const CheckedFlag& other) {
    Set(other.IsSet());
    return *this;
  }

  bool IsSet() const { return _is_set.load(std::memory_order_relaxed); }
  void Set(bool is_set) { _is_set.store(is_set, std::memory_order_relaxed); }

 private:
  std::atomic<bool> _is_set = false;
};

/// What reading a value gives when there is none.
template <class T>
T NoValue() {
  if constexpr (std::default_initializable<T>) {
    return T{};
  } else {
    throw std::logic_error("There is no value, and its type has no default.");
  }
}
template <class T>
const T& SharedNoValue() {
  static const T value = NoValue<T>();
  return value;
}

}  // namespace Detail

/// Without a success value, and with any kind of error.
template <>
class [[nodiscard]] Result<> {
 public:
  static Result Success() { return {}; }
  template <class TError>
  static Result Error(TError error, std::optional<std::string> message = {},
                      SharedError<> inner_error = {}, std::exception_ptr exception = {}) {
    return Result(std::make_shared<const Util::ErrorInfo<TError>>(
        std::move(error), std::move(message), std::move(inner_error), std::move(exception)));
  }
  static Result Error(SharedError<> info) { return Result(std::move(info)); }

  bool IsSuccessful() const {
    _is_checked.Set(true);
    return PeekSuccessful();
  }
  /// Doesn't count as having looked at the outcome.
  bool PeekSuccessful() const { return !_info; }

  /// None on a success.
  SharedError<> ErrorInfo() const {
    _is_checked.Set(true);
    return _info;
  }

  /// Whether anybody looked at the outcome.
  bool IsErrorChecked() const { return _is_checked.IsSet(); }
  void ResetErrorCheck() { _is_checked.Set(false); }
  /// For an outcome that doesn't matter.
  void DiscardErrors() const { _is_checked.Set(true); }

  std::string ToString() const;

  /// Hears of every error result, on the thread that makes it.
  static Engine::SharedListeners<const Result&>& AnyError();

 protected:
  Result() = default;
  /// A new failure, in contrast to one that is passed on.
  explicit Result(SharedError<> info) : _info(std::move(info)) { AnyError().Call(*this); }

  SharedError<> _info;

 private:
  mutable Detail::CheckedFlag _is_checked;
};

template <class TError>
class [[nodiscard]] Result<TError> : public Result<> {
 public:
  static Result Success() { return {}; }
  static Result Error(TError error, std::optional<std::string> message = {},
                      SharedError<> inner_error = {}, std::exception_ptr exception = {}) {
    return Result(std::make_shared<const Util::ErrorInfo<TError>>(
        std::move(error), std::move(message), std::move(inner_error), std::move(exception)));
  }
  static Result Error(SharedError<TError> info) { return Result(std::move(info)); }

  Result(Failure<TError> failure) { _info = std::move(failure).Take(); }

  SharedError<TError> ErrorInfo() const {
    return std::static_pointer_cast<const Util::ErrorInfo<TError>>(Result<>::ErrorInfo());
  }

  /// Of an error.
  const TError& ErrorValue() const {
    if (!ErrorHandling::Preconditions::False(PeekSuccessful())) {
      return Detail::SharedNoValue<TError>();
    }
    DiscardErrors();
    return static_cast<const Util::ErrorInfo<TError>&>(*_info).Error();
  }

  /// The same failure for a result of another type: what `TRY` returns.
  Failure<TError> PassOn() const { return Failure<TError>(ErrorInfo()); }

 protected:
  Result() = default;
  explicit Result(SharedError<TError> info) : Result<>(std::move(info)) {}
};

template <class TSuccess, class TError>
class [[nodiscard]] Result<TSuccess, TError> : public Result<TError> {
 public:
  static Result Success(TSuccess value) { return Result(std::move(value)); }
  static Result Error(TError error, std::optional<std::string> message = {},
                      SharedError<> inner_error = {}, std::exception_ptr exception = {}) {
    return Result(std::make_shared<const Util::ErrorInfo<TError>>(
        std::move(error), std::move(message), std::move(inner_error), std::move(exception)));
  }
  static Result Error(SharedError<TError> info) { return Result(std::move(info)); }

  template <std::convertible_to<TSuccess> Value>
  Result(Value&& value) : _value(std::forward<Value>(value)) {}
  Result(Failure<TError> failure) : Result<TError>(std::move(failure)) {}

  /// Of a success.
  const TSuccess& SuccessValue() const& {
    if (!ErrorHandling::Preconditions::True(this->PeekSuccessful())) {
      return Detail::SharedNoValue<TSuccess>();
    }
    return *_value;
  }
  TSuccess SuccessValue() && {
    if (!ErrorHandling::Preconditions::True(this->PeekSuccessful())) {
      return Detail::NoValue<TSuccess>();
    }
    return *std::move(_value);
  }

  std::string ToString() const {
    return this->PeekSuccessful() ? Format("Success: {0}", *_value) : Result<TError>::ToString();
  }

 protected:
  explicit Result(SharedError<TError> info) : Result<TError>(std::move(info)) {}

 private:
  std::optional<TSuccess> _value;
};

/// `return Fail(LevelError::NoSuchLevel, "Level 0");`
template <class TError>
Failure<TError> Fail(TError error, std::optional<std::string> message = {},
                     SharedError<> inner_error = {}, std::exception_ptr exception = {}) {
  return Result<TError>::Error(std::move(error), std::move(message), std::move(inner_error),
                               std::move(exception))
      .PassOn();
}

namespace Detail {

template <class TError>
void TakeValue(const Result<TError>&) {}
template <class TSuccess, class TError>
TSuccess TakeValue(const Result<TSuccess, TError>& result) {
  return result.SuccessValue();
}
template <class TSuccess, class TError>
TSuccess TakeValue(Result<TSuccess, TError>&& result) {
  return std::move(result).SuccessValue();
}

}  // namespace Detail

}  // namespace Qorvel::Core::Util

#define TRY_OR(leave, ...)                                                                         \
  __extension__({                                                                                  \
    _Pragma("clang diagnostic push")                                                               \
        _Pragma("clang diagnostic ignored \"-Wshadow\"") auto&& tried_result = (__VA_ARGS__);      \
    _Pragma("clang diagnostic pop") if (!tried_result.IsSuccessful()) leave tried_result.PassOn(); \
    ::Qorvel::Core::Util::Detail::TakeValue(std::forward<decltype(tried_result)>(tried_result));   \
  })

/// The success value of a result; a failure leaves the function and is what that returns.
#define TRY(...) TRY_OR(return, __VA_ARGS__)
/// The same in a routine that returns a task.
#define CO_TRY(...) TRY_OR(co_return, __VA_ARGS__)
