#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>

#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Servers {

/// Whoever plays. Times are Unix seconds.
struct Player {
  int Id = 0;
  std::string Name;
  /// The player's id on the social network; guests have none.
  std::optional<std::string> SocialId;
  std::int64_t Coins = 0;
  int Trophies = 0;
  int Episode = 0;
  int Games = 0;
  /// Wins in a row, up to 3.
  int Streak = 0;
  /// Until then rewards are doubled, whatever the streak.
  std::int64_t StreakUntil = 0;
  /// For each, rewards are doubled for half an hour from the next login on: it was paid, and booked
  /// while the player was away.
  int WaitingStreaks = 0;
  int League = 0;
  int MultiplierIndex = 0;
  /// What the last duel has cost, or 0: the player can buy it back before the next one.
  int LostMultiplierIndex = 0;
  std::int64_t InstalledAt = 0;
  std::optional<std::int64_t> FirstLoginAt;
  int UtcOffsetMinutes = 0;
  /// The version of the terms that the player has accepted.
  int Terms = 1;
  bool IsBanned = false;
  bool IsAttachRewarded = false;
  /// How many daily bonuses the player has had, and the last one's day in the player's time zone.
  int BonusDays = 0;
  std::optional<std::int64_t> LastBonusDay;
  std::optional<std::string> PushId;

  /// The day of this time in the player's time zone, in days since 1970.
  std::int64_t DayOf(std::int64_t time) const {
    return (time + UtcOffsetMinutes * 60) / (24 * 60 * 60);
  }

  /// What lies too far in the future was noted while the clock was ahead. It begins anew.
  void ForgetFuture(std::int64_t now) {
    constexpr int MostDaysBetweenZones = 2;
    constexpr std::int64_t LongestStreak = 7 * 24 * 60 * 60;
    if (LastBonusDay > DayOf(now) + MostDaysBetweenZones) LastBonusDay.reset();
    if (StreakUntil > now + LongestStreak) StreakUntil = 0;
    InstalledAt = std::min(InstalledAt, now);
  }

  static void Members(auto& r, auto&& member) {
    member("user_uid", r.Id);
    member("name", r.Name);
    member("social_id", r.SocialId);
    member("coins", r.Coins);
    member("trophies", r.Trophies);
    member("episode", r.Episode);
    member("games", r.Games);
    member("streak", r.Streak);
    member("streak_until", r.StreakUntil);
    member("league", r.League);
    member("multiplier_index", r.MultiplierIndex);
    member("installed_at", r.InstalledAt);
    member("first_login_at", r.FirstLoginAt);
    member("utc_offset_minutes", r.UtcOffsetMinutes);
    member("terms", r.Terms);
    member("is_banned", r.IsBanned);
    member("is_attach_rewarded", r.IsAttachRewarded);
    member("bonus_days", r.BonusDays);
    member("last_bonus_day", r.LastBonusDay);
    member("push_id", r.PushId);
    member("lost_multiplier_index", r.LostMultiplierIndex);
    member("waiting_streaks", r.WaitingStreaks);
  }
};

/// How many boosters of a kind a player owns.
struct Stock {
  int UserId = 0;
  Core::Match3::EBoosterType Booster{};
  int Amount = 0;

  static void Members(auto& r, auto&& member) {
    member("user_uid", r.UserId);
    member("booster", r.Booster);
    member("amount", r.Amount);
  }
};

}  // namespace Glintara::Servers
