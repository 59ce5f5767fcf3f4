#pragma once

#include <concepts>
#include <cstdlib>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "core/json/json_value.h"
#include "services/service_client_result.h"

/// What the answers of the services mean. They tell of errors in two ways: in the body, with a
/// status and an error's number, or in headers, with texts.
namespace Qorvel::Qdk::Services::Common::ServiceUtils {

using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Failure;
using Core::Util::Result;
using Core::Util::SharedError;

/// What the body says of an error. Throws when it says nothing.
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

/// For answers with a status in the body, where 0 is a success.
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

/// What `parse` makes of the answer; it may throw.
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

/// Texts by which errors are known in the headers. The first that is found there counts.
template <class TError>
using ErrorTexts = std::span<const std::pair<std::string, TError>>;

/// Whether there was no way to the services.
bool IsNetworkConnectionProblemOrInternetIsUnreachable(const SharedError<>& error);

namespace Detail {

struct ErrorHeaders {
  explicit ErrorHeaders(const Core::Net::SharedResponse& response);
  bool IsEmpty() const { return Category.empty() && Message.empty(); }

  std::string Category;
  std::string Message;
};

}  // namespace Detail

/// Why a request has failed, for services that say so in headers.
template <class TError, class T>
Failure<TError> ExplainFailure(const ServiceClientResult<T>& reply, ErrorTexts<TError> errors,
                               TError unknown_error, TError internal_error) {
  const SharedError<> cause = reply.ErrorInfo();
  if (!reply.Response()) return Fail(internal_error, "No response.", cause);
  const Detail::ErrorHeaders headers(reply.Response());
  const std::string text = headers.Category + '|' + headers.Message;
  for (const auto& [known, error] : errors) {
    if (text.find(known) != std::string::npos) return Fail(error, headers.Message);
  }
  if (headers.IsEmpty() || IsNetworkConnectionProblemOrInternetIsUnreachable(cause)) {
    return Fail(internal_error, cause->Message(), cause);
  }
  return Fail(unknown_error, headers.Message);
}

}  // namespace Qorvel::Qdk::Services::Common::ServiceUtils
