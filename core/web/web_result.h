#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/results/result.h"
#include "core/web/basic_web_response.h"
#include "core/web/web_error.h"

namespace Qorvel::Core::Net {

class WebRequestBase;

using SharedRequest = std::shared_ptr<WebRequestBase>;
using SharedResponse = std::shared_ptr<const BasicWebResponse>;

std::string RequestText(const SharedRequest& request);

/// Why a request failed. Packages with error codes of their own use it, too.
template <class TError>
struct WebErrorInfo {
  TError ErrorType{};
  SharedRequest Request;
  /// Absent when the server didn't answer.
  SharedResponse Response;

  std::string ToString() const {
    return Format("[WebErrorInfo: ErrorType={0}, Request={1}, Response={2}]", ErrorType,
                  RequestText(Request), Response);
  }
};

/// How a request ended. Network trouble is an error in here, never an exception.
class WebResult : public Util::Result<WebErrorInfo<WebError>> {
 public:
  WebResult(SharedRequest request, SharedResponse response);
  WebResult(SharedRequest request, SharedResponse response, bool is_retryable, WebError error,
            std::optional<std::string> message, Util::SharedError<> inner_error = {},
            std::exception_ptr exception = {});

  const SharedRequest& Request() const { return _request; }
  /// Also there after a failure, if the server answered.
  const SharedResponse& Response() const { return _response; }
  /// Whether the same request may succeed a little later.
  bool IsRetryable() const { return _is_retryable; }

  std::string ToString() const;

 private:
  SharedRequest _request;
  SharedResponse _response;
  bool _is_retryable = false;
};

}  // namespace Qorvel::Core::Net
