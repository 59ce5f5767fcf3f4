/*
 * Posts a login for the current player to the web API and turns the answer into a response or an
 * exception. `Execute` builds the request, sends it and hands the answer to `Check`, which sorts
 * it by timeout, HTTP status and body, in that order. What can't be used leaves as one of several
 * exception types, so whoever awaits `Execute` and gets a value has a login that was accepted.
 */
#include "game/start/web_server_login_task.h"

#include <exception>
#include <optional>
#include <vector>

#include "core/device/device_info.h"
#include "core/json/parse_exception.h"
#include "core/logging/secrets.h"
#include "core/results/result.h"
#include "core/values/crypto_util.h"
#include "core/values/utc_offset.h"
#include "engine/runtime/clock.h"
#include "engine/storage/configuration.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/web_service.h"
#include "game/tracking/sumo_logic_tracker.h"

namespace Glintara::Tasks::WebServerLoginTask {

using Network::Rest::Response::WebLoginErrors;
using Network::Rest::Response::WebLoginRequest;
using Qorvel::ToJson;
using Qorvel::ToMaskedJson;
using Qorvel::Core::Format;
using Qorvel::Core::ToText;
using Qorvel::Core::UtcOffsetText;
using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Result;
using Qtr::Systems::Authentication::QisAuthentication;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Web::WebService;
using Qtr::Web::WebServiceResponse;

namespace {

WebLoginRequest BuildRequest(bool accept_legal) {
  const auto& player = QisAuthentication::Current();
  const std::string device_id =
      Qorvel::Core::Platform::DeviceInfo::Instance()->DeviceUniqueIdentifier();
  const std::string salt = Engine::Configuration::Current().Get("game.login-salt").value_or("");
  WebLoginRequest request{.DeviceId = device_id,
                          .Hash = GenerateSecretKey(device_id + salt),
                          .PlayerId = player.PlayerId(),
                          .LegalApprovement = accept_legal,
                          .QisToken = player.QisToken(),
                          .TimeZone = UtcOffsetText(Engine::Clock::Current().UtcNow())};
  // Without an account the list of contexts stays empty, and the request is sent all the same.
  if (player.Account()) {
    for (const auto context : player.Account()->QisToken.AuthenticationContexts) {
      request.AuthContext.push_back(ToText(context));
    }
  }
  return request;
}

/// The error message doesn't quote the answer, which has tokens in it, because it is sent to the
/// log collector.
Result<WebLoginResponse, std::string> Read(const std::string& text) {
  try {
    // Parsing can fail in two ways: with an exception, or with no object at all. Both become a
    // failed `Result`, so `Check` needn't catch anything.
    if (auto response = Qorvel::FromJson<WebLoginResponse>(text)) return std::move(*response);
    return Fail("no object");
  } catch (const Qorvel::Core::JsonUtil::ParseException& wrong) {
    return Fail(Format("wrong JSON at {0}", wrong.Location().Position));
  }
}

// `Check` handles 200 and 400 itself, so this sees the other codes. For example, 451 gives
// `GdprAuthBlocked`, while 500 falls through to `Unknown`.
EWebLoginFailReason ReasonOf(int status) {
  switch (status) {
    case 401:
      return EWebLoginFailReason::UnauthorizedAccess;
    case 403:
      return EWebLoginFailReason::IllegalCountryError;
    case 427:
      return EWebLoginFailReason::MandatoryUpdate;
    case 429:
      return EWebLoginFailReason::TooManyRequests;
    case 451:
      return EWebLoginFailReason::GdprAuthBlocked;
    default:
      return EWebLoginFailReason::Unknown;
  }
}

WebLoginResponse Check(const WebServiceResponse& answer) {
  if (answer.IsTimeout) {
    throw LoginTaskException(EWebLoginFailReason::Timeout, *answer.ErrorMessage);
  }
  const int status = answer.HttpStatus;
  // A 400 goes on to the body, because the reason for the refusal is in there. With other codes
  // the body isn't read.
  if (status != 200 && status != 400) {
    throw LoginTaskException(ReasonOf(status), Format("error_web_{0}", status));
  }
  const std::string text = answer.RawResponse.value_or("");
  const auto reading = Read(text);
  // This is a default response if the text couldn't be read. The branch for 400 looks at it
  // without asking whether the reading succeeded, so an unreadable refusal isn't reported to the
  // tracker.
  WebLoginResponse response = reading.SuccessOrDefault();
  if (status == 400) {
    if (response.Error == WebLoginErrors::TooOld)
      throw MandatoryUpdateTaskException(std::move(response));
    throw LoginTaskException(EWebLoginFailReason::Unknown, "");
  }
  // Stands before the check of the reading, so that an empty body is explained by the web
  // service's own message and not by a parsing error.
  if (text.empty()) {
    throw LoginTaskException(EWebLoginFailReason::Unknown, answer.ErrorMessage.value_or(""));
  }
  if (!reading.IsSuccessful()) {
    Tracking::SumoLogicTracker::Current().OnWebLoginFail(reading.ErrorValue());
    throw LoginTaskException(EWebLoginFailReason::Unknown, reading.ErrorValue());
  }
  // The exception takes the response along. Once the player has agreed to the terms, the login can
  // be repeated with `accept_legal` set.
  if (response.Error == WebLoginErrors::NewTerms) throw LegalTaskException(std::move(response));
  if (response.Error == WebLoginErrors::Banned) throw BannedException();
  return response;
}

}  // namespace

// SHA-256 gives 32 bytes, so the result has 64 hexadecimal digits however long the text is.
std::string GenerateSecretKey(std::string_view text) {
  using namespace Qorvel::Core::Util::CryptoUtil;
  return ToHexadecimal(ComputeSHA256Hash(text));
}

Engine::Task<WebLoginResponse> Execute(bool accept_legal) {
  const WebLoginRequest request = BuildRequest(accept_legal);
  // The request holds the player's token, so the log gets the masked form, while the full one is
  // sent below.
  QtrLogger::Info("[Web] <<< " + ToMaskedJson(request));
  WebService& service = WebService::Current();
  const WebServiceResponse answer = co_await service.SendRequestAsync(
      service.CreateRequest(Qtr::Web::WebMethod::Post, "login", {}, ToJson(request)));
  QtrLogger::Info("[Web] >>> " + (answer.IsTimeout ? "WebRequest timeout."
                                                   : Qorvel::Core::Net::MaskSecrets(
                                                         answer.RawResponse.value_or(""))));
  WebLoginResponse response = Check(answer);
  // `Check` throws on a refusal, so only accepted logins are counted here.
  Tracking::SumoLogicTracker::Current().OnWebLogin();
  co_return response;
}

}  // namespace Glintara::Tasks::WebServerLoginTask
