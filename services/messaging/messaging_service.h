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

/// The numbers of the service, negated, and those of this client.
enum class MessagingError {
  Unknown = -1,
  PreconditionFailure = -2,
  InternalError = -3,
  /// The push token is none of this app.
  ResourceNotFound = -407,
  /// Too many messages to this player.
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

/// How a message reaches a player.
enum class Channel { PushNotification, Email, AppToUser };

enum class PushNotificationPlatform { Unknown, Adm, Apns, ApnsSandbox, Gcm };

constexpr auto EnumTexts(PushNotificationPlatform) {
  return std::array{"UNKNOWN", "ADM", "APNS", "APNS_SANDBOX", "GCM"};
}

/// The service counts those who don't want something.
inline constexpr struct {
  Core::JsonUtil::JsonValue Write(bool wants) const { return wants ? 0 : 1; }
} AsOptOut;

/// What the phone's own service needs to find this app.
struct PushContact {
  PushNotificationPlatform Platform{};
  std::string ProductId;
  std::string Token;
  std::string Locale;
  std::optional<std::int64_t> DeviceCredential;
  // The service fills these in.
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
  /// Whether the player wants news; none when that wasn't asked.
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

/// Knows where players can be written to, and writes to them.
///
/// Whoever is signed in asks for themselves. Only an app names the player it asks for, and it has
/// to. No request fails its task. For any thread.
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
  /// To several, each named in their parameters; gives an outcome for each.
  MessagingReply<std::vector<Core::Util::Result<MessagingError>>> SendBatch(
      Channel channel, std::vector<NotificationParameters> parameters) const;

  /// Whether the player has to be asked if they want news by e-mail.
  MessagingReply<ShowOptInConsentResult> ShouldShowConsentPrompt(
      std::string address, std::optional<std::string> ip_address = {},
      bool checks_double_opt_in = false) const;
  /// The player doesn't want to be asked for a while.
  MessagingOutcome SetConsentBackoff(std::string address) const;
  MessagingOutcome SetOptInStatus(bool opt_in, std::optional<Common::Pid> player = {}) const;
  /// Whether the player wants e-mails of this game.
  MessagingReply<bool> GetOptInStatus(std::optional<Common::Pid> player = {}) const;

  // What is shown inside the game, from the given ids on.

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

  /// An address behind the part that all have in common.
  std::string Path(const std::string& rest) const;

  // Each sends the request if all checks have passed.

  /// For answers that are nothing but a status.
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
