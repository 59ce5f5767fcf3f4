#pragma once

#include "telemetry/events/q_track_event.h"

/// The eight families of events, for those that have no record of their own. They name themselves:
/// `service.Log(QTrackCount{.EventName = "count.level_up", .Counter = "level_up", .Value = 5})`.
namespace Qorvel::Qdk::Services::Track {

/// Something has happened, `Value` times.
struct QTrackCount : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventText Attribute{};
  EventText Class{};
  EventText Counter{};
  EventText Family{};
  EventText Genus{};
  EventText Kingdom{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText Phylum{};
  EventNumber Value{};

  static void Members(auto& r, auto&& member) {
    member("attribute", r.Attribute);
    member("class", r.Class);
    member("counter", UnlessEmpty(r.Counter));
    member("family", r.Family);
    member("genus", r.Genus);
    member("kingdom", r.Kingdom);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("phylum", r.Phylum);
    member("value", r.Value);
  }
};

/// A count with eight numbers and eight texts.
struct QTrackCountdetail : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventNumber Number1{};
  EventNumber Number2{};
  EventNumber Number3{};
  EventNumber Number4{};
  EventNumber Number5{};
  EventNumber Number6{};
  EventNumber Number7{};
  EventNumber Number8{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText String1{};
  EventText String2{};
  EventText String3{};
  EventText String4{};
  EventText String5{};
  EventText String6{};
  EventText String7{};
  EventText String8{};

  static void Members(auto& r, auto&& member) {
    member("number1", r.Number1);
    member("number2", r.Number2);
    member("number3", r.Number3);
    member("number4", r.Number4);
    member("number5", r.Number5);
    member("number6", r.Number6);
    member("number7", r.Number7);
    member("number8", r.Number8);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("string1", UnlessEmpty(r.String1));
    member("string2", UnlessEmpty(r.String2));
    member("string3", UnlessEmpty(r.String3));
    member("string4", UnlessEmpty(r.String4));
    member("string5", UnlessEmpty(r.String5));
    member("string6", UnlessEmpty(r.String6));
    member("string7", UnlessEmpty(r.String7));
    member("string8", UnlessEmpty(r.String8));
  }
};

/// What belongs together: a player and a device, say.
struct QTrackAssociate : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventText Attribute{};
  EventText Class{};
  EventText Family{};
  EventText Genus{};
  EventText Kingdom{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText Phylum{};
  EventText Value1{};
  EventNumber Value2{};
  EventNumber Value3{};
  EventText Value4{};

  static void Members(auto& r, auto&& member) {
    member("attribute", UnlessEmpty(r.Attribute));
    member("class", r.Class);
    member("family", UnlessEmpty(r.Family));
    member("genus", r.Genus);
    member("kingdom", r.Kingdom);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("phylum", r.Phylum);
    member("value1", r.Value1);
    member("value2", r.Value2);
    member("value3", r.Value3);
    member("value4", UnlessEmpty(r.Value4));
  }
};

/// Facts about the player.
struct QTrackDemographic : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventNumber Age{};
  EventNumber AgeMax{};
  EventNumber AgeMin{};
  EventText BirthDate{};
  EventText Channel{};
  EventText City{};
  EventText Country{};
  EventText Education{};
  EventText Email{};
  EventText EmailStatus{};
  EventText FirstName{};
  EventText Gender{};
  EventText IP{};
  EventText IpCountry{};
  EventText LastName{};
  EventText Locale{};
  EventNumber MaxAge{};
  EventNumber MinAge{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText Phone{};
  EventText PictureUrl{};
  EventText State{};
  EventText Timezone{};
  EventText UserName{};
  EventText Zip{};

  static void Members(auto& r, auto&& member) {
    member("age", r.Age);
    member("ageMax", r.AgeMax);
    member("ageMin", r.AgeMin);
    member("birthDate", UnlessEmpty(r.BirthDate));
    member("channel", UnlessEmpty(r.Channel));
    member("city", r.City);
    member("country", UnlessEmpty(r.Country));
    member("education", UnlessEmpty(r.Education));
    member("email", UnlessEmpty(r.Email));
    member("emailStatus", UnlessEmpty(r.EmailStatus));
    member("firstName", r.FirstName);
    member("gender", UnlessEmpty(r.Gender));
    member("ip", UnlessEmpty(r.IP));
    member("ipCountry", UnlessEmpty(r.IpCountry));
    member("lastName", r.LastName);
    member("locale", UnlessEmpty(r.Locale));
    member("max_age", r.MaxAge);
    member("min_age", r.MinAge);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("phone", UnlessEmpty(r.Phone));
    member("pictureUrl", UnlessEmpty(r.PictureUrl));
    member("state", UnlessEmpty(r.State));
    member("timezone", UnlessEmpty(r.Timezone));
    member("userName", UnlessEmpty(r.UserName));
    member("zip", UnlessEmpty(r.Zip));
  }
};

/// An amount of some currency, and where it goes.
struct QTrackEconomy : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventNumber Amount1{};
  EventNumber Amount2{};
  EventNumber Amount3{};
  EventNumber Amount4{};
  EventText Class{};
  EventText Currency1{};
  EventText Currency2{};
  EventText Currency3{};
  EventText Currency4{};
  EventText CurrencyFlow{};
  EventText Family{};
  EventText Genus{};
  EventText Kingdom{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText Phylum{};
  EventText Subdivision{};
  EventNumber TotalAmount{};

  static void Members(auto& r, auto&& member) {
    member("amount1", r.Amount1);
    member("amount2", r.Amount2);
    member("amount3", r.Amount3);
    member("amount4", r.Amount4);
    member("class", r.Class);
    member("currency1", r.Currency1);
    member("currency2", r.Currency2);
    member("currency3", r.Currency3);
    member("currency4", r.Currency4);
    member("currencyFlow", UnlessEmpty(r.CurrencyFlow));
    member("family", UnlessEmpty(r.Family));
    member("genus", UnlessEmpty(r.Genus));
    member("kingdom", r.Kingdom);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("phylum", r.Phylum);
    member("subdivision", UnlessEmpty(r.Subdivision));
    member("totalAmount", r.TotalAmount);
  }
};

/// How the player has come to the game.
struct QTrackInstall : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventText Channel{};
  EventText Class{};
  EventNumber ExternalSendId{};
  EventText Family{};
  EventNumber FromPlayerId{};
  EventNumber FromUid{};
  EventText Genus{};
  EventText Kingdom{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText Phylum{};
  EventText SendKey{};
  EventNumber SendSnid{};

  static void Members(auto& r, auto&& member) {
    member("channel", r.Channel);
    member("class", UnlessEmpty(r.Class));
    member("externalSendId", r.ExternalSendId);
    member("family", UnlessEmpty(r.Family));
    member("fromPlayerId", r.FromPlayerId);
    member("fromUid", r.FromUid);
    member("genus", UnlessEmpty(r.Genus));
    member("kingdom", UnlessEmpty(r.Kingdom));
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("phylum", UnlessEmpty(r.Phylum));
    member("sendKey", UnlessEmpty(r.SendKey));
    member("sendSnid", r.SendSnid);
  }
};

/// A message, sent or received.
struct QTrackMessage : QTrackEvent {
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventText Channel{};
  EventNumber FromPlayerId{};
  EventText OverrideAppId{};
  EventText OverrideClass{};
  EventNumber OverrideExternalSendId{};
  EventText OverrideFamily{};
  EventNumber OverrideFromTime{};
  EventText OverrideGenus{};
  EventText OverrideKey1{};
  EventText OverrideKey2{};
  EventText OverrideKey3{};
  EventText OverrideKey4{};
  EventText OverrideKey5{};
  EventText OverrideKingdom{};
  EventText OverridePhylum{};
  EventText OverrideSnid{};
  EventNumber OverrideToClientId{};
  EventNumber OverrideToGameId{};
  EventNumber OverrideToSnid{};
  EventText SendKey{};
  EventText Status{};
  std::optional<std::vector<std::int64_t>> TargetPlayerIds{};

