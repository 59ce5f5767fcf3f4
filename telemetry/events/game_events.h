#pragma once

#include <array>

#include "telemetry/events/q_track_event.h"

/// What telemetry is told about players and what they do.
namespace Qorvel::Qdk::Services::Track {

struct QTrackPlayerAuth : QTrackEvent {
  static constexpr auto EventName = "install.player_auth";
  EventText Channel{};

  static void Members(auto& r, auto&& member) { member("channel", r.Channel); }
};

struct QTrackPlayerDemographics : QTrackEvent {
  static constexpr auto EventName = "demographic.player_demographics";
  enum class ESourceLocation { Internal, External };
  friend constexpr auto EnumTexts(ESourceLocation) { return std::array{"internal", "external"}; }
  enum class EGender { Other, Male, Female };
  friend constexpr auto EnumTexts(EGender) { return std::array{"other", "male", "female"}; }
  // Where the facts come from: an app, a place in it, and whether that is the maker's own.
  EventText SourceAppId{};
  EventText SurfaceLocation{};
  ESourceLocation SourceLocation{};
  EventNumber Age{};
  std::optional<Engine::UtcTime> BirthDate{};
  EventText City{};
  EventText Country{};
  EventText Email{};
  EventText FirstName{};
  std::optional<EGender> Gender{};
  EventText IP{};
  EventText LastName{};
  EventText Phone{};
  EventText State{};
  EventText ZipCode{};

  static void Members(auto& r, auto&& member) {
    if (UnlessEmpty(r.SourceAppId) && UnlessEmpty(r.SurfaceLocation)) {
      member("channel", Core::Format("{0}_{1}_{2}", *r.SourceAppId, *r.SurfaceLocation,
                                     TextOf(r.SourceLocation)));
    }
    member("age", r.Age);
    member("birthDate", DateText(r.BirthDate));
    member("city", r.City);
    member("country", UnlessEmpty(r.Country));
    member("email", UnlessEmpty(r.Email));
    member("firstName", r.FirstName);
    member("gender", r.Gender);
    member("ip", UnlessEmpty(r.IP));
    member("lastName", r.LastName);
    member("phone", UnlessEmpty(r.Phone));
    member("state", UnlessEmpty(r.State));
    member("zip", UnlessEmpty(r.ZipCode));
  }
};

struct QTrackTermsOfService : QTrackEvent {
  static constexpr auto EventName = "count.terms_of_service";
  enum class EAction { View, Accept };
  friend constexpr auto EnumTexts(EAction) { return std::array{"view", "accept"}; }
  std::optional<EAction> Action{};

  static void Members(auto& r, auto&& member) {
    member("counter", "TOS");
    member("kingdom", r.Action);
  }
};

struct QTrackComplianceAgeGateError : QTrackEvent {
  static constexpr auto EventName = "count.compliance_age_gate_error";
  EventText Action{};

  static void Members(auto& r, auto&& member) {
    member("counter", "compliance_age_gate_error");
    member("kingdom", r.Action);
  }
};

struct QTrackComplianceAgeGateProfile : QTrackEvent {
  static constexpr auto EventName = "count.compliance_age_gate_profile";
  std::optional<bool> ComplianceSuccess{};
  EventText MaxDob{};
  EventText MinDob{};

  static void Members(auto& r, auto&& member) {
    member("counter", "compliance_age_gate_profile");
    if (r.ComplianceSuccess) member("value", int{*r.ComplianceSuccess});
    member("class", r.MaxDob);
    member("phylum", r.MinDob);
  }
};

/// The question for the player's age.
struct AgeGateEvent : QTrackEvent {
  enum class EGateType { Hard, Soft };
  friend constexpr auto EnumTexts(EGateType) { return std::array{"hard", "soft"}; }
  enum class EInputType { Age, Birthdate, Range, Binary };
  friend constexpr auto EnumTexts(EInputType) {
    return std::array{"age", "birthdate", "range", "binary"};
  }
  EventText KvqVariant{};
  std::optional<EGateType> GateType{};
  std::optional<EInputType> InputType{};

  static void Members(auto& r, auto&& member) {
    member("family", r.KvqVariant);
    member("phylum", r.GateType);
    member("class", r.InputType);
  }
};

struct QTrackComplianceAgeGateSubmit : AgeGateEvent {
  static constexpr auto EventName = "count.compliance_age_gate_submit";
  std::optional<bool> ComplianceSuccess{};

