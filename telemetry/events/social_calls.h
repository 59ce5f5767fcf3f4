#pragma once

#include <array>
#include <vector>

#include "telemetry/events/track_call.h"

/// Calls about friends, and about messages between players.
namespace Qorvel::Qdk::Services::Track {

/// Players, by their accounts or by their ids in the game. With both, they belong together in
/// pairs.
struct CallPlayers {
  std::optional<std::vector<Common::Qid>> Accounts{};
  std::optional<std::vector<Common::Pid>> Players{};

  bool IsEmpty() const {
    return (!Accounts || Accounts->empty()) && (!Players || Players->empty());
  }
  bool AreInPairs() const {
    return !Accounts || Accounts->empty() || !Players || Players->empty() ||
           Accounts->size() == Players->size();
  }
};

struct NumFriendsCall {
  static constexpr auto TrackType = "numFriends";
  enum class NumFriendsMetric {
    NumNeighbor,
    NumSnFriends,
    NumFriendsWithApp,
    NumNonFriendNeighbors
  };
  friend constexpr auto EnumTexts(NumFriendsMetric) {
    return std::array{"num_neighbor", "num_sn_friends", "num_friends_with_app",
                      "num_non_friend_neighbors"};
  }
  NumFriendsMetric Metric{};
  int NumFriends = 0;
  CallText ExperimentName{};
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("metric", r.Metric);
    member("numFriends", r.NumFriends);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("experimentName", UnlessEmpty(r.ExperimentName));
  }
};

struct AppFriendCall {
  static constexpr auto TrackType = "appFriend";
  enum class AppFriendAction { Add, Remove };
  friend constexpr auto EnumTexts(AppFriendAction) { return std::array{"add", "remove"}; }
  AppFriendAction Action{};
  Taxonomy Classes{};
  CallPlayers Friends{};
  std::optional<int> FriendGameId{};
  CallTime Time{};

  bool IsComplete() const { return !Friends.IsEmpty() && Friends.AreInPairs(); }
  static void Members(auto& r, auto&& member) {
    member("action", r.Action);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("friendGameId", r.FriendGameId);
    member("friendPlayerIds", r.Friends.Players, AsText);
    member("friendQidList", r.Friends.Accounts, AsText);
    Track::Members(r.Classes, member);
  }
};

struct SocialCall {
  static constexpr auto TrackType = "social";
  std::string Action;
  CallPlayers Targets{};
  Taxonomy Classes{};
  CallText ActionObject{};
  std::optional<int> Amount{};
  CallText Attribute1{};
  std::optional<bool> SampleByUser{};
  std::optional<double> SampleRate{};
  std::optional<Core::Util::ClientId> TargetClientId{};
  std::optional<int> TargetGameId{};
  std::optional<Core::Util::Snid> TargetSnid{};
  CallTime Time{};

  bool IsComplete() const { return !Action.empty() && !Targets.IsEmpty() && Targets.AreInPairs(); }
  static void Members(auto& r, auto&& member) {
    member("action", r.Action);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("amount", r.Amount);
    member("actionObject", UnlessEmpty(r.ActionObject));
    member("attribute1", UnlessEmpty(r.Attribute1));
    member("sampleByUser", r.SampleByUser);
    member("sampleRate", r.SampleRate);
    member("targetClientId", r.TargetClientId, AsNumber);
    member("targetGameId", r.TargetGameId);
    member("targetSnid", r.TargetSnid, AsNumber);
    member("targetPlayerIds", r.Targets.Players, AsText);
    member("targetQidList", r.Targets.Accounts, AsText);
    Track::Members(r.Classes, member);
  }
};

/// What a call says instead of its send key.
struct SendKeyOverrides {
  std::array<CallText, 5> Keys{};
  Taxonomy Classes{};
  std::optional<int> ExternalSendId{};

  static void KeyMembers(auto& r, auto&& member) {
    constexpr std::array Names{"overrideKey1", "overrideKey2", "overrideKey3", "overrideKey4",
                               "overrideKey5"};
    for (std::size_t i = 0; i < Names.size(); ++i) member(Names[i], UnlessEmpty(r.Keys[i]));
  }
  static void ClassMembers(auto& r, auto&& member) {
    member("overrideKingdom", UnlessEmpty(r.Classes.Kingdom));
    member("overridePhylum", UnlessEmpty(r.Classes.Phylum));
    member("overrideClass", UnlessEmpty(r.Classes.Class));
    member("overrideFamily", UnlessEmpty(r.Classes.Family));
    member("overrideGenus", UnlessEmpty(r.Classes.Genus));
  }
};

