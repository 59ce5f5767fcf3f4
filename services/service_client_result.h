#pragma once

#include <optional>
#include <string>
#include <utility>

#include "core/logging/secrets.h"
#include "core/results/result.h"
#include "core/web/web_result.h"

namespace Qorvel::Qdk::Services::Common {

enum class TransportError {
  None = 1,
  Unknown = -1,
  InternalError = -2,
  CouldNotSerializeRequest = -3,
  CouldNotDeserializeResponse = -4,
  Timeout = -5,
  PreconditionFailed = -6
};

/// The result of a request to an online service: the answer as a `T`, or why there is none.
template <class T>
class ServiceClientResult : public Core::Util::Result<T, Core::Net::WebErrorInfo<TransportError>> {
 public:
  using Error = Core::Net::WebErrorInfo<TransportError>;

  ServiceClientResult(T value, Core::Net::SharedResponse response,
                      Core::Net::SharedRequest request = {})
      : Core::Util::Result<T, Error>(std::move(value)),
        _request(std::move(request)),
        _response(std::move(response)) {}
  ServiceClientResult(Core::Util::Failure<Error> failure, bool is_retryable = false)
      : Core::Util::Result<T, Error>(failure),
        _request(failure.Info->Error().Request),
        _response(failure.Info->Error().Response),
        _is_retryable(is_retryable) {}

  const T& ResponseValue() const { return this->SuccessValue(); }
  /// None when nothing was sent.
  const Core::Net::SharedRequest& Request() const { return _request; }
  /// Failures have a response, too, if the service answered.
  const Core::Net::SharedResponse& Response() const { return _response; }
  /// Whether the same request may succeed a little later.
  bool IsRetryable() const { return _is_retryable; }

  /// For logs. Secrets are masked.
  std::string ToString() const {
    if (this->PeekSuccessful()) {
      const std::string value = Core::Net::MaskSecrets(Core::ToText(ResponseValue()));
      return Core::Format("Success: ResponseValue={0}, Request={1}, Response={2}, IsRetryable={3}",
                          value, Core::Net::RequestText(_request), _response, _is_retryable);
    }
    return Core::Format("Error: Info={0}, Request={1}, Response={2}, IsRetryable={3}",
                        Core::Util::Result<>(*this).ErrorInfo(), Core::Net::RequestText(_request),
                        _response, _is_retryable);
  }

 private:
  Core::Net::SharedRequest _request;
  Core::Net::SharedResponse _response;
  bool _is_retryable = false;
};

}  // namespace Qorvel::Qdk::Services::Common
