/*
 * Builds requests to the payments service and sends them for whoever is signed in. Post starts
 * from Get, so both kinds carry the same version header and settings. Send wants JSON back and
 * turns failures into a result, while AskForStatus keeps only the status; both give up early
 * without user authentication. UserHash and Payer read the session at the moment of the call, so
 * callers that must remember a player across a wait have to keep the text.
 */
#include "purchases/payments_client.h"

#include <utility>

#include "core/json/json.h"
#include "core/values/crypto_util.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Payments {

using Core::Util::Fail;
using Qdk::Services::Common::WebMethod;

PaymentsClient::PaymentsClient(std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
                               PurchaseSettings settings,
                               std::shared_ptr<Core::Platform::DeviceInfoBase> device_info)
    : _client(std::move(client)),
      _settings(std::move(settings)),
      _device_info(std::move(device_info)) {
  if (_settings.Environment == Environment::Local && !_settings.LocalEnvironmentIp.empty()) {
    // The optional holds settings of its own, so the new address applies to requests made here and
    // not to others of the same client. In other environments it stays empty and nothing is
    // overridden.
    _own_settings = _client->Settings();
    _own_settings->QorvelServiceUrl = "https://" + _settings.LocalEnvironmentIp + '/';
  }
}

std::string PaymentsClient::UserHash() const {
  namespace CryptoUtil = Core::Util::CryptoUtil;
  const auto session = Session();
  if (!session) return "";
  // A SHA-1 hash has 20 bytes, which makes 40 hexadecimal digits.
  return "u-" + CryptoUtil::ToHexadecimal(CryptoUtil::ComputeSHA1Hash(Core::ToText(session->Qid)));
}

std::string PaymentsClient::Payer() const {
  const auto session = Session();
  // PaymentsService::Validate takes an empty payer to mean whoever is signed in, so a guest's
  // purchase isn't tied to the guest account.
  return session && !session->IsGuest ? UserHash() : "";
}

PaymentsClient::Request PaymentsClient::Get(const std::string& resource) const {
  return {.Method = WebMethod::Get,
          .Uri = _settings.ServiceName() + "/v3/" + resource,
          .Headers = {{"IAP-User-Agent", std::string("IAP/") + PackageVersion}},
          .OverrideSettings = _own_settings};
}

PaymentsClient::Request PaymentsClient::Post(const std::string& resource,
                                             const JsonObject& body) const {
  Request request = Get(resource);
  request.Method = WebMethod::Post;
  request.Body = Core::JsonUtil::Json::Serialize(body);
  return request;
}

PaymentsClient::Reply<PaymentsClient::JsonObject> PaymentsClient::Send(Request request) const {
  if (!HasUserAuth()) co_return Fail(NobodyIsSignedIn);
  const auto reply = co_await Ask(std::move(request));
  if (!reply.IsSuccessful()) {
    // The text is the same for every failed request; the cause is passed along as the error's
    // inner information.
    co_return Fail("The payments service can't help.", {}, reply.ErrorInfo());
  }
  co_return reply.ResponseValue();
}

Engine::Task<int> PaymentsClient::AskForStatus(Request request) const {
  if (!HasUserAuth()) co_return 0;
  const auto reply = co_await _client->RequestString(std::move(request));
  reply.DiscardErrors();  // the status says it
  co_return reply.Response() ? reply.Response()->Status() : 0;
}

PaymentsClient::JsonObject PaymentsClient::Device() const {
  const auto platform = _device_info->Platform();
  // Amazon devices are reported as "android"; the `store` field below still carries the store from
  // the settings.
  return {{"device_id", _device_info->DeviceUniqueIdentifier()},
          {"os", platform == Core::Platform::Platform::Amazon ? "android" : Core::ToText(platform)},
          {"os_version", Core::ToText(_device_info->OperatingSystemVersion())},
          {"form_factor", _device_info->FormFactor()},
          {"manufacturer", Engine::InLowerCase(_device_info->Manufacturer())},
          {"model", _device_info->DeviceModel()},
          {"game_version", _settings.GameVersion},
          {"sdk_version", PackageVersion},
          {"store", _settings.Store}};
}

}  // namespace Qorvel::Payments
