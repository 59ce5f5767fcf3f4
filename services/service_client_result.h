#pragma once

#include <optional>
#include <string>
#include <utility>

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

  ServiceClientResult(T value, Core::Net::SharedResponse response)
      : Core::Util::Result<T, Error>(std::move(value)), _response(std::move(response)) {}
  ServiceClientResult(Core::Util::Failure<Error> failure, bool is_retryable = false)
      : Core::Util::Result<T, Error>(failure),
        _response(failure.Info->Error().Response),
        _is_retryable(is_retryable) {}

  const T& ResponseValue() const { return this->SuccessValue(); }
  /// Failures have a response, too, if the service answered.
  const Core::Net::SharedResponse& Response() const { return _response; }
  /// Whether the same request may succeed a little later.
  bool IsRetryable() const { return _is_retryable; }

  /// For logs. Secrets are masked.
  std::string ToString() const {
    return this->PeekSuccessful()
               ? Core::Format("Success: Response={0}, IsRetryable={1}", _response, _is_retryable)
               : Core::Format("Error: Info={0}, Response={1}, IsRetryable={2}",
                              Core::Util::Result<>(*this).ErrorInfo(), _response, _is_retryable);
  }

 private:
  Core::Net::SharedResponse _response;
  bool _is_retryable = false;
};

}  // namespace Qorvel::Qdk::Services::Common
