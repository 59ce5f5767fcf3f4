#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "core/device/device_info_base.h"
#include "core/dispatchers/safe_event.h"
#include "core/json/json_value.h"
#include "core/web/web_client_base.h"
#include "services/service_client_result.h"
#include "services/service_session.h"
#include "services/services_settings.h"

namespace Qorvel::Qdk::Services::Common {

using Core::Net::WebMethod;

/// `{.Uri = "track/events", .Body = ToJson(events)}`
struct ServiceRequest {
  WebMethod Method = WebMethod::Post;
  /// Behind the address of the services.
  std::string Uri;
  /// JSON, or none. A GET never has one.
  std::optional<std::string> Body;
  std::map<std::string, std::string> Headers;
  /// In the name of this one, not of the player who is signed in.
  SharedSession OverrideSession;
  /// Instead of the client's own.
  std::optional<ServicesSettings> OverrideSettings;
};

template <class T>
using ServiceReply = Engine::Task<ServiceClientResult<T>>;

/// The way to every online service: knows its address, the app, the device and who is signed in.
///
/// No request fails its task: what went wrong is in the result. For any thread; requests are made
/// on the main thread.
class ServiceClient : public std::enable_shared_from_this<ServiceClient> {
 public:
  using Listener = std::function<void()>;

  ServiceClient(std::shared_ptr<Core::Net::WebClientBase> web_client, ServicesSettings settings,
                std::shared_ptr<Core::Platform::DeviceInfoBase> device_info)
      : _web_client(std::move(web_client)),
        _settings(std::move(settings)),
        _device_info(std::move(device_info)) {}

  const ServicesSettings& Settings() const { return _settings; }

  // In the name of the player who is signed in, if anybody is.
  ServiceReply<std::string> RequestString(ServiceRequest request);
  /// An answer that is no object is a failure.
  ServiceReply<Core::JsonUtil::JsonObject> RequestJson(ServiceRequest request);

  // In nobody's name.
  ServiceReply<std::string> SimpleRequestString(ServiceRequest request);
  ServiceReply<Core::JsonUtil::JsonObject> SimpleRequestJson(ServiceRequest request);

  SharedSession Session() const;
  /// None when the player has signed out.
  void SetSession(SharedSession session);
  /// From now on requests speak for the app, never for a player.
  void SetInternalAuth();
  bool HasUserAuth() const;
  bool HasInternalAuth() const;
  /// Ends when a player is signed in; cancelled when the client goes.
  Engine::Task<> WaitForReady() const;

  /// Of this launch, for the services' own statistics.
  void SetQxAppLoadId(std::optional<std::int64_t> id);

  /// A player has been signed in.
  Engine::Handle OnReady(Listener listener) { return _ready.Add(std::move(listener)); }
  // Each once a session: a service has refused its token, or knows its account no more.
  Engine::Handle OnSessionExpired(Listener listener) { return _expired.Add(std::move(listener)); }
  Engine::Handle OnAccountDeleted(Listener listener) { return _deleted.Add(std::move(listener)); }

  /// Signs out and takes no more requests.
  void Dispose();

 private:
  struct State {
    SharedSession session;
    bool is_internal = false;
    bool is_disposed = false;
    std::optional<std::int64_t> app_load_id;
    Engine::TaskCompletionSource<> ready;
    /// Counts the sessions, so that late answers to an earlier one are told apart.
    int session_number = 0;
    /// Until a service has refused the session.
    bool is_session_valid = false;

    bool HasUserAuth() const { return session && session->HasToken() && !is_internal; }
  };

  State Now() const;
  ServiceReply<std::string> SendOnMainThread(ServiceRequest request);
  ServiceReply<std::string> Send(ServiceRequest request);
  Core::Net::SharedRequest MakeRequest(ServiceRequest request, const ServicesSettings& settings);
  void CheckSession(int session_number, const Core::Net::SharedResponse& response);

  const std::shared_ptr<Core::Net::WebClientBase> _web_client;
  const ServicesSettings _settings;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;

  mutable std::mutex _mutex;
  State _state;

  Core::Util::SafeEvent<> _ready;
  Core::Util::SafeEvent<> _expired;
  Core::Util::SafeEvent<> _deleted;
};

}  // namespace Qorvel::Qdk::Services::Common
