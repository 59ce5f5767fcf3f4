/*
 * Builds and prints the end of a request. A failure keeps request and response twice, in the
 * result and in its error info, so code that is handed only the error still has both.
 */
#include "core/web/web_result.h"

#include "core/web/web_request_base.h"

namespace Qorvel::Core::Net {

// Defined here because the header only declares `WebRequestBase`, and `ToString` needs the whole
// class.
std::string RequestText(const SharedRequest& request) {
  return request ? request->ToString() : "";
}

WebResult::WebResult(SharedRequest request, SharedResponse response)
    : _request(std::move(request)), _response(std::move(response)) {}

// The base is initialized before the members, so the error info copies both pointers before they
// are moved from.
WebResult::WebResult(SharedRequest request, SharedResponse response, bool is_retryable,
                     WebError error, std::optional<std::string> message,
                     Util::SharedError<> inner_error, std::exception_ptr exception)
    : Result(Util::Fail(WebErrorInfo<WebError>{error, request, response}, std::move(message),
                        std::move(inner_error), std::move(exception))),
      _request(std::move(request)),
      _response(std::move(response)),
      _is_retryable(is_retryable) {}

std::string WebResult::ToString() const {
  if (PeekSuccessful()) {
    return Format("Success - Request: {0}\nResponse: {1}", RequestText(_request), _response);
  }
  const Result copy = *this;  // printing a result doesn't count as checking it
  return Format("Error - Error Info: {0}, Retryable: {1}, Request: {2}\nResponse: {3}",
                copy.ErrorInfo(), _is_retryable, RequestText(_request), _response);
}

}  // namespace Qorvel::Core::Net
