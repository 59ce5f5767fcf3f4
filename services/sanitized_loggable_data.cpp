#include "services/sanitized_loggable_data.h"

#include "core/json/json.h"
#include "core/logging/secrets.h"

namespace Qorvel::Qdk::Services::Common {

using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;

namespace {

constexpr auto Redacted = "[Redacted]";

JsonValue WithoutSecrets(const JsonValue& json) {
  if (const auto* object = json.As<JsonObject>()) {
    JsonObject open;
    for (const auto& [name, value] : *object) {
      open[name] = Core::Net::IsSecretName(name) ? JsonValue(Redacted) : WithoutSecrets(value);
    }
    return open;
  }
  if (const auto* list = json.As<JsonArray>()) {
    JsonArray open;
    for (const auto& value : *list) open.push_back(WithoutSecrets(value));
    return open;
  }
  return json;
}

JsonValue WithoutSecrets(const std::optional<std::string>& body) {
  if (!body) return {};
  auto json = Core::JsonUtil::Json::Deserialize(*body);
  return json.IsNull() ? JsonValue(Core::Net::MaskSecrets(*body)) : WithoutSecrets(json);
}

JsonObject Describe(const std::map<std::string, std::string>& headers) {
  JsonObject open;
  for (const auto& [name, value] : headers) {
    open[name] = Core::Net::IsSecretName(name) ? Redacted : value;
  }
  return open;
}

}  // namespace

JsonObject SanitizedLoggableData::Of(const Core::Net::WebRequestBase& request) {
  return {{"Url", Core::Net::MaskSecrets(request.Url())},
          {"Method", Core::Net::WireName(request.Method())},
          {"Headers", Describe(request.Headers())},
          {"Body", WithoutSecrets(request.Bytes())}};
}

JsonObject SanitizedLoggableData::Of(const Core::Net::BasicWebResponse& response) {
  return {{"Status", response.Status()},
          {"Headers", Describe(response.Headers())},
          {"Body", WithoutSecrets(response.Text())}};
}

}  // namespace Qorvel::Qdk::Services::Common
