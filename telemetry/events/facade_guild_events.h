#pragma once

#include "telemetry/events/facade_events.h"

/// What games tell about guilds of players through the `QTrackPackage`.
namespace Qorvel::Metrics::QTrack {

/// Each event has an `Action`; some let the game choose it.
struct QTrackGuildEvent : Qdk::Services::Track::QTrackEvent {
  static constexpr auto RoleLeader = "LEADER";
  static constexpr auto RoleMember = "MEMBER";
  static constexpr auto RoleSystem = "SYSTEM";
  static constexpr auto EnvironmentDev = "dev";
  static constexpr auto EnvironmentStaging = "staging";
  static constexpr auto EnvironmentProduction = "production";
  std::int64_t Id = 0;
  std::string Role;
  std::int64_t Rank = 0;
  EventText Environment{};

  static void Members(auto& r, auto&& member) {
    member("counter", "game_client");
    member("value", r.Id);
    member("kingdom", r.Action);
    member("phylum", Core::Format("{0}:{1}", r.Role, r.Rank));
    member("attribute", r.Environment);
  }
};

/// An action towards another player.
struct QTrackGuildTargetEvent : QTrackGuildEvent {
  Pid TargetPlayer{};

  static void Members(auto& r, auto&& member) {
    QTrackGuildEvent::Members(r, member);
    member("family", r.TargetPlayer, AsText);
  }
};

struct QTrackGuildCurrencyEvent : QTrackGuildEvent {
  static constexpr auto RollUpStatusRollUp = "roll-up";
  static constexpr auto RollUpStatusNonRollUp = "nonRoll-up";
  EventText RollUpStatus{};

  static void Members(auto& r, auto&& member) {
    QTrackGuildEvent::Members(r, member);
    member("class", r.RollUpStatus);
  }
};

struct QTrackGuildCreateEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_guild_create";
  static constexpr auto Action = "create_guild";
  static constexpr auto InviteStatusOpen = "open";
  static constexpr auto InviteStatusClose = "close";
  static constexpr auto InviteStatusSecret = "secret";
  EventText InviteStatus{};

  static void Members(auto& r, auto&& member) {
    QTrackGuildEvent::Members(r, member);
    member("genus", r.InviteStatus);
  }
};
struct QTrackGuildDeleteEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_guild_delete";
  static constexpr auto Action = "delete_guild";
};
struct QTrackGuildInvitePlayerEvent : QTrackGuildTargetEvent {
  static constexpr auto EventName = "count.guilds_guild_invite_player";
  static constexpr auto ActionInvite = "invite_player";
  static constexpr auto ActionCancelInvite = "cancel_invite_player";
  EventText Action{};
};
struct QTrackGuildRequestAcceptEvent : QTrackGuildTargetEvent {
  static constexpr auto EventName = "count.guilds_guild_request_accept";
  static constexpr auto Action = "accept_request";
  std::int64_t MemberCount = 0;

  static void Members(auto& r, auto&& member) {
    QTrackGuildTargetEvent::Members(r, member);
    member("genus", r.MemberCount);
  }
};
struct QTrackGuildRequestDeclineEvent : QTrackGuildTargetEvent {
  static constexpr auto EventName = "count.guilds_guild_request_decline";
  static constexpr auto Action = "decline_request";
};
struct QTrackGuildUpdateEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_guild_update";
  static constexpr auto ActionUpdateAttribute = "update_guild_attribute";
  static constexpr auto ActionUpdateMeta = "update_guild_meta";
  EventText Action{};
};
struct QTrackGuildUpdateCurrencyEvent : QTrackGuildCurrencyEvent {
  static constexpr auto EventName = "count.guilds_guild_update_currency";
  static constexpr auto Action = "update_guild_currency";
};
struct QTrackGuildMemberAddKickEvent : QTrackGuildTargetEvent {
  static constexpr auto EventName = "count.guilds_member_add_kick";
  static constexpr auto ActionAddMember = "add_member";
  static constexpr auto ActionKickOut = "kick_out";
  EventText Action{};
  std::int64_t MemberCount = 0;

  static void Members(auto& r, auto&& member) {
    QTrackGuildTargetEvent::Members(r, member);
    member("genus", r.MemberCount);
  }
};
struct QTrackGuildMemberBanEvent : QTrackGuildTargetEvent {
  static constexpr auto EventName = "count.guilds_member_ban";
  static constexpr auto ActionBanPlayer = "ban_player";
  static constexpr auto ActionUnbanPlayer = "unban_player";
  EventText Action{};
};
struct QTrackGuildMemberLeaveEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_member_leave";
  static constexpr auto Action = "leave_guild";
  std::int64_t MemberCount = 0;

  static void Members(auto& r, auto&& member) {
    QTrackGuildEvent::Members(r, member);
    member("genus", r.MemberCount);
  }
};
struct QTrackGuildMemberRoleEvent : QTrackGuildTargetEvent {
  static constexpr auto EventName = "count.guilds_member_role";
  static constexpr auto ActionAddRole = "add_role";
  static constexpr auto ActionRemoveRole = "remove_role";
  EventText Action{};
  std::string TargetPlayerRole;
  EventNumber TargetPlayerRank{};

  static void Members(auto& r, auto&& member) {
    QTrackGuildTargetEvent::Members(r, member);
    member("genus", Core::Format("{0}:{1}", r.TargetPlayerRole, r.TargetPlayerRank));
  }
};
struct QTrackGuildPlayerInviteAcceptEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_player_invite_accept";
  static constexpr auto Action = "accept_invite";
};
struct QTrackGuildPlayerInviteDeclineEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_player_invite_decline";
  static constexpr auto Action = "decline_invite";
};
struct QTrackGuildPlayerInviteJoinEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_player_invite_join";
  static constexpr auto Action = "join";
};
struct QTrackGuildPlayerInviteRequestEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_player_invite_request";
  static constexpr auto ActionJoinRequest = "request_to_join";
  static constexpr auto ActionCancelJoinRequest = "cancel_request_to_join";
  EventText Action{};
};
struct QTrackGuildPlayerSystemBanEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_player_system_ban";
  static constexpr auto ActionSystemBan = "System_Ban";
  static constexpr auto ActionSystemUnban = "System_Unban";
  EventText Action{};

  static void Members(auto& r, auto&& member) {
    QTrackGuildEvent::Members(r, member);
    member("phylum", Core::Format("SYSTEM:{0}", r.Rank));
  }
};
struct QTrackGuildPlayerUpdateEvent : QTrackGuildEvent {
  static constexpr auto EventName = "count.guilds_player_update";
  static constexpr auto ActionUpdatePlayerMeta = "update_player_meta";
  static constexpr auto ActionUpdatePlayerAttributes = "update_player_attributes";
  static constexpr auto ActionUpdatePlayerGuildAttribute = "update_playerGuild_attribute";
  static constexpr auto ActionUpdatePlayerGuildMeta = "update_playerGuild_meta";
  EventText Action{};
};
struct QTrackGuildPlayerUpdateCurrencyEvent : QTrackGuildCurrencyEvent {
  static constexpr auto EventName = "count.guilds_player_update_currency";
  static constexpr auto ActionUpdatePlayerCurrency = "update_player_currency";
  static constexpr auto ActionUpdatePlayerGuildCurrency = "update_playerGuild_currency";
  EventText Action{};
};

}  // namespace Qorvel::Metrics::QTrack
