/*
 * Builds the address of the portal page where a player can ask for the account to be deleted. The
 * page needs a PIN, which is requested from a web service on first use and kept until `Init` names
 * another player. `Init` has to come before the first request, which carries the player's id and
 * token. A failure on the way ends as an empty PIN, and that as an empty address.
 */
#include "framework/web/legal_system.h"

#include <exception>
#include <optional>
#include <utility>

#include "core/json/record_json.h"
#include "core/logging/secrets.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Legal {

using Engine::Task;
using Qorvel::Core::Format;
using Qorvel::Core::Net::SharedRequest;

namespace {

struct ErrorData {
  std::string Message;

  static void Members(auto& r, auto&& member) { member("message", r.Message); }
};

struct PinData {
  std::string Pin;

  static void Members(auto& r, auto&& member) { member("pin", r.Pin, Qorvel::Masked); }
};

// A missing "status_code" leaves 0, which counts as success, so `{"data":{"pin":"5678"}}` is a
// valid answer. The optional members tell a missing object from an empty one.
struct PinResponse {
  int StatusCode = 0;
  std::optional<ErrorData> Error;
  std::optional<PinData> Data;

  static void Members(auto& r, auto&& member) {
    member("status_code", r.StatusCode);
    member("error_data", r.Error);
    member("data", r.Data);
  }
};

// Returns the empty PIN, so a caller can log and give up in one statement. The reason may quote
// the server, hence the masking.
std::string NoPin(const std::string& reason) {
  Systems::Logging::QtrLogger::Info("GetQorvelPin failed: " +
                                    Qorvel::Core::Net::MaskSecrets(reason));
  return "";
}

// Status 1 with "error_data" logs the server's message; status 1 without it, or status 0 without
// "data", ends at "something is missing".
std::string ReadPin(const std::string& answer) {
  if (answer.empty()) return NoPin("response is null or empty.");
  try {
    const auto response = Qorvel::FromJson<PinResponse>(answer);
    if (response && response->StatusCode != 0 && response->Error) {
      return NoPin(response->Error->Message);
    }
    if (response && response->StatusCode == 0 && response->Data) return response->Data->Pin;
    return NoPin("Error parsing: something is missing");
  } catch (const std::exception& error) {
    return NoPin(std::string("Error parsing: ") + error.what());
  }
}

/// Empty after any failure.
Task<std::string> FetchPin(SharedRequest request) {
  if (!request) co_return "";
  const auto result = co_await request->Send();
  if (!result.IsSuccessful()) co_return NoPin(result.ErrorInfo()->Message());
  co_return ReadPin(result.Response()->Text().value_or(""));
}

}  // namespace

void LegalSystem::Init(std::string player_id, std::string token) {
  // The same player may sign in again with a new token and keep the PIN.
  if (player_id != _player_id) _pin.clear();
  _player_id = std::move(player_id);
  _token = std::move(token);
}

Task<std::string> LegalSystem::GetAccountDeleteUrl() {
  if (_pin.empty()) {
    // Copied because `Init` may replace the member during the wait; the check below needs the id
    // that the request was made for.
    const std::string player_id = _player_id;
    std::string pin = co_await FetchPin(CreatePinRequest());
    if (player_id != _player_id) co_return "";  // somebody else has signed in meanwhile
    _pin = std::move(pin);
  }
  // A failed request leaves `_pin` empty, so the next call asks again.
  if (_pin.empty()) co_return "";
  co_return Format("{0}/portal/#/app/{1}/player/{2}/request/delete?playerPin={3}&locale=en_US",
                   _settings.Portal, _settings.AppId, _player_id, _pin);
}

SharedRequest LegalSystem::CreatePinRequest() const {
  // `PinAddress` brings its own slash, so none stands before "apps".
  const std::string url =
      Format("{0}apps/{1}/players/{2}/pin", _settings.PinAddress, _settings.AppId, _player_id);
  Systems::Logging::QtrLogger::Info("*** URL: " + url);
  const auto request = _web_client->CreateRequest(Qorvel::Core::Net::WebMethod::Post, url,
                                                  R"({"send_current_if_exists":true})");
  // `FetchPin` turns a null request into an empty PIN.
  if (!request) return request;
  request->Headers() = {{"app-id", _settings.AppId},
                        {"authorization", "token " + _token},
                        {"auth-type", "user"},
                        {"Content-Type", "application/json"}};
  return request;
}

}  // namespace Qtr::Legal
