#include "core/device/plugin_callback_bridge.h"

#include <utility>

#include "core/json/json.h"
#include "core/results/preconditions.h"

namespace Qorvel::Core::EngineUtil {

using JsonUtil::JsonArray;
using JsonUtil::JsonObject;
using JsonUtil::JsonValue;

namespace {

std::optional<std::string> TextOf(const JsonValue& value) {
  const auto* text = value.As<std::string>();
  return text ? std::optional(*text) : std::nullopt;
}

}  // namespace

PluginCallbackResult::PluginCallbackResult(std::string callback_id, JsonValue data, JsonValue error)
    : _callback_id(std::move(callback_id)), _data(std::move(data)), _error(std::move(error)) {}

std::optional<std::string> PluginCallbackResult::DataAsString() const {
  return TextOf(_data);
}
std::optional<std::string> PluginCallbackResult::ErrorAsString() const {
  return TextOf(_error);
}
const JsonObject* PluginCallbackResult::DataAsDictionary() const {
  return _data.As<JsonObject>();
}
const JsonObject* PluginCallbackResult::ErrorAsDictionary() const {
  return _error.As<JsonObject>();
}
const JsonArray* PluginCallbackResult::DataAsList() const {
  return _data.As<JsonArray>();
}
const JsonArray* PluginCallbackResult::ErrorAsList() const {
  return _error.As<JsonArray>();
}

std::string PluginCallbackResult::AsJsonString() const {
  return JsonUtil::Json::Serialize(JsonObject{
      {"callbackId", _callback_id}, {"data", DataAsString()}, {"error", ErrorAsString()}});
}

std::optional<std::string> PluginCallbackResult::ToString() const {
  return _data.IsNull() ? std::nullopt : std::optional(AsJsonString());
}

PluginCallbackBridge& PluginCallbackBridge::Instance() {
  static PluginCallbackBridge bridge;
  return bridge;
}

std::string PluginCallbackBridge::RegisterPluginCallback(Callback callback,
                                                         bool keep_registered_on_callback) {
  if (!ErrorHandling::Preconditions::True(callback != nullptr, "callback")) return {};
  const std::scoped_lock lock(_mutex);
  std::string id = std::to_string(++_callback_index);
  if (_callbacks.size() < MaxCallbacks) {
    _callbacks[id] = {keep_registered_on_callback, std::move(callback)};
  }
  return id;
}

std::string PluginCallbackBridge::RegisterCallback(
    std::function<void(const PluginCallbackData&)> callback, bool keep_registered_on_callback) {
  Callback wrapped;
  if (callback) {
    wrapped = [callback = std::move(callback)](const PluginCallbackResult& result) {
      callback(PluginCallbackData(result));
    };
  }
  return RegisterPluginCallback(std::move(wrapped), keep_registered_on_callback);
}

bool PluginCallbackBridge::UnregisterCallback(std::string_view callback_id) {
  const std::scoped_lock lock(_mutex);
  const auto found = _callbacks.find(callback_id);
  if (found == _callbacks.end()) return false;
  _callbacks.erase(found);
  return true;
}

void PluginCallbackBridge::InvokeCallback(std::string_view raw_response) {
  const JsonValue response = JsonUtil::Json::Deserialize(raw_response);
  const auto* answer = response.As<JsonObject>();
  const auto id = answer ? answer->Get<std::string>("callbackId") : std::nullopt;
  if (!id) return;
  const auto part = [&](std::string_view key) {
    const JsonValue* value = answer->Find(key);
    return value ? *value : JsonValue();
  };

  const std::scoped_lock lock(_mutex);
  const auto found = _callbacks.find(*id);
  if (found == _callbacks.end()) return;
  const auto function = found->second.Function;  // it may unregister itself while it runs
  if (!found->second.KeepRegisteredOnCallback) _callbacks.erase(found);
  function({*id, part("data"), part("error")});
}

}  // namespace Qorvel::Core::EngineUtil
