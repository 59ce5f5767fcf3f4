#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/json/json_value.h"
#include "core/results/result.h"
#include "purchases/catalog/purchase_settings.h"
#include "services/service_client.h"

namespace Qorvel::Payments {

/// Sends requests of all kinds to the maker's payments service. The returned tasks never fail:
/// errors are in their results. For the main thread.
class PaymentsClient {
 public:
  using JsonObject = Core::JsonUtil::JsonObject;
  using Request = Qdk::Services::Common::ServiceRequest;
  template <class T>
  using Reply = Engine::Task<Core::Util::Result<T, std::string>>;

  static constexpr auto NobodyIsSignedIn = "Client does not have user authentication.";

  PaymentsClient(std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
                 PurchaseSettings settings,
                 std::shared_ptr<Core::Platform::DeviceInfoBase> device_info);

  const PurchaseSettings& Settings() const { return _settings; }
  /// Null while nobody is signed in.
  Qdk::Services::Common::SharedSession Session() const { return _client->Session(); }
  /// False also once the player's login has expired.
  bool HasUserAuth() const { return _client->HasUserAuth() && !_client->IsSessionRefused(); }
  /// Ends when somebody is signed in.
  Engine::Task<> WaitForReady() const { return _client->WaitForReady(); }
  /// Called whenever somebody has signed in.
  Engine::Handle OnReady(Qdk::Services::Common::ServiceClient::Listener listener) const {
    return _client->OnReady(std::move(listener));
  }
  /// Tells players apart without naming them: "u-" and 40 digits. Empty while nobody is signed in.
  std::string UserHash() const;
  /// The same for accounts that players can come back to. Empty for guests.
  std::string Payer() const;

  Request Get(const std::string& resource) const;
  Request Post(const std::string& resource, const JsonObject& body) const;

  /// Fails while nobody is signed in.
  Reply<JsonObject> Send(Request request) const;
  /// Sends the request, too. The result also has the status and the headers of the answer.
  Qdk::Services::Common::ServiceReply<JsonObject> Ask(Request request) const {
    return _client->RequestJson(std::move(request));
  }
  /// The status of the answer, whatever its text says. 0 when there is no answer, or nobody is
  /// signed in.
  Engine::Task<int> AskForStatus(Request request) const;

  /// What the service wants to know of the device.
  JsonObject Device() const;
  int ClientId() const { return static_cast<int>(_device_info->ClientId()); }

 private:
  const std::shared_ptr<Qdk::Services::Common::ServiceClient> _client;
  const PurchaseSettings _settings;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  /// Settings for the local environment, where the services have another address.
  std::optional<Qdk::Services::Common::ServicesSettings> _own_settings;
};

}  // namespace Qorvel::Payments
