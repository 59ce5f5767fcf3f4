/*
 * Defines the records that carry the server's messages. A message has a `Command` number, and one
 * with fields of its own also has a static `Members`, which hands each wire name and a reference
 * to its field to a callable. Records without a `Command`, such as `UserInventory`, travel inside
 * a message. A new field therefore needs both its declaration and a line in `Members`, or the
 * callable never sees it.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/protocol/messages/match_records.h"
#include "game/protocol/messages/message_base.h"

/// What the game server says about the player and itself.
namespace Glintara::Network::Socket::Response {

struct PingResponse : GameResponseBase {
  // The same number as in `PingRequest`. Numbers repeat between the two directions (1, 2, 3 and 10
  // stand in both), so a number names a type only together with its direction.
  static constexpr int Command = 1;
  int TimeStamp = 0;

  // `auto&` binds to a const record as well as to a mutable one, so the same list serves code that
  // reads the fields and code that fills them.
  static void Members(auto& r, auto&& member) { member("TimeStamp", r.TimeStamp); }
  std::string ToString() const;
};

struct BoosterInventoryItem {
  int BoosterId = 0;  // a number of `EBoosterType`
  int Amount = 0;

  static void Members(auto& r, auto&& member) {
    // The wire name is shorter than the field's. The field can be renamed freely, but the string
    // is part of the protocol.
    member("Id", r.BoosterId);
    member("Amount", r.Amount);
  }
};

struct UserInventory {
  // No list and an empty list are different values here, though `ToString` prints both alike.
  std::optional<std::vector<BoosterInventoryItem>> Boosters;

  static void Members(auto& r, auto&& member) { member("Boosters", r.Boosters); }
  std::string ToString() const;
};

/// The player is signed in.
struct AuthenticateResponse : GameResponseBase {
  static constexpr int Command = 2;
  std::optional<std::string> Name;
  std::int64_t Coins = 0;
  std::int64_t Trophy = 0;
  int StreakModeProgress = 0;  // wins in a row, up to 3
  std::int64_t RemainingSecondsForEndOfStreak = 0;
  // Empty when there is no such match, so check it before use.
  std::optional<ReconnectData> GameState;  // the match that still runs
  std::optional<UserInventory> Inventory;
  int EpisodeIndex = 0;
  std::int64_t GameCount = 0;

  static void Members(auto& r, auto&& member) {
    member("Name", r.Name);
    member("Coins", r.Coins);
    member("Trophy", r.Trophy);
    member("StreakModeProgress", r.StreakModeProgress);
    member("RemainingSecondsForEndOfStreak", r.RemainingSecondsForEndOfStreak);
    member("GameState", r.GameState);
    member("Inventory", r.Inventory);
    member("EpisodeIndex", r.EpisodeIndex);
    member("GameCount", r.GameCount);
  }
  std::string ToString() const;
};

/// What the player has now. It comes whenever some of it changes, always whole.
struct UserInfoChangeResponse : GameResponseBase {
  static constexpr int Command = 11;
  std::int64_t Coins = 0;
  // `AuthenticateResponse` calls this `Trophy`, on the wire too, so the two records can't share
  // one list of members.
  std::int64_t Trophies = 0;
  std::optional<UserInventory> Inventory;
  int StreakModeProgress = 0;
  std::int64_t RemainingSecondsForEndOfStreak = 0;
  int EpisodeIndex = 0;

  static void Members(auto& r, auto&& member) {
    member("Coins", r.Coins);
    member("Trophies", r.Trophies);
    member("Inventory", r.Inventory);
    member("StreakModeProgress", r.StreakModeProgress);
    member("RemainingSecondsForEndOfStreak", r.RemainingSecondsForEndOfStreak);
    member("EpisodeIndex", r.EpisodeIndex);
  }
  std::string ToString() const;
};

struct EpisodeIncreasedResponse : GameResponseBase {
  static constexpr int Command = 19;
  std::int64_t CoinsWon = 0;
  // `{}` gives the enum's zero value, so an unset prize has a defined value and not a random one.
  EBoosterType AttackBoosterWon{};
  EBoosterType ScoreBoosterWon{};
  int NewEpisode = 0;

  static void Members(auto& r, auto&& member) {
    member("CoinsWon", r.CoinsWon);
    member("AttackBoosterWon", r.AttackBoosterWon);
    member("ScoreBoosterWon", r.ScoreBoosterWon);
    member("NewEpisode", r.NewEpisode);
  }
  std::string ToString() const;
};

/// The server has begun to look for a rival.
struct MatchMakeResponse : GameResponseBase {
  // There are no fields to add to the base: the arrival of the command is the whole news.
  static constexpr int Command = 3;
};

struct CancelMatchMakeResponse : GameResponseBase {
  static constexpr int Command = 10;
};

/// The server is about to close the connection.
struct SocketDisconnectedResponse : GameResponseBase {
  static constexpr int Command = 8000;
  // Kept as a plain number, and `ToString` prints it as such.
  int Reason = 0;

  static void Members(auto& r, auto&& member) { member("Reason", r.Reason); }
  std::string ToString() const;
};

struct ServerMaintenanceResponse : GameResponseBase {
  static constexpr int Command = 9999;
  // Optional, so whoever shows it must cope with a notice that has no text.
  std::optional<std::string> Message;

  static void Members(auto& r, auto&& member) { member("Message", r.Message); }
};

}  // namespace Glintara::Network::Socket::Response
