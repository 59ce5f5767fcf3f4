#include "services/service_client_jwt.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/values/base64.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/configuration.h"

namespace Qorvel::Qdk::Services::Common {

using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Engine::Task;

namespace {

constexpr std::string_view Prefix = "JWT.";

/// "JWT.", a head, the payload and the signature, with points between them.
std::optional<Engine::UtcTime> ReadExpiry(std::string_view jwt) {
  if (!jwt.starts_with(Prefix)) return {};
  jwt.remove_prefix(Prefix.size());
  Engine::TakeUntil(jwt, ".");
  const auto payload = Core::Util::FromBase64(std::string(Engine::TakeUntil(jwt, ".")));
  const auto json = Core::JsonUtil::Json::Deserialize(payload.value_or(""));
  const auto* object = json.As<JsonObject>();
  const auto* expiry = object ? object->Find<std::int64_t>("exp") : nullptr;
  if (!expiry) return {};
  return Core::Util::TimeUtil::TimestampToDateTime(static_cast<double>(*expiry));
}

}  // namespace

Task<JwtSession> SessionFromJwt(std::shared_ptr<ServiceClient> client, std::string jwt,
                                std::optional<Pid> player) {
  const auto expires = ReadExpiry(jwt);
  if (!expires) co_return Fail(ServiceClientJwtError::Invalid, "Invalid JWT");
  if (!player) {
    auto settings = client->Settings();
    settings.QorvelServiceUrl =
        Engine::Configuration::Current().Get("services.external-address").value_or("");
    const auto reply = co_await client->SimpleRequestJson({.Method = WebMethod::Get,
                                                           .Uri = "session",
                                                           .Headers = {{"Authorization", jwt}},
                                                           .OverrideSettings = settings});
    player = Pid(reply.SuccessOrDefault().GetLong("playerId"));
    if (player == Pid()) {
      const auto& response = reply.Response();
      co_return Fail(ServiceClientJwtError::Internal,
                     (response ? response->GetHeader("Error-Message") : std::nullopt)
                         .value_or("Invalid Player ID"));
    }
  }
  co_return std::make_shared<const ServiceSession>(
      ServiceSession{.Qid = Qid(player->Value()),
                     .PlayerId = *player,
                     .Snuid = Snuid(player->ToString()),
                     .Token = std::move(jwt),
                     .Expires = *expires});
}

Task<JwtSession> SetSessionFromJwt(std::shared_ptr<ServiceClient> client, std::string jwt) {
  auto session = co_await SessionFromJwt(client, std::move(jwt));
  if (session.IsSuccessful()) client->SetSession(session.SuccessValue());
  co_return session;
}

}  // namespace Qorvel::Qdk::Services::Common
