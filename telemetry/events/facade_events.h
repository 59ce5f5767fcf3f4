#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/runtime/plain_text.h"
#include "services/identifiers.h"
#include "telemetry/events/q_track_event.h"

/// What games tell about their players through the `QTrackPackage`.
namespace Qorvel::Metrics::QTrack {

using Qdk::Services::Common::Pid;
using Qdk::Services::Track::DateText;
using Qdk::Services::Track::EventNumber;
using Qdk::Services::Track::EventText;
using Qdk::Services::Track::QTrackEvent;
using Qdk::Services::Track::UnlessEmpty;

struct QTrackPlayerDemographicsData : QTrackEvent {
  static constexpr auto EventName = "demographic.player_demographics";
  static constexpr auto GenderMale = "male";
  static constexpr auto GenderFemale = "female";
  static constexpr auto GenderOther = "other";
  static constexpr auto SourceLocationInternal = "internal";
  static constexpr auto SourceLocationExternal = "external";
  std::string FirstName;
  std::string LastName;
  std::int64_t Age = 0;
  std::optional<Engine::UtcTime> BirthDate{};
  std::string Gender;
  EventText City{};
  EventText State{};
  EventText Country{};
  EventText ZipCode{};
  EventText Email{};
  EventText Phone{};
  EventText IP{};
  // Where the facts come from: an app, a place in it, and whether that is the maker's own.
  std::string SourceAppId;
  std::string SurfaceLocation;
  std::string SourceLocation;

  bool HasSource() const {
    return !SourceAppId.empty() && !SurfaceLocation.empty() && !SourceLocation.empty();
  }
  static void Members(auto& r, auto&& member) {
    member("firstName", r.FirstName);
    member("lastName", r.LastName);
    member("age", r.Age);
    member("birthDate", DateText(r.BirthDate));
    member("gender", r.Gender);
    member("city", UnlessEmpty(r.City));
    member("state", UnlessEmpty(r.State));
    member("country", UnlessEmpty(r.Country));
    member("zip", UnlessEmpty(r.ZipCode));
    member("email", UnlessEmpty(r.Email));
    member("phone", UnlessEmpty(r.Phone));
    member("ip", UnlessEmpty(r.IP));
    if (r.HasSource()) {
      member("channel", r.SourceAppId + '_' + r.SurfaceLocation + '_' + r.SourceLocation);
    }
  }
};

struct QTrackGameEconomyAction : QTrackEvent {
  static constexpr auto EventName = "economy.game_economy";
  static constexpr auto CurrencyFlowPaid = "paid";
  static constexpr auto CurrencyFlowFree = "free";
  static constexpr auto CurrencyFlowMixed = "mixed";
  EventText Currency{};
  EventNumber Amount{};
  EventText Action{};
  EventText SourceType{};
  EventText SourceId{};
  EventText CurrencyFlow{};
  EventNumber PaidStartingBalance{};
  EventNumber PaidEndingBalance{};
  EventNumber FreeStartingBalance{};
  EventNumber FreeEndingBalance{};
  EventText GameCurrencyCategory{};
  std::int64_t PaidAmountIfMixedSpend = 0;
  EventNumber TotalStartingBalance{};
  EventNumber TotalEndingBalance{};

  static void Members(auto& r, auto&& member) {
    member("currency1", r.Currency);
    member("amount1", r.Amount);
    member("kingdom", r.Action);
    member("phylum", UnlessEmpty(r.SourceType));
    member("class", UnlessEmpty(r.SourceId));
    member("currencyFlow", r.CurrencyFlow);
    member("amount3", r.PaidStartingBalance);
    member("amount4", r.PaidEndingBalance);
    member("family", r.FreeStartingBalance, AsText);
    member("genus", r.FreeEndingBalance, AsText);
    member("currency2", r.GameCurrencyCategory);
    member("amount2", r.PaidAmountIfMixedSpend);
    member("currency3", r.TotalStartingBalance, AsText);
    member("currency4", r.TotalEndingBalance, AsText);
  }
};

struct QTrackPlayerGraphAction : QTrackEvent {
  static constexpr auto EventName = "message.friend_list";
  static constexpr auto EventVersion = "1.0.1";
  static constexpr auto GroupInvite = "invite";
  static constexpr auto GroupBond = "bond";
  static constexpr auto ActionCreated = "created";
  static constexpr auto ActionAccepted = "accepted";
  static constexpr auto ActionViewed = "viewed";
  static constexpr auto ActionDeleted = "deleted";
  Pid Sender{};
  std::optional<std::vector<Pid>> Recipients{};
  EventText Action{};
  EventText Group{};

