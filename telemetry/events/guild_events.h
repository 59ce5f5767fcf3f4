#pragma once

#include <array>
#include <string_view>

#include "engine/runtime/plain_text.h"
#include "telemetry/events/q_track_event.h"

/// What telemetry is told about guilds of players.
namespace Qorvel::Qdk::Services::Track {

enum class QTrackGuildSource { GuildsService, Nakama };
constexpr auto EnumTexts(QTrackGuildSource) {
  return std::array{"guilds_service", "nakama"};
}
enum class QTrackGuildEnvironment { Dev, Stage, Prod2 };
constexpr auto EnumTexts(QTrackGuildEnvironment) {
  return std::array{"dev", "stage", "prod2"};
}
enum class GuildInviteStatus { Open, Closed, Secret };
constexpr auto EnumTexts(GuildInviteStatus) {
  return std::array{"open", "closed", "secret"};
}

/// What a player is in a guild: a text like "LEADER:3".
struct QTrackGuildsRoleRank {
  enum class GuildRole { Leader, Member, User, System };
  GuildRole Role{};
  int Rank = 0;

  operator std::string() const {
    const bool is_known = Role >= GuildRole::Leader && Role <= GuildRole::System;
    const std::string role = Core::ToText(is_known ? Role : GuildRole::System);
    return Core::Format("{0}:{1}", Engine::InUpperCase(role), Rank);
  }
};

/// The event's name says what has happened: "count.guilds_join".
struct GuildActionEvent : QTrackEvent {
  std::optional<QTrackGuildEnvironment> Environment{};
  std::optional<QTrackGuildSource> GuildSource{};
  /// Of the player who did it: see `QTrackGuildsRoleRank`.
  EventText RoleRank{};

  static void Members(auto& r, auto&& member) {
    member("attribute", r.Environment);
    member("counter", r.GuildSource);
    member("phylum", r.RoleRank);
    constexpr std::string_view Prefix = "count.guilds_";
    member("kingdom", std::string_view(r.EventName).substr(Prefix.size()));
  }
};

/// An action within one guild.
struct GuildEvent : GuildActionEvent {
  EventNumber GuildId{};

  static void Members(auto& r, auto&& member) {
    GuildActionEvent::Members(r, member);
    member("value", r.GuildId);
  }
};

/// A ban from all guilds.
struct GuildSystemBanEvent : GuildActionEvent {
  EventNumber TargetPlayer{};

  static void Members(auto& r, auto&& member) {
    GuildActionEvent::Members(r, member);
    member("family", r.TargetPlayer, AsText);
  }
};

/// An action towards another player.
struct GuildTargetEvent : GuildEvent {
  EventNumber TargetPlayer{};

  static void Members(auto& r, auto&& member) {
    GuildEvent::Members(r, member);
    member("family", r.TargetPlayer, AsText);
  }
};

/// Changes how many players are in the guild.
struct GuildSizeEvent : GuildEvent {
  EventNumber MemberCount{};

  static void Members(auto& r, auto&& member) {
    GuildEvent::Members(r, member);
    member("genus", r.MemberCount, AsText);
  }
};
struct GuildMemberEvent : GuildTargetEvent {
  EventNumber MemberCount{};

  static void Members(auto& r, auto&& member) {
    GuildTargetEvent::Members(r, member);
    member("genus", r.MemberCount, AsText);
  }
};

/// Takes a role from another player.
struct GuildRoleEvent : GuildTargetEvent {
  EventText RoleRemoved{};

  static void Members(auto& r, auto&& member) {
    GuildTargetEvent::Members(r, member);
    member("genus", r.RoleRemoved);
  }
};

struct GuildInviteStatusEvent : GuildEvent {
  std::optional<Track::GuildInviteStatus> GuildInviteStatus{};

  static void Members(auto& r, auto&& member) {
    GuildEvent::Members(r, member);
    member("genus", r.GuildInviteStatus);
  }
};

struct GuildPlayerCurrencyEvent : GuildEvent {
  enum class ERollUpStatus { NonrollUp, RollUp };
  friend constexpr auto EnumTexts(ERollUpStatus) { return std::array{"nonroll_up", "roll_up"}; }
  std::optional<ERollUpStatus> RollUpStatus{};

  static void Members(auto& r, auto&& member) {
    GuildEvent::Members(r, member);
    member("class", r.RollUpStatus);
  }
};

struct QTrackGuildsAcceptInvite : GuildSizeEvent {
  static constexpr auto EventName = "count.guilds_accept_invite";
};
struct QTrackGuildsAcceptRequest : GuildMemberEvent {
  static constexpr auto EventName = "count.guilds_accept_request";
};
struct QTrackGuildsAddMember : GuildMemberEvent {
  static constexpr auto EventName = "count.guilds_add_member";
};
struct QTrackGuildsAddRole : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_add_role";
  EventText RoleAdded{};

