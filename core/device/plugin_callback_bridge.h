#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "core/json/json_value.h"

namespace Qorvel::Core::EngineUtil {

/// What a native plug-in answered.
class PluginCallbackResult {
 public:
  PluginCallbackResult(std::string callback_id, JsonUtil::JsonValue data,
                       JsonUtil::JsonValue error);

  const std::string& CallbackId() const { return _callback_id; }
  bool HasError() const { return !_error.IsNull(); }

  // The value if it has this type, otherwise none.
  std::optional<std::string> DataAsString() const;
  std::optional<std::string> ErrorAsString() const;
  const JsonUtil::JsonObject* DataAsDictionary() const;
  const JsonUtil::JsonObject* ErrorAsDictionary() const;
  const JsonUtil::JsonArray* DataAsList() const;
  const JsonUtil::JsonArray* ErrorAsList() const;

  /// With "callbackId", and "data" and "error" where they are texts.
  std::string AsJsonString() const;
  /// The same text, or none when there is no data.
  std::optional<std::string> ToString() const;

 private:
  std::string _callback_id;
  JsonUtil::JsonValue _data;
  JsonUtil::JsonValue _error;
};

/// The older form of an answer, in which `data` and `error` are texts or nothing.
struct PluginCallbackData : PluginCallbackResult {
  explicit PluginCallbackData(const PluginCallbackResult& result)
      : PluginCallbackResult(result.CallbackId(), result.DataAsString(), result.ErrorAsString()) {}
};

/// Brings the answers of native plug-ins to their callbacks: a request carries the id of its
/// callback, and so does the answer. For any thread. Callbacks run one at a time, and may register
/// callbacks and answer others.
class PluginCallbackBridge {
 public:
  using Callback = std::function<void(const PluginCallbackResult&)>;

  /// Callbacks beyond this number get an id, but are never called.
  static constexpr std::size_t MaxCallbacks = 1024;

  static PluginCallbackBridge& Instance();

  /// Returns the callback's id; empty when there is nothing to call. The callback is called once,
  /// or until it is unregistered.
  std::string RegisterPluginCallback(Callback callback, bool keep_registered_on_callback);
  /// The same for plug-ins that answer in the older form.
  std::string RegisterCallback(std::function<void(const PluginCallbackData&)> callback,
                               bool keep_registered_on_callback);
  /// When this returns, the callback isn't running any more, unless it unregisters itself.
  bool UnregisterCallback(std::string_view callback_id);

  /// Calls the callback that the answer is for: {"callbackId": ..., "data": ..., "error": ...}.
  void InvokeCallback(std::string_view raw_response);

 private:
  struct PluginCallback {
    bool KeepRegisteredOnCallback;
    Callback Function;
  };

  std::recursive_mutex _mutex;
  int _callback_index = 0;
  std::map<std::string, PluginCallback, std::less<>> _callbacks;
};

}  // namespace Qorvel::Core::EngineUtil
