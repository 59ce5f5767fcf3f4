/*
 * Tells from the inner web error of a failure whether the services were out of reach, and reads
 * the two error headers of an answer.
 */
#include "services/service_utils.h"

namespace Qorvel::Qdk::Services::Common::ServiceUtils {

using Core::Net::WebError;

// No error, no cause or a cause of another type counts as no connection problem.
bool IsNetworkConnectionProblemOrInternetIsUnreachable(const SharedError<>& error) {
  const auto cause = error ? error->InnerError() : nullptr;
  const auto* web_error = cause ? cause->ErrorAs<Core::Net::WebErrorInfo<WebError>>() : nullptr;
  if (!web_error) return false;
  const WebError type = web_error->ErrorType;
  return type == WebError::NoInternet || type == WebError::NoDns || type == WebError::Timeout ||
         type == WebError::NetworkingError;
}

// The response must not be null. A missing header becomes an empty text.
Detail::ErrorHeaders::ErrorHeaders(const Core::Net::SharedResponse& response)
    : Category(response->GetHeader("ERROR-CATEGORY").value_or("")),
      Message(response->GetHeader("ERROR-MESSAGE").value_or("")) {}

}  // namespace Qorvel::Qdk::Services::Common::ServiceUtils
