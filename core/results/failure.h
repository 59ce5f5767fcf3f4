#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/results/error_info.h"
#include "engine/runtime/lifetime.h"

namespace Qorvel::Core::Util {

/// The listener is called for every new failure, on the thread where it happens.
Engine::Handle OnAnyError(std::function<void(const ErrorInfo<>&)> listener);

namespace Detail {
void TellOfError(const ErrorInfo<>& info);
}

/// What `Fail` returns. It converts to any result with errors of this type.
template <class TError>
struct Failure {
  SharedError<TError> Info;
};

/// Fails with the error information of another failure.
template <class TError>
Failure<TError> Fail(SharedError<TError> info) {
  Detail::TellOfError(*info);
  return {std::move(info)};
}

/// `return Fail(LevelError::NoSuchLevel, "Level 0");`
template <class TError>
Failure<TError> Fail(TError error, std::optional<std::string> message = {},
                     SharedError<> inner_error = {}, std::exception_ptr exception = {}) {
  return Fail(std::make_shared<const ErrorInfo<TError>>(
      std::move(error), std::move(message), std::move(inner_error), std::move(exception)));
}

/// For errors that are nothing but a text.
inline Failure<std::string> Fail(const char* error, std::optional<std::string> message = {},
                                 SharedError<> inner_error = {},
                                 std::exception_ptr exception = {}) {
  return Fail(std::string(error), std::move(message), std::move(inner_error), std::move(exception));
}

}  // namespace Qorvel::Core::Util
