/*
 * Builds requests to the game's web API and turns their outcome into a plain response. Address,
 * request and headers are made in that order, and sending is a separate step, so a caller can
 * still change the request in between. The settings hold the player's token, which is copied into
 * a request's headers when it is created: a later `Update` leaves requests that exist already as
 * they are.
 */
#include "framework/web/web_service.h"

namespace Qtr::Web {

using Qorvel::Core::Net::WebError;
using Qorvel::Core::Net::WebResult;

namespace {

WebServiceResponse Failed(std::string message, bool is_timeout = false) {
  return {.ErrorMessage = std::move(message), .IsTimeout = is_timeout};
}

WebServiceResponse TimedOut() {
  return Failed("error_web_timeout", true);
}

}  // namespace

void WebService::Update(std::string user_id, std::string web_token) {
  _settings.UserId = std::move(user_id);
  _settings.WebToken = std::move(web_token);
}

std::string WebService::AddressOf(const std::string& path, const WebParameters& parameters) const {
  const std::string url = path.empty() ? _settings.BaseUrl : _settings.BaseUrl + '/' + path;
  return WebUrlBuilder(url).AddParameterList(parameters).Build();
}

void WebService::AddClientHeaders(const SharedRequest& request) const {
  if (!request) return;
  request->Headers().try_emplace("Content-Type", "application/json");  // a form has its own
  // Unlike `try_emplace` above, this replaces a value that is there already.
  request->Headers()["GL-Client-Version"] = _settings.Version;
  request->Headers()["GL-Client-Device-Type"] = _settings.ClientId;
}

SharedRequest WebService::WithHeaders(SharedRequest request) const {
  AddClientHeaders(request);
  // Before the login there is no token, and the header is left out instead of being sent as a bare
  // "Bearer ".
  if (request && !_settings.WebToken.empty()) {
    request->Headers()["Authorization"] = "Bearer " + _settings.WebToken;
  }
  return request;
}

SharedRequest WebService::CreateRequest(WebMethod method, const std::string& path,
                                        const WebParameters& url_parameters,
                                        std::optional<std::string> payload) {
  return WithHeaders(
      _client->CreateRequest(method, AddressOf(path, url_parameters), std::move(payload)));
}

SharedRequest WebService::CreateFormRequest(const std::string& path,
                                            const WebParameters& url_parameters,
                                            std::optional<WebParameters> form) {
  return WithHeaders(_client->CreateRequest(AddressOf(path, url_parameters), std::move(form)));
}

SharedRequest WebService::CreateExternalServiceRequest(const std::string& url,
                                                       std::string payload) {
  auto request =
      _client->CreateRequest(WebMethod::Post, WebUrlBuilder(url).Build(), std::move(payload));
  // Not `WithHeaders`, which would give the player's token to the other server.
  AddClientHeaders(request);
  return request;
}

Engine::Task<WebServiceResponse> WebService::SendRequestAsync(SharedRequest request) {
  if (!request) co_return Failed("WebRequest should not be null.");
  const auto sending = request->Send();
  co_await sending.Ended();
  // The wait is over, but sending may have ended without a result. That counts as a timeout, just
  // like the timeout error below.
  if (!sending.IsDone()) co_return TimedOut();
  const WebResult& result = sending.Result();
  if (!result.IsSuccessful() && result.ErrorValue().ErrorType == WebError::Timeout) {
    co_return TimedOut();
  }
  if (!result.Response()) co_return Failed("error_web_no_response");
  // Other statuses than 200 keep their body and set no error message, so callers have to look at
  // `IsSuccess`.
  const int status = result.Response()->Status();
  co_return WebServiceResponse{
      .HttpStatus = status, .RawResponse = result.Response()->Text(), .IsSuccess = status == 200};
}

}  // namespace Qtr::Web
