#pragma once

#include <atomic>
#include <concepts>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "core/results/default_value.h"
#include "core/results/failure.h"
#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

/// How an operation ended that can fail for an expected reason. There are three forms:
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

/// Any kind of error, and no success value.
template <>
class [[nodiscard]] Result<> {
 public:
  static Result Success() { return {}; }

  template <class TError>
  Result(Failure<TError> failure) : _info(std::move(failure.Info)) {}

  bool IsSuccessful() const {
    _is_checked.Set(true);
    return PeekSuccessful();
  }
  /// Leaves `IsErrorChecked` as it is.
  bool PeekSuccessful() const { return !_info; }

  /// None after a success.
  SharedError<> ErrorInfo() const {
    _is_checked.Set(true);
    return _info;
  }

  /// The same failure, for a result of another form.
  Failure<void> PassOn() const { return {ErrorInfo()}; }

  /// Whether anybody looked at the outcome.
  bool IsErrorChecked() const { return _is_checked.IsSet(); }
  void ResetErrorCheck() { _is_checked.Set(false); }
  /// For an outcome that doesn't matter.
  void DiscardErrors() const { _is_checked.Set(true); }

  std::string ToString() const;

 protected:
  Result() = default;

 private:
  /// Atomic, because reading a result sets it, and several threads may read the same one.
  class Flag {
   public:
    Flag() = default;
    Flag(const Flag& other) : _is_set(other.IsSet()) {}
    Flag& operator=(const Flag& other) {
      Set(other.IsSet());
      return *this;
    }
    bool IsSet() const { return _is_set.load(std::memory_order_relaxed); }
    void Set(bool is_set) { _is_set.store(is_set, std::memory_order_relaxed); }

   private:
    std::atomic<bool> _is_set = false;
  };

  SharedError<> _info;
  mutable Flag _is_checked;
};

template <class TError>
class [[nodiscard]] Result<TError> : public Result<> {
 public:
  static Result Success() { return {}; }

  Result(Failure<TError> failure) : Result<>(std::move(failure)) {}

  SharedError<TError> ErrorInfo() const {
    return std::static_pointer_cast<const Util::ErrorInfo<TError>>(Result<>::ErrorInfo());
  }

  /// The error. After a success: the default, and a failed check is reported.
  TError ErrorValue() const {
    if (!ErrorHandling::Preconditions::False(PeekSuccessful())) return DefaultValue<TError>();
    return ErrorInfo()->Error();
  }

  Failure<TError> PassOn() const { return {ErrorInfo()}; }

 protected:
  Result() = default;
};

template <class TSuccess, class TError>
class [[nodiscard]] Result<TSuccess, TError> : public Result<TError> {
 public:
  static Result Success(TSuccess value) { return Result(std::move(value)); }

  template <std::convertible_to<TSuccess> Value>
  Result(Value&& value) : _value(std::in_place, std::forward<Value>(value)) {}
  Result(Failure<TError> failure) : Result<TError>(std::move(failure)) {}

  /// The value. After a failure: the default, and a failed check is reported.
  const TSuccess& SuccessValue() const& {
    return CheckSuccess() ? *_value : SharedDefaultValue<TSuccess>();
  }
  TSuccess SuccessValue() && {
    return CheckSuccess() ? *std::move(_value) : DefaultValue<TSuccess>();
  }

  TSuccess SuccessOrDefault() const {
    return this->IsSuccessful() ? *_value : DefaultValue<TSuccess>();
  }
  TSuccess SuccessOrElse(TSuccess other) const {
    return this->IsSuccessful() ? *_value : std::move(other);
  }
  const TSuccess& SuccessOrThrow() const {
    if (!this->IsSuccessful()) throw std::runtime_error("Result was not successful.");
    return *_value;
  }

  /// Passes the value through `mapper`; a failure stays as it is.
  template <std::invocable<const TSuccess&> Mapper>
  auto Map(Mapper&& mapper) const
      -> Result<std::remove_cvref_t<std::invoke_result_t<Mapper, const TSuccess&>>, TError> {
    if (!this->IsSuccessful()) return Fail(this->ErrorInfo());
    return std::invoke(mapper, *_value);
  }

  /// Passes the error through `mapper`. Its message and its causes are left behind.
  template <std::invocable<const TError&> Mapper>
  auto MapError(Mapper&& mapper) const
      -> Result<TSuccess, std::remove_cvref_t<std::invoke_result_t<Mapper, const TError&>>> {
    if (!this->IsSuccessful()) return Fail(std::invoke(mapper, this->ErrorInfo()->Error()));
    return *_value;
  }

  template <class OnSuccess, class OnError>
  decltype(auto) Match(OnSuccess&& on_success, OnError&& on_error) const {
    return this->IsSuccessful() ? std::invoke(on_success, *_value)
                                : std::invoke(on_error, this->ErrorInfo()->Error());
  }

  /// `other`, unless this one has failed.
  Result And(const Result& other) const { return this->IsSuccessful() ? other : *this; }
  /// This one, unless it has failed: then `other`.
  Result Or(const Result& other) const { return this->IsSuccessful() ? *this : other; }

  std::string ToString() const {
    return this->PeekSuccessful() ? Format("Success: {0}", *_value) : Result<>::ToString();
  }

 private:
  bool CheckSuccess() const { return ErrorHandling::Preconditions::True(this->PeekSuccessful()); }

  std::optional<TSuccess> _value;
};

namespace Detail {

inline void TakeValue(const Result<>&) {}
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

/// The success value of a result. A failure leaves the function, which returns the same failure.
#define TRY(...) TRY_OR(return tried_result.PassOn(), __VA_ARGS__)
/// The same, but the function returns `error`, with the failure as its inner error:
/// `const auto token = TRY_AS(LoginError::NoToken, ReadToken());`
#define TRY_AS(error, ...) TRY_OR(return CAUSED_BY_TRIED(error), __VA_ARGS__)

// In a function that returns a task.
#define CO_TRY(...) TRY_OR(co_return tried_result.PassOn(), __VA_ARGS__)
#define CO_TRY_AS(error, ...) TRY_OR(co_return CAUSED_BY_TRIED(error), __VA_ARGS__)

#define CAUSED_BY_TRIED(error) ::Qorvel::Core::Util::Fail(error, {}, tried_result.ErrorInfo())

#define TRY_OR(leave, ...)                                                                       \
  __extension__({                                                                                \
    _Pragma("clang diagnostic push")                                                             \
        _Pragma("clang diagnostic ignored \"-Wshadow\"") auto&& tried_result = (__VA_ARGS__);    \
    _Pragma("clang diagnostic pop") if (!tried_result.IsSuccessful()) leave;                     \
    ::Qorvel::Core::Util::Detail::TakeValue(std::forward<decltype(tried_result)>(tried_result)); \
  })