  static void Members(auto& r, auto&& member) {
    member("fromPlayerId", r.Sender, AsText);
    member("targetPlayerIds", r.Recipients, AsText);
    member("overrideFamily", r.Action);
    member("channel", "game_client");
    member("overrideKingdom", UnlessEmpty(r.Group));
  }
};

/// Who was paid, always in upper case. Any name will do.
class PaymentProvider {
 public:
  static constexpr auto AMAZON = "AMAZON";
  static constexpr auto APPLE = "APPLE";
  static constexpr auto APPLE_ITUNES = "APPLE_ITUNES";
  static constexpr auto FACEBOOK = "FACEBOOK";
  static constexpr auto FB_CREDITS = "FB_CREDITS";
  static constexpr auto GAME_CARD = "GAME_CARD";
  static constexpr auto GOOGLE_IAB = "GOOGLE_IAB";
  static constexpr auto GOOGLE_PLAY = "GOOGLE_PLAY";
  static constexpr auto ITUNES = "ITUNES";
  static constexpr auto KINDLE = "KINDLE";
  static constexpr auto MICROSOFT = "MICROSOFT";
  static constexpr auto PAYMENTECH = "PAYMENTECH";
  static constexpr auto PAYMENTECH_INTL = "PAYMENTECH_INTL";
  static constexpr auto PAYPAL_EXO = "PAYPAL_EXO";
  static constexpr auto STRIPE = "STRIPE";

  template <std::convertible_to<std::string_view> Text>
  PaymentProvider(const Text& name) : _name(Engine::InUpperCase(name)) {}

  const std::string& ToString() const { return _name; }

 private:
  std::string _name;
};

struct QTrackInAppPurchaseEvent : QTrackEvent {
  static constexpr auto EventName = "payment.payment_iap";
  /// Required: without it, the event isn't taken.
  std::optional<QTrack::PaymentProvider> PaymentProvider{};
  EventText CurrencyPurchased{};
  std::int64_t AmountPurchased = 0;
  EventText IAPName{};
  double PackagePrice = 0;
  EventText ProviderTransactionId{};
  std::int64_t PaymentsReceiptId = 0;
  EventText LocalCurrencyCode{};
  double LocalAmount = 0;
  double EstimatedUSDAmount = 0;
  EventText Status{};

  bool IsComplete() const { return PaymentProvider.has_value(); }
  static void Members(auto& r, auto&& member) {
    member("provider", r.PaymentProvider);
    member("currency1", r.CurrencyPurchased);
    member("amount1", r.AmountPurchased);
    member("kingdom", r.IAPName);
    member("phylum", r.PackagePrice);
    member("transId", r.ProviderTransactionId);
    member("receiptId", r.PaymentsReceiptId);
    member("local_currency_code", r.LocalCurrencyCode);
    member("local_amount", r.LocalAmount);
    member("amount2", r.EstimatedUSDAmount);
    member("status", r.Status);
  }
};

/// The game's first sign-in with this network on this kind of device. `ClientId` says which.
struct QTrackPlayerAuthEvent : QTrackEvent {
  static constexpr auto EventName = "install.player_auth";
  static constexpr auto ChannelPn = "pn";
  static constexpr auto ChannelEmail = "email";
  static constexpr auto ChannelA2U = "a2u";
  static constexpr auto ChannelSms = "sms";
  static constexpr auto ChannelFacebook = "facebook";
  static constexpr auto ChannelTwitter = "twitter";
  static constexpr auto ChannelFeed = "feed";
  static constexpr auto ChannelQisGameAccount = "QisGameAccount";
  EventText Channel{};

  static void Members(auto& r, auto&& member) { member("channel", r.Channel); }
};

struct QTrackDeviceLocaleEvent : QTrackEvent {
  static constexpr auto EventName = "count.device_locale";
  EventText Locale{};

