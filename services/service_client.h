#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "core/device/device_info_base.h"
#include "core/json/json_value.h"
#include "core/web/web_client_base.h"
#include "engine/runtime/shared_listeners.h"
#include "services/service_client_result.h"
#include "services/service_session.h"
#include "services/services_settings.h"

namespace Qorvel::Qdk::Services::Common {

using Core::Net::WebMethod;

/// `{.Uri = "track/events", .Body = ToJson(events)}`
struct ServiceRequest {
  WebMethod Method = WebMethod::Post;
  /// The path, relative to the address of the services.
  std::string Uri;
  /// The JSON to send. A GET request has no body.
  std::optional<std::string> Body;
  std::map<std::string, std::string> Headers;
  /// Replaces the session of the signed-in player.
  SharedSession OverrideSession;
  /// Replaces the client's own settings.
  std::optional<ServicesSettings> OverrideSettings;
};

template <class T>
using ServiceReply = Engine::Task<ServiceClientResult<T>>;

/// Sends requests to the maker's online services. Adds the app id, the device and the token of the
/// signed-in player. The returned tasks never fail: errors are in their results. For any thread;
/// the requests themselves are made on the main thread.
class ServiceClient : public std::enable_shared_from_this<ServiceClient> {
 public:
  using Listener = std::function<void()>;

  ServiceClient(std::shared_ptr<Core::Net::WebClientBase> web_client, ServicesSettings settings,
                std::shared_ptr<Core::Platform::DeviceInfoBase> device_info)
      : _web_client(std::move(web_client)),
        _settings(std::move(settings)),
        _device_info(std::move(device_info)) {}

  const ServicesSettings& Settings() const { return _settings; }
  /// The same client with the same player, for callers who need other settings.
  std::shared_ptr<ServiceClient> WithSettings(ServicesSettings settings) const;

  // These send the token of the signed-in player, if there is one.
  ServiceReply<std::string> RequestString(ServiceRequest request);
  /// Fails when the answer is not a JSON object.
  ServiceReply<Core::JsonUtil::JsonObject> RequestJson(ServiceRequest request);

  // These never send a token.
  ServiceReply<std::string> SimpleRequestString(ServiceRequest request);
  ServiceReply<Core::JsonUtil::JsonObject> SimpleRequestJson(ServiceRequest request);

  SharedSession Session() const;
  /// The signed-in player.
  std::optional<Pid> PlayerId() const;
  /// Pass null when the player has signed out.
  void SetSession(SharedSession session);
  /// Sends all further requests in the name of the app instead of a player.
  void SetInternalAuth();
  bool HasUserAuth() const;
  /// A service has refused the player, and only a new login helps.
  bool IsSessionRefused() const;
  bool HasInternalAuth() const;
  /// Ends when a player is signed in. Cancelled when the client is disposed.
  Engine::Task<> WaitForReady() const;

  /// An id of this launch, which the services use for their statistics.
  void SetQxAppLoadId(std::optional<std::int64_t> id);

  /// Called for every session that is set, also one without a token.
  Engine::Handle OnSessionIsSet(Listener listener) {
    return _shared->session_is_set.Add(std::move(listener));
  }
  /// Called whenever a player has been signed in.
  Engine::Handle OnReady(Listener listener) { return _shared->ready.Add(std::move(listener)); }
  // Called at most once per session, when a service reports that the token has expired or that the
  // account is gone.
  Engine::Handle OnSessionExpired(Listener listener) {
    return _shared->expired.Add(std::move(listener));
  }
  Engine::Handle OnAccountDeleted(Listener listener) {
    return _shared->deleted.Add(std::move(listener));
  }

  /// Removes the session and refuses all further requests.
  void Dispose();

 private:
  struct State {
    SharedSession session;
    bool is_internal = false;
    bool is_disposed = false;
    std::optional<std::int64_t> app_load_id;
    Engine::TaskCompletionSource<> ready;
    /// Counts the sessions, to ignore late answers to requests of an earlier one.
    int session_number = 0;
    /// False once a service has refused the session.
    bool is_session_valid = false;

    bool HasUserAuth() const { return session && session->HasToken() && !is_internal; }
  };
  /// What clients with different settings have in common.
  struct Shared {
    std::mutex mutex;  // for the state
    State state;
    Engine::SharedListeners<> session_is_set;
    Engine::SharedListeners<> ready;
    Engine::SharedListeners<> expired;
    Engine::SharedListeners<> deleted;
  };

  /// The response that has come, with its body.
  using Sending = ServiceReply<Core::Net::SharedResponse>;

  State Now() const;
  Sending SendAsPlayer(ServiceRequest request);
  Sending SendOnMainThread(ServiceRequest request);
  Sending Send(ServiceRequest request);
  Core::Net::SharedRequest MakeRequest(ServiceRequest request, const ServicesSettings& settings);
  void CheckSession(int session_number, const Core::Net::SharedResponse& response);

  const std::shared_ptr<Core::Net::WebClientBase> _web_client;
  const ServicesSettings _settings;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  std::shared_ptr<Shared> _shared = std::make_shared<Shared>();
};

}  // namespace Qorvel::Qdk::Services::Common
