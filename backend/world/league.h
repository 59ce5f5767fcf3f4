#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "backend/world/database.h"

namespace Glintara::Servers {

/// Leagues are 1 Junior, 2 Senior and 3 Genius; 0 is none. The last period is the one that runs, or
/// comes next.
struct LeaguePeriod {
  int Id = 0;
  std::int64_t OpensAt = 0;
  std::int64_t EndsAt = 0;

  static void Members(auto& r, auto&& member) {
    member("id", r.Id);
    member("opens_at", r.OpensAt);
    member("ends_at", r.EndsAt);
  }
};

/// How somebody does in a period; made-up rivals have negative ids.
struct LeaguePlace {
  int Period = 0;
  int League = 0;
  int UserId = 0;
  std::string Name;
  int Batteries = 0;
  /// The player has got the chest.
  bool IsClaimed = false;

  static void Members(auto& r, auto&& member) {
    member("period", r.Period);
    member("league", r.League);
    member("user_id", r.UserId);
    member("name", r.Name);
    member("batteries", r.Batteries);
    member("is_claimed", r.IsClaimed);
  }
};

/// All places of a league, the best first.
std::vector<LeaguePlace> RankedPlaces(Database& database, int period, int league);
/// Adds a player to a league. One of the made-up rivals makes room.
void TakePlace(Database& database, const LeaguePlace& place);

inline constexpr int LastLeague = 3;
inline constexpr int LeaguePlaces = 20;

/// How many of the best players of a league go up at the end of a period, and how many of the last
/// go down.
constexpr int RisingPlaces(int league) {
  return league < LastLeague ? 3 : 0;
}
constexpr int FallingPlaces(int league) {
  return league > 1 ? 5 : 0;
}

}  // namespace Glintara::Servers