  static void Members(auto& r, auto&& member) {
    member("counter", "locale");
    member("kingdom", r.Locale);
    member("phylum", "device_platform_lang");
  }
};

struct QTrackGameLocaleEvent : QTrackEvent {
  static constexpr auto EventName = "count.game_locale";
  static constexpr auto LocaleTypeGameUiLang = "game_ui_lang";
  static constexpr auto LocaleTypeGameBoardLang = "gameboard_lang";
  EventText Locale{};
  EventText LocaleType{};

  static void Members(auto& r, auto&& member) {
    member("counter", "locale");
    member("kingdom", r.Locale);
    member("phylum", r.LocaleType);
  }
};

struct QTrackDeviceNotificationAction : QTrackEvent {
  static constexpr auto ChannelPn = "pn";
  static constexpr auto ChannelEmail = "email";
  static constexpr auto ChannelA2U = "a2u";
  static constexpr auto ChannelSms = "sms";
  static constexpr auto ChannelFacebook = "facebook";
  static constexpr auto ChannelTwitter = "twitter";
  static constexpr auto ChannelFeed = "feed";
  static constexpr auto StatusSent = "sent";
  static constexpr auto StatusFailed = "failed";
  static constexpr auto StatusReceived = "received";
  static constexpr auto StatusOpened = "opened";
  static constexpr auto StatusClicked = "clicked";
  static constexpr auto StatusCancelled = "canceled";
  static constexpr auto StatusScheduled = "scheduled";
  Pid Sender{};
  EventText SourceChannel{};
  EventText Status{};

  static void Members(auto& r, auto&& member) {
    member("fromPlayerId", r.Sender, AsText);
    member("channel", r.SourceChannel);
    member("status", r.Status);
  }
};

struct QTrackScheduledNotificationAction : QTrackDeviceNotificationAction {
  static constexpr auto EventName = "message.messaging_notification_scheduled";
  std::string TemplateId;
  std::string TemplateName;
  std::string CampaignId;
  std::string CampaignName;
  EventText InstanceId{};
  EventText SendKey{};

  static void Members(auto& r, auto&& member) {
    QTrackDeviceNotificationAction::Members(r, member);
    member("overrideFamily", r.TemplateId + ':' + r.TemplateName);
    member("overrideClass", r.CampaignId + ':' + r.CampaignName);
    member("overrideGenus", r.InstanceId);
    member("overrideKingdom", "scheduled");
    member("sendKey", UnlessEmpty(r.SendKey));
  }
};

struct QTrackLocalNotificationAction : QTrackDeviceNotificationAction {
  static constexpr auto EventName = "message.messaging_notification_local";

  static void Members(auto& r, auto&& member) {
    QTrackDeviceNotificationAction::Members(r, member);
    member("overrideKingdom", "local");
  }
};

struct QTrackPlayerGiftAction : QTrackEvent {
  static constexpr auto EventName = "social.gifts";
  static constexpr auto EventVersion = "1.0.1";
  static constexpr auto RelationshipTypeFriend = "friend";
  static constexpr auto RelationshipTypeGuild = "guild";
  static constexpr auto RelationshipTypeAlly = "ally";
  static constexpr auto RelationshipTypeNone = "none";
  EventText RelationshipType{};
  EventText Gift{};
  std::int64_t Amount = 0;

  static void Members(auto& r, auto&& member) {
    member("action", "gift");
    member("kingdom", r.RelationshipType);
    member("phylum", r.Gift);
    member("amount", r.Amount);
  }
};

using QTrackInAppGiftingEvent = QTrackPlayerGiftAction;

struct QTrackTermsOfServiceAction : QTrackEvent {
  static constexpr auto EventName = "count.terms_of_service";
  EventText Action{};

  static void Members(auto& r, auto&& member) {
    member("counter", "TOS");
    member("kingdom", r.Action);
  }
};

struct QTrackPlayerActiveEvent : QTrackEvent {
  static constexpr auto EventName = "visit.player_active";
  /// The name of the network that the player has signed in with.
  EventText SNUId{};
  bool Active = false;

  static void Members(auto& r, auto&& member) {
    member("SNUid", r.SNUId);
    member("isActive", r.Active);
  }
};

}  // namespace Qorvel::Metrics::QTrack
