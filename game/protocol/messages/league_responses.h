/*
 * Describes the league messages as plain records with a command number each, from 7000 to 7006.
 * Where a message has fields, `Members` hands each one to a visitor together with its key, so code
 * that handles messages needs no knowledge of the single types. The record comes in as `auto&`, so
 * the same list serves for constant and for changeable records.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/protocol/messages/message_base.h"

/// What the game server says about the player's league.
namespace Glintara::Network::Socket::Response {

// Adds no fields to the base: the command is the whole news.
struct LeagueEndResponse : GameResponseBase {
  static constexpr int Command = 7000;
};

struct JoinLeagueResponse : GameResponseBase {
  static constexpr int Command = 7001;
};

/// After a lost match, offers to keep the multiplier that it would cost.
struct SaveMultiplierResponse : GameResponseBase {
  static constexpr int Command = 7002;
  int OldMultiplierIndex = 0;
  std::int64_t Cost = 0;

  // The visitor gets these strings as keys, so renaming a C++ field alone doesn't change them. A
  // new field needs a line here, or no visitor sees it.
  static void Members(auto& r, auto&& member) {
    member("OldMultiplierIndex", r.OldMultiplierIndex);
    member("Cost", r.Cost);
  }
  std::string ToString() const;
};

struct LeagueInfoResponse : GameResponseBase {
  static constexpr int Command = 7003;
  std::optional<std::string> LeagueName;  // none: as before
  std::int64_t RemainingTimeInSeconds = 0;
  // Being optional, a missing list can be told from an empty one.
  std::optional<std::vector<int>> Multipliers;
  // Arrives apart from `Multipliers`, and the record doesn't check that it lies within that list.
  int MultiplierIndex = 0;
  int LeagueId = 0;
  int GroupId = 0;
  std::int64_t LeagueDuration = 0;  // seconds
  int LeaderboardCapacity = 0;

  static void Members(auto& r, auto&& member) {
    member("LeagueName", r.LeagueName);
    member("RemainingTimeInSeconds", r.RemainingTimeInSeconds);
    member("Multipliers", r.Multipliers);
    member("MultiplierIndex", r.MultiplierIndex);
    member("LeagueId", r.LeagueId);
    member("GroupId", r.GroupId);
    member("LeagueDuration", r.LeagueDuration);
    member("LeaderboardCapacity", r.LeaderboardCapacity);
  }
  std::string ToString() const;
};

// Unlike a win, a loss brings no fields of its own.
struct LeagueLoseResponse : GameResponseBase {
  static constexpr int Command = 7004;
  std::string ToString() const;
};

struct LeagueWinResponse : GameResponseBase {
  static constexpr int Command = 7005;
  // 0 is the default and also a possible index, so the value alone doesn't tell whether it was
  // set.
  int NewMultiplierIndex = 0;
  std::int64_t BatteryChange = 0;

  static void Members(auto& r, auto&& member) {
    member("NewMultiplierIndex", r.NewMultiplierIndex);
    member("BatteryChange", r.BatteryChange);
  }
  std::string ToString() const;
};

struct LeagueClosedResponse : GameResponseBase {
  static constexpr int Command = 7006;
  std::int64_t RemainingTime = 0;  // seconds until leagues open again

  static void Members(auto& r, auto&& member) { member("RemainingTime", r.RemainingTime); }
  std::string ToString() const;
};

}  // namespace Glintara::Network::Socket::Response