  static void Members(auto& r, auto&& member) {
    member("channel", UnlessEmpty(r.Channel));
    member("fromPlayerId", r.FromPlayerId);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideClass", UnlessEmpty(r.OverrideClass));
    member("overrideExternalSendId", r.OverrideExternalSendId);
    member("overrideFamily", UnlessEmpty(r.OverrideFamily));
    member("overrideFromTime", r.OverrideFromTime);
    member("overrideGenus", r.OverrideGenus);
    member("overrideKey1", UnlessEmpty(r.OverrideKey1));
    member("overrideKey2", UnlessEmpty(r.OverrideKey2));
    member("overrideKey3", UnlessEmpty(r.OverrideKey3));
    member("overrideKey4", UnlessEmpty(r.OverrideKey4));
    member("overrideKey5", UnlessEmpty(r.OverrideKey5));
    member("overrideKingdom", UnlessEmpty(r.OverrideKingdom));
    member("overridePhylum", UnlessEmpty(r.OverridePhylum));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("overrideToClientId", r.OverrideToClientId);
    member("overrideToGameId", r.OverrideToGameId);
    member("overrideToSnid", r.OverrideToSnid);
    member("sendKey", UnlessEmpty(r.SendKey));
    member("status", UnlessEmpty(r.Status));
    member("targetPlayerIds", r.TargetPlayerIds);
  }
};

/// Something between players. Unlike the others, this event is invalid when nothing is set.
struct QTrackSocial : QTrackEvent {
  static constexpr bool HasTime = false;
  std::string EventName;
  std::string EventVersion = "1.0.0";
  EventText Action{};
  EventText ActionObject{};
  EventText Amount{};
  EventText Attribute1{};
  EventText Class{};
  EventText Family{};
  EventText Genus{};
  EventText Kingdom{};
  EventText OverrideAppId{};
  EventText OverrideSnid{};
  EventText Phylum{};
  EventNumber TargetClientId{};
  EventNumber TargetGameId{};
  std::optional<std::vector<std::int64_t>> TargetPlayerIds{};
  EventNumber TargetSnid{};

  static void Members(auto& r, auto&& member) {
    member("action", UnlessEmpty(r.Action));
    member("actionObject", UnlessEmpty(r.ActionObject));
    member("amount", UnlessEmpty(r.Amount));
    member("attribute1", UnlessEmpty(r.Attribute1));
    member("class", UnlessEmpty(r.Class));
    member("family", UnlessEmpty(r.Family));
    member("genus", UnlessEmpty(r.Genus));
    member("kingdom", UnlessEmpty(r.Kingdom));
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    member("overrideSnid", UnlessEmpty(r.OverrideSnid));
    member("phylum", UnlessEmpty(r.Phylum));
    member("targetClientId", r.TargetClientId);
    member("targetGameId", r.TargetGameId);
    member("targetPlayerIds", r.TargetPlayerIds);
    member("targetSnid", r.TargetSnid);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
