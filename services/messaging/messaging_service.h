#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/results/multi_preconditions.h"
#include "services/messaging/in_app_messages.h"
#include "services/messaging/notification_parameters.h"
#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Messaging {

/// Includes the error codes of the service, negated.
enum class MessagingError {
  Unknown = -1,
  PreconditionFailure = -2,
  InternalError = -3,
  /// The push token belongs to another app.
  ResourceNotFound = -407,
  /// This player has got too many messages.
  RequestThrottled = -4047
};

}  // namespace Qorvel::Qdk::Services::Messaging

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Qdk::Services::Messaging::MessagingError> =
    [] {
      using enum ::Qorvel::Qdk::Services::Messaging::MessagingError;
      return std::array{Unknown, PreconditionFailure, InternalError, ResourceNotFound,
                        RequestThrottled};
    }();

namespace Qorvel::Qdk::Services::Messaging {

enum class Channel { PushNotification, Email, AppToUser };

enum class PushNotificationPlatform { Unknown, Adm, Apns, ApnsSandbox, Gcm };

constexpr auto EnumTexts(PushNotificationPlatform) {
  return std::array{"UNKNOWN", "ADM", "APNS", "APNS_SANDBOX", "GCM"};
}

/// Written the other way round: 1 means that the player opts out.
inline constexpr struct {
  Core::JsonUtil::JsonValue Write(bool wants) const { return wants ? 0 : 1; }
} AsOptOut;

/// The address for push notifications.
struct PushContact {
  PushNotificationPlatform Platform{};
  std::string ProductId;
  std::string Token;
  std::string Locale;
  std::optional<std::int64_t> DeviceCredential;
  // `SavePushNotificationContact` sets these.
  int ClientId = 0;
  std::string DeviceId;

  static void Members(auto& r, auto&& member) {
    member("client_id", r.ClientId);
    member("device_id", r.DeviceId);
    member("platform", r.Platform);
    member("product_id", r.ProductId);
    member("token", r.Token, Masked);
    member("locale", r.Locale);
    member("device_credential", r.DeviceCredential, AsText);
  }
};

struct EmailContact {
  std::string Email;
  std::string Locale;
  /// Whether the player wants news. Empty when that was not asked.
  std::optional<bool> OptedIn;
  std::optional<std::string> IpAddress;

  static void Members(auto& r, auto&& member) {
    member("email", r.Email);
    member("locale", r.Locale);
    member("opt_out", r.OptedIn, AsOptOut);
    member("player_ip", r.IpAddress);
  }
};

struct ShowOptInConsentResult {
  bool ShowConsent = false;
  bool ShowDoubleOptInDialog = false;
};

struct IamContact {
  Common::Qid Id;
  std::string ChannelId;
};

enum class IamFetchMessageType { Both, InAppMessage, NewsFeedItem };

template <class T>
using MessagingReply = Engine::Task<Core::Util::Result<T, MessagingError>>;
using MessagingOutcome = Engine::Task<Core::Util::Result<MessagingError>>;

/// The client of the messaging service. The app has to name the player in each request; a signed-in
/// player must not. The returned tasks never fail: errors are in their results. For any thread.
class MessagingService {
 public:
  MessagingService(std::shared_ptr<Common::ServiceClient> client,
                   std::shared_ptr<Core::Platform::DeviceInfoBase> device_info)
      : _client(std::move(client)), _device_info(std::move(device_info)) {}

  MessagingOutcome SavePushNotificationContact(PushContact contact,
                                               std::optional<Common::Qid> player = {}) const;
  MessagingOutcome SaveEmailContact(EmailContact contact,
                                    std::optional<Common::Qid> player = {}) const;
  MessagingReply<IamContact> SaveIamContact(std::string locale,
                                            std::optional<Common::Qid> player = {}) const;

  MessagingOutcome Send(Channel channel, Common::Pid recipient,
                        NotificationParameters parameters) const;
  /// Sends each message to its recipient. There is one result for each.
  MessagingReply<std::vector<Core::Util::Result<MessagingError>>> SendBatch(
      Channel channel, std::vector<NotificationParameters> parameters) const;

  /// Whether to ask the player about news by e-mail.
  MessagingReply<ShowOptInConsentResult> ShouldShowConsentPrompt(
      std::string address, std::optional<std::string> ip_address = {},
      bool checks_double_opt_in = false) const;
  /// Don't ask this player again for a while.
  MessagingOutcome SetConsentBackoff(std::string address) const;
  MessagingOutcome SetOptInStatus(bool opt_in, std::optional<Common::Pid> player = {}) const;
  /// Whether the player wants e-mails from this game.
  MessagingReply<bool> GetOptInStatus(std::optional<Common::Pid> player = {}) const;

  // Messages inside the game, starting from the given ids.

  MessagingReply<GetIamMessagesResponse> GetIamMessages(int start, int start_global, int limit,
                                                        IamFetchMessageType type) const;
  MessagingReply<std::vector<IamMetadataPayload>> GetIamMetadata(int start, int start_global,
                                                                 int limit) const;
  MessagingOutcome UpdateIamMetadata(int message, bool is_global, int view_count,
                                     Engine::UtcTime last_viewed) const;

 private:
  using Checks = Core::ErrorHandling::MultiPreconditions;
  template <class T>
  using Parse = std::function<T(const Core::JsonUtil::JsonObject& reply)>;

  /// Adds the beginning that all paths have in common.
  std::string Path(const std::string& rest) const;

  // These send the request if all checks have passed.

  /// For answers with only a status.
  MessagingOutcome Tell(Checks checks, Common::ServiceRequest request) const;
  /// For answers without a status.
  template <class T>
  MessagingReply<T> Ask(Checks checks, Common::ServiceRequest request, Parse<T> parse) const;
  /// For answers with a status and more.
  template <class T>
  MessagingReply<T> AskWithStatus(Checks checks, Common::ServiceRequest request,
                                  Parse<T> parse) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
};

}  // namespace Qorvel::Qdk::Services::Messaging