  static void Members(auto& r, auto&& member) {
    GuildTargetEvent::Members(r, member);
    member("genus", r.RoleAdded);
  }
};
struct QTrackGuildsCancelInvitePlayer : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_cancel_invite_player";
};
struct QTrackGuildsCancelRequestToJoin : GuildEvent {
  static constexpr auto EventName = "count.guilds_cancel_request_to_join";
};
struct QTrackGuildsComplianceCancelRequestToJoin : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_compliance_cancel_request_to_join";
};
struct QTrackGuildsComplianceDeleteGuild : GuildInviteStatusEvent {
  static constexpr auto EventName = "count.guilds_compliance_delete_guild";
};
struct QTrackGuildsComplianceRemoveMember : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_compliance_remove_member";
};
struct QTrackGuildsCreateGuild : GuildInviteStatusEvent {
  static constexpr auto EventName = "count.guilds_create_guild";
};
struct QTrackGuildsDeclineInvite : GuildEvent {
  static constexpr auto EventName = "count.guilds_decline_invite";
};
struct QTrackGuildsDeclineRequest : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_decline_request";
};
struct QTrackGuildsDeleteGuild : GuildEvent {
  static constexpr auto EventName = "count.guilds_delete_guild";
};
struct QTrackGuildsGuildPlayerBan : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_guild_player_ban";
};
struct QTrackGuildsGuildPlayerUnban : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_guild_player_unban";
};
struct QTrackGuildsInvitePlayer : GuildTargetEvent {
  static constexpr auto EventName = "count.guilds_invite_player";
};
struct QTrackGuildsJoin : GuildSizeEvent {
  static constexpr auto EventName = "count.guilds_join";
};
struct QTrackGuildsKickOut : GuildMemberEvent {
  static constexpr auto EventName = "count.guilds_kick_out";
};
struct QTrackGuildsLeaveGuild : GuildSizeEvent {
  static constexpr auto EventName = "count.guilds_leave_guild";
};
struct QTrackGuildsPlayerPruneDemote : GuildRoleEvent {
  static constexpr auto EventName = "count.guilds_player_prune_demote";
};
struct QTrackGuildsPlayerPruneRemove : GuildMemberEvent {
  static constexpr auto EventName = "count.guilds_player_prune_remove";
};
struct QTrackGuildsRemoveRole : GuildRoleEvent {
  static constexpr auto EventName = "count.guilds_remove_role";
};
struct QTrackGuildsRequestToJoin : GuildEvent {
  static constexpr auto EventName = "count.guilds_request_to_join";
};
struct QTrackGuildsSystemBan : GuildSystemBanEvent {
  static constexpr auto EventName = "count.guilds_system_ban";
};
struct QTrackGuildsSystemUnban : GuildSystemBanEvent {
  static constexpr auto EventName = "count.guilds_system_unban";
};
struct QTrackGuildsUpdateGuildAttrib : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_guild_attribute";
  EventText AttributeName{};
  EventText AttributeValue{};

  static void Members(auto& r, auto&& member) {
    GuildEvent::Members(r, member);
    member("genus", r.AttributeName);
    member("family", r.AttributeValue);
  }
};
struct QTrackGuildsUpdateGuildCurrency : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_guild_currency";
  enum class ERollUpStatus { NonrollUp, Rollup };
  friend constexpr auto EnumTexts(ERollUpStatus) { return std::array{"nonroll_up", "rollup"}; }
  std::optional<ERollUpStatus> RollUpStatus{};

  static void Members(auto& r, auto&& member) {
    GuildEvent::Members(r, member);
    member("class", r.RollUpStatus);
  }
};
struct QTrackGuildsUpdateGuildMeta : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_guild_meta";
};
struct QTrackGuildsUpdatePlayerAttrib : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_player_attribute";
};
struct QTrackGuildsUpdatePlayerCurrency : GuildPlayerCurrencyEvent {
  static constexpr auto EventName = "count.guilds_update_player_currency";
};
struct QTrackGuildsUpdatePlayerguildAttrib : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_playerguild_attribute";
};
struct QTrackGuildsUpdatePlayerguildCurrency : GuildPlayerCurrencyEvent {
  static constexpr auto EventName = "count.guilds_update_playerguild_currency";
};
struct QTrackGuildsUpdatePlayerguildMeta : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_playerguild_meta";
};
struct QTrackGuildsUpdatePlayerMeta : GuildEvent {
  static constexpr auto EventName = "count.guilds_update_player_meta";
};

}  // namespace Qorvel::Qdk::Services::Track