  static void Members(auto& r, auto&& member) {
    AgeGateEvent::Members(r, member);
    member("counter", "compliance_age_gate_submit");
    member("kingdom", "submit");
    if (r.ComplianceSuccess) member("value", int{*r.ComplianceSuccess});
  }
};

struct QTrackComplianceAgeGateView : AgeGateEvent {
  static constexpr auto EventName = "count.compliance_age_gate_view";

  static void Members(auto& r, auto&& member) {
    AgeGateEvent::Members(r, member);
    member("counter", "compliance_age_gate_view");
    member("kingdom", "view");
  }
};

/// Coins and the like, earned or spent.
struct GameEconomyEvent : QTrackEvent {
  enum class ECurrencyFlow { Paid, Free, Mixed };
  friend constexpr auto EnumTexts(ECurrencyFlow) { return std::array{"paid", "free", "mixed"}; }
  EventText Action{};
  EventNumber Amount{};
  EventText Currency{};
  std::optional<ECurrencyFlow> CurrencyFlow{};
  EventNumber PaidAmountIfMixedSpend{};
  EventNumber Family{};
  EventText GameCurrencyCategory{};
  EventNumber Genus{};
  EventText SourceId{};
  EventText SourceType{};

  static void Members(auto& r, auto&& member) {
    member("kingdom", r.Action);
    member("amount1", r.Amount);
    member("currency1", r.Currency);
    member("currencyFlow", r.CurrencyFlow);
    member("amount2", r.PaidAmountIfMixedSpend);
    member("family", r.Family, AsText);
    member("currency2", r.GameCurrencyCategory);
    member("genus", r.Genus, AsText);
    member("class", r.SourceId);
    member("phylum", r.SourceType);
  }
};

struct QTrackGameEconomy : GameEconomyEvent {
  static constexpr auto EventName = "economy.game_economy";
  static constexpr auto EventVersion = "1.0.2";
  EventNumber AggregatePaidStartingBalance{};
  EventNumber AggregatePaidEndingBalance{};
  EventNumber AggregateTotalStartingBalance{};
  EventNumber AggregateTotalEndingBalance{};
  EventText Subdivision{};

  static void Members(auto& r, auto&& member) {
    GameEconomyEvent::Members(r, member);
    member("amount3", r.AggregatePaidStartingBalance);
    member("amount4", r.AggregatePaidEndingBalance);
    member("currency3", r.AggregateTotalStartingBalance, AsText);
    member("currency4", r.AggregateTotalEndingBalance, AsText);
    member("subdivision", UnlessEmpty(r.Subdivision));
  }
};

struct QTrackGameEconomyXplay : GameEconomyEvent {
  static constexpr auto EventName = "economy.game_economy_xplay";
  enum class ESubdivision { Unknown, Nintendo, Mobile, Xbox, Playstation, Steam, WindowsStore };
  friend constexpr auto EnumTexts(ESubdivision) {
    return std::array{"unknown",     "nintendo", "mobile",       "xbox",
                      "playstation", "steam",    "windows_store"};
  }
  EventNumber SubdivisionPaidStartingBalance{};
  EventNumber SubdivisionPaidEndingBalance{};
  EventNumber SubdivisionTotalStartingBalance{};
  EventNumber SubdivisionTotalEndingBalance{};
  std::optional<ESubdivision> Subdivision{};

  static void Members(auto& r, auto&& member) {
    GameEconomyEvent::Members(r, member);
    member("amount3", r.SubdivisionPaidStartingBalance);
    member("amount4", r.SubdivisionPaidEndingBalance);
    member("currency3", r.SubdivisionTotalStartingBalance, AsText);
    member("currency4", r.SubdivisionTotalEndingBalance, AsText);
    member("subdivision", r.Subdivision);
  }
};

struct QTrackGameLocale : QTrackEvent {
  static constexpr auto EventName = "count.game_locale";
  enum class EPhylum { GameUiLang, GameboardLang };
  friend constexpr auto EnumTexts(EPhylum) { return std::array{"game_ui_lang", "gameboard_lang"}; }
  EventText Kingdom{};
  std::optional<EPhylum> Phylum{};

