#pragma once

#include <concepts>
#include <cstdlib>
#include <span>
#include <string>
#include <type_traits>
#include <utility>

#include "core/json/json_value.h"
#include "services/service_client_result.h"

/// Reads errors from the answers of the services. Some put a status and the error into the body,
/// others put texts into two headers.
namespace Qorvel::Qdk::Services::Common::ServiceUtils {

using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Failure;
using Core::Util::Result;

/// The error in the body. Throws when there is none.
template <class TError>
Failure<TError> GetErrorInfo(const JsonObject& reply, TError unknown_error) {
  const auto* error = reply.Find<JsonObject>("error");
  if (!error) error = &reply.GetObjectOrThrow<JsonObject>("error_data");
  const int code = -std::abs(error->GetOrThrow<int>("code"));
  auto message = error->GetOrThrow<std::string>("message");
  const auto known = static_cast<TError>(code);
  if (!Core::EnumName(known).empty()) return Fail(known, std::move(message));
  return Fail(unknown_error, Core::Format("[Unknown Error Code: {0}] {1}", code, message));
}

/// For answers with a status in the body. 0 is success.
template <class TError>
Result<TError> CheckIfResponseSuccessful(const ServiceClientResult<JsonObject>& reply,
                                         TError unknown_error, TError internal_error) {
  if (!reply.IsSuccessful()) return Fail(internal_error, {}, reply.ErrorInfo());
  const JsonObject& body = reply.ResponseValue();
  const auto* status = body.Find<std::int64_t>("status");
  if (!status) status = body.Find<std::int64_t>("status_code");
  if (!status) {
    return Fail(internal_error, "Unable to parse status/status_code from response data.");
  }
  if (*status == 0) return Result<TError>::Success();
  try {
    return GetErrorInfo(body, unknown_error);
  } catch (const std::exception&) {
    return Fail(internal_error, "Unable to parse error info", {}, std::current_exception());
  }
}

/// Texts that stand for errors. The first one that the headers contain counts.
template <class TError>
using ErrorTexts = std::span<const std::pair<std::string, TError>>;

/// For answers with errors in their headers. An error there counts even when all else looks well.
template <class TError, class T>
Result<T, TError> CheckErrorHeaders(const ServiceClientResult<T>& reply, ErrorTexts<TError> errors,
                                    TError unknown_error, TError internal_error) {
  const auto cause = reply.IsSuccessful() ? nullptr : reply.ErrorInfo();
  if (!reply.Response()) return Fail(internal_error, "No response.", cause);
  const std::string category = reply.Response()->GetHeader("ERROR-CATEGORY").value_or("");
  const std::string message = reply.Response()->GetHeader("ERROR-MESSAGE").value_or("");
  if (category.empty() && message.empty()) {
    if (reply.IsSuccessful()) return reply.ResponseValue();
    return Fail(internal_error, "Error occurred, but no error headers were provided.", cause);
  }
  const std::string text = category + '|' + message;
  for (const auto& [known, error] : errors) {
    if (text.find(known) != std::string::npos) return Fail(error, message);
  }
  return Fail(unknown_error, "Error unrecognized: " + text, cause);
}

/// Whether a request has failed because the services can't be reached.
inline bool IsNetworkConnectionProblemOrInternetIsUnreachable(const Core::Util::ErrorInfo<>& info) {
  using enum Core::Net::WebError;
  const auto& cause = info.InnerError();
  const auto* error =
      cause ? cause->ErrorAs<Core::Net::WebErrorInfo<Core::Net::WebError>>() : nullptr;
  return error && (error->ErrorType == NoInternet || error->ErrorType == NoDns ||
                   error->ErrorType == Timeout || error->ErrorType == NetworkingError);
}

/// The result that `parse` makes of the answer, whatever its headers say. Those of a failure tell
/// what has happened. `parse` may throw.
template <class TError, class T, std::invocable<const T&> Parse>
std::invoke_result_t<Parse, const T&> ExtractResponse(const ServiceClientResult<T>& reply,
                                                      ErrorTexts<TError> errors,
                                                      TError unknown_error, TError internal_error,
                                                      Parse parse) {
  if (reply.IsSuccessful()) {
    try {
      return parse(reply.ResponseValue());
    } catch (const std::exception&) {
      return Fail(unknown_error, "Unexpected response.", {}, std::current_exception());
    }
  }
  const auto cause = reply.ErrorInfo();
  if (!reply.Response()) return Fail(internal_error, "No response.", cause);
  const std::string category = reply.Response()->GetHeader("ERROR-CATEGORY").value_or("");
  const std::string message = reply.Response()->GetHeader("ERROR-MESSAGE").value_or("");
  const std::string text = category + '|' + message;
  for (const auto& [known, error] : errors) {
    if (text.find(known) != std::string::npos) return Fail(error, message);
  }
  if (text == "|" || IsNetworkConnectionProblemOrInternetIsUnreachable(*cause)) {
    return Fail(internal_error, cause->Message(), cause);
  }
  return Fail(unknown_error, message);
}

/// What `parse` makes of the answer. `parse` may throw.
template <class TError, class T, std::invocable<const T&> Parse>
auto ExtractResponse(const ServiceClientResult<T>& reply, TError unknown_error,
                     TError internal_error, Parse parse)
    -> Result<std::invoke_result_t<Parse, const T&>, TError> {
  if (!reply.IsSuccessful()) {
    return Fail(internal_error, "ExtractResponse antecedent was not successful.",
                reply.ErrorInfo());
  }
  try {
    return parse(reply.ResponseValue());
  } catch (const std::exception&) {
    return Fail(unknown_error, "An exception occurred while parsing the response.", {},
                std::current_exception());
  }
}

}  // namespace Qorvel::Qdk::Services::Common::ServiceUtils
