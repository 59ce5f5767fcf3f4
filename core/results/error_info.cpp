/*
 * Turns the record of a failure into text for messages and logs. Message() takes the first source
 * that exists, and ToString() adds the details of the exception or, without one, the chain of
 * inner errors.
 */
#include "core/results/error_info.h"

#include <cxxabi.h>

#include "engine/runtime/console.h"
#include "engine/runtime/readable_name.h"
#include "engine/runtime/stack_trace.h"

namespace Qorvel::Core::Util {

namespace {

// The type is only known inside a handler, so the exception is thrown again and caught. It must
// not be null.
std::string TypeName(const std::exception_ptr& exception) {
  try {
    std::rethrow_exception(exception);
  } catch (...) {
    return Engine::ReadableName(abi::__cxa_current_exception_type()->name());
  }
}

}  // namespace

ErrorInfo<>::ErrorInfo(std::optional<std::string> message, SharedError<> inner_error,
                       std::exception_ptr exception)
    : _message(std::move(message)),
      _inner_error(std::move(inner_error)),
      _exception(std::move(exception)) {
  // Taken where the exception is wrapped, not where it was thrown.
  if (_exception) _stack_trace = Engine::StackTrace(1);
}

std::string ErrorInfo<>::Message() const {
  // An empty message still counts as given and ends the search.
  if (_message) return *_message;
  // Virtual: an ErrorInfo with an error value answers with its text, the base class with none.
  if (auto text = ErrorText()) return *text;
  if (_inner_error) return _inner_error->Message();
  if (_exception) return Engine::ExceptionText(_exception);
  return {};
}

std::string ErrorInfo<>::ToString() const {
  if (_exception) {
    return Format(
        "Error={0}, Message={1}, Exception Type={2}, Exception Message={3}, Stack Trace: {4}",
        ErrorText(), Message(), TypeName(_exception), Engine::ExceptionText(_exception),
        _stack_trace);
  }
  return Format("Error={0}, Message={1}.{2}", ErrorText(), Message(),
                _inner_error ? "  Inner Error: \n" + _inner_error->ToString() : "");
}

}  // namespace Qorvel::Core::Util