  static void Members(auto& r, auto&& member) {
    member("counter", "locale");
    member("kingdom", r.Kingdom);
    member("phylum", r.Phylum);
  }
};

struct QTrackGamePerformance : QTrackEvent {
  static constexpr auto EventName = "count.game_performance";
  enum class EFpsCategory { Average, P50, P90, P95, P99, P100 };
  friend constexpr auto EnumTexts(EFpsCategory) {
    return std::array{"average", "p50", "p90", "p95", "p99", "p100"};
  }
  enum class EGamePhase {
    InGame,
    InMainMenu,
    InLevelSelection,
    InLoading,
    InDialog,
    InCoreLoop,
    InAppStartLoading,
    InAppResumeLoading,
    InStoreDialog,
    InChatDialog,
    InTradeDialog,
    InLeagueDialog,
    InLeaderboardDialog,
    InMatchmakingDialog,
    InEndOfGameDialog,
    InPvPLoop
  };
  friend constexpr auto EnumTexts(EGamePhase) {
    return std::array{"InGame",
                      "InMainMenu",
                      "InLevelSelection",
                      "InLoading",
                      "InDialog",
                      "InCoreLoop",
                      "InAppStartLoading",
                      "InAppResumeLoading",
                      "InStoreDialog",
                      "InChatDialog",
                      "InTradeDialog",
                      "InLeagueDialog",
                      "InLeaderboardDialog",
                      "InMatchmakingDialog",
                      "InEndOfGameDialog",
                      "InPvPLoop"};
  }
  std::optional<EFpsCategory> FpsCategory{};
  EventText FpsValue{};
  std::optional<EGamePhase> GamePhase{};
  EventText UserData{};

  static void Members(auto& r, auto&& member) {
    member("counter", "count.game_performance");
    member("kingdom", r.FpsCategory);
    member("phylum", r.FpsValue);
    member("class", r.GamePhase);
    member("family", r.UserData);
  }
};

struct QTrackGifts : QTrackEvent {
  static constexpr auto EventName = "social.gifts";
  static constexpr auto EventVersion = "1.0.1";
  enum class ERelationshipType { Friend, Guild, Ally, None };
  friend constexpr auto EnumTexts(ERelationshipType) {
    return std::array{"friend", "guild", "ally", "none"};
  }
  EventText Amount{};
  EventText Gift{};
  std::optional<ERelationshipType> RelationshipType{};

  static void Members(auto& r, auto&& member) {
    member("action", "gift");
    member("amount", UnlessEmpty(r.Amount));
    member("phylum", UnlessEmpty(r.Gift));
    member("kingdom", r.RelationshipType);
  }
};

struct QTrackFriendList : QTrackEvent {
  static constexpr auto EventName = "message.friend_list";
  static constexpr auto EventVersion = "1.0.1";
  enum class EAction { Created, Accepted, Viewed, Deleted };
  friend constexpr auto EnumTexts(EAction) {
    return std::array{"created", "accepted", "viewed", "deleted"};
  }
  enum class EChannel { Graph, GameClient, GameBackend };
  friend constexpr auto EnumTexts(EChannel) {
    return std::array{"graph", "game_client", "game_backend"};
  }
  enum class EGroup { Invite, Bond };
  friend constexpr auto EnumTexts(EGroup) { return std::array{"invite", "bond"}; }
  std::optional<EAction> Action{};
  std::optional<EChannel> Channel{};
  std::optional<std::vector<std::int64_t>> Recipient{};
  EventNumber Sender{};
  std::optional<EGroup> Group{};

  static void Members(auto& r, auto&& member) {
    member("overrideFamily", r.Action);
    member("channel", r.Channel);
    member("targetPlayerIds", r.Recipient);
    member("fromPlayerId", r.Sender);
    member("overrideKingdom", r.Group);
  }
};

struct QTrackMessagingNotificationLocal : QTrackEvent {
  static constexpr auto EventName = "message.messaging_notification_local";
  enum class EAction { Sent, Failed, Received, Opened, Clicked, Canceled, Scheduled };
  friend constexpr auto EnumTexts(EAction) {
    return std::array{"sent", "failed", "received", "opened", "clicked", "canceled", "scheduled"};
  }
  enum class ESourceChannel { Pn, Email, A2u, Sms, Facebook, Twitter, Feed };
  friend constexpr auto EnumTexts(ESourceChannel) {
    return std::array{"pn", "email", "a2u", "sms", "facebook", "twitter", "feed"};
  }
  std::optional<EAction> Action{};
  EventNumber FromPlayerId{};
  std::optional<ESourceChannel> SourceChannel{};

  static void Members(auto& r, auto&& member) {
    member("status", r.Action);
    member("fromPlayerId", r.FromPlayerId);
    member("channel", r.SourceChannel);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