/// The player has sent a message.
struct MessageCall {
  static constexpr auto TrackType = "message";
  CallPlayers To{};
  CallText Channel{};
  CallText SendKey{};
  SendKeyOverrides Overrides{};
  std::optional<Core::Util::ClientId> ToClientId{};
  std::optional<int> ToGameId{};
  std::optional<Core::Util::Snid> ToSnid{};
  CallText Status{};
  /// The signed-in player when this is missing.
  std::optional<Common::Pid> FromPlayerId{};
  CallTime Time{};

  bool IsComplete() const { return To.AreInPairs(); }
  static void Members(auto& r, auto&& member) {
    member("channel", Core::JsonUtil::JsonValue(r.Channel));
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("sendKey", UnlessEmpty(r.SendKey));
    SendKeyOverrides::KeyMembers(r.Overrides, member);
    member("overrideExternalSendId", r.Overrides.ExternalSendId);
    member("overrideToClientId", r.ToClientId, AsNumber);
    member("overrideToGameId", r.ToGameId);
    member("overrideToSnid", r.ToSnid, AsNumber);
    member("status", UnlessEmpty(r.Status));
    member("fromPlayerId", r.FromPlayerId, AsText);
    member("targetPlayerIds", r.To.Players, AsText);
    member("toQidList", r.To.Accounts, AsText);
    SendKeyOverrides::ClassMembers(r.Overrides, member);
  }
};

struct MessageSendKeyCall {
  static constexpr auto TrackType = "messageSendKey";
  std::string SendKey;
  CallText Status{};
  CallPlayers To{};
  CallTime Time{};

  bool IsComplete() const { return !SendKey.empty() && To.AreInPairs(); }
  static void Members(auto& r, auto&& member) {
    member("sendKey", r.SendKey);
    member("status", Core::JsonUtil::JsonValue(r.Status));
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("toQidList", r.To.Accounts, AsText);
    member("targetPlayerIds", r.To.Players, AsText);
  }
};

/// The player has followed a message.
struct MessageClickCall {
  static constexpr auto TrackType = "messageClick";
  CallText SendKey{};
  CallText Channel{};
  SendKeyOverrides Overrides{};
  CallText ClickType1{};
  CallText ClickType2{};
  CallText ClickType3{};
  std::optional<Core::Util::Snid> FromSnid{};
  std::optional<Common::Qid> FromQid{};
  std::optional<Core::Util::Snid> SendPrimarySnid{};
  std::optional<Common::Qid> SendPrimaryQid{};
  CallTime Time{};
  /// The signed-in player when this is missing.
  std::optional<Common::Pid> TargetPlayerId{};
  std::optional<Common::Pid> SendPlayerId{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("sendKey", UnlessEmpty(r.SendKey));
    member("overrideChannel", UnlessEmpty(r.Channel));
    SendKeyOverrides::KeyMembers(r.Overrides, member);
    member("clickType1", UnlessEmpty(r.ClickType1));
    member("clickType2", UnlessEmpty(r.ClickType2));
    member("clickType3", UnlessEmpty(r.ClickType3));
    member("overrideExternalSendId", r.Overrides.ExternalSendId);
    member("overrideFromSnid", r.FromSnid, AsNumber);
    member("overrideFromQid", r.FromQid, AsNumber);
    member("sendPrimarySn", r.SendPrimarySnid, AsNumber);
    member("sendPrimaryQid", r.SendPrimaryQid, AsNumber);
    member("targetPlayerId", r.TargetPlayerId, AsText);
    member("sendPlayerId", r.SendPlayerId, AsText);
    SendKeyOverrides::ClassMembers(r.Overrides, member);
  }
};

struct MessageClickSendKeyCall {
  static constexpr auto TrackType = "messageClickSendKey";
  std::string SendKey;
  CallText ClickType1{};
  CallText ClickType2{};
  CallText ClickType3{};
  std::optional<Core::Util::Snid> SendPrimarySnid{};
  std::optional<Common::Qid> SendPrimaryQid{};
  CallTime Time{};

  bool IsComplete() const { return !SendKey.empty(); }
  static void Members(auto& r, auto&& member) {
    member("sendKey", r.SendKey);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("clickType1", UnlessEmpty(r.ClickType1));
    member("clickType2", UnlessEmpty(r.ClickType2));
    member("clickType3", UnlessEmpty(r.ClickType3));
    member("sendPrimarySn", r.SendPrimarySnid, AsNumber);
    member("sendPrimaryQid", r.SendPrimaryQid, AsNumber);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
