#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/text/text.h"

namespace Qorvel::Core::Util {

template <class TError = void>
class ErrorInfo;

/// When a failure is passed on, the results share one record of it.
template <class TError = void>
using SharedError = std::shared_ptr<const ErrorInfo<TError>>;

/// Why something failed, whatever the type of its error value.
template <>
class ErrorInfo<void> {
 public:
  /// Without an error value: only a message, an inner error or an exception.
  explicit ErrorInfo(std::optional<std::string> message, SharedError<> inner_error = {},
                     std::exception_ptr exception = {});
  virtual ~ErrorInfo() = default;

  /// The message. Without one, the text of the error value, the inner error or the exception: the
  /// first of these that exists.
  std::string Message() const;
  /// The error that caused this one, or none.
  const SharedError<>& InnerError() const { return _inner_error; }
  const std::exception_ptr& Exception() const { return _exception; }

  /// The error value if it is of this type, else null.
  template <class TError>
  const TError* ErrorAs() const {
    const auto* typed = dynamic_cast<const ErrorInfo<TError>*>(this);
    return typed ? &typed->Error() : nullptr;
  }

  std::string ToString() const;

 private:
  virtual std::optional<std::string> ErrorText() const { return {}; }

  std::optional<std::string> _message;
  SharedError<> _inner_error;
  std::exception_ptr _exception;
  std::string _stack_trace;  // of where the exception became an error
};

/// Why something failed: an error value that code can act on, and what helps a reader of the logs.
template <class TError>
class ErrorInfo final : public ErrorInfo<> {
 public:
  explicit ErrorInfo(TError error, std::optional<std::string> message = {},
                     SharedError<> inner_error = {}, std::exception_ptr exception = {})
      : ErrorInfo<>(std::move(message), std::move(inner_error), std::move(exception)),
        _error(std::move(error)) {}

  const TError& Error() const { return _error; }

 private:
  std::optional<std::string> ErrorText() const override { return ToText(_error); }

  TError _error;
};

}  // namespace Qorvel::Core::Util
