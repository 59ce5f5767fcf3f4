/*
 * Ranks the places of a league and puts a player into one, with made-up rivals giving way while
 * there are some.
 */
#include "backend/world/league.h"

namespace Glintara::Servers {

std::vector<LeaguePlace> RankedPlaces(Database& database, int period, int league) {
  return database.Read<LeaguePlace>(
      "league_place WHERE period = ? AND league = ? ORDER BY batteries DESC, user_id DESC", period,
      league);
}

void TakePlace(Database& database, const LeaguePlace& place) {
  database.Run("DELETE FROM league_place WHERE period = ? AND league = ? AND user_id = ?",
               place.Period, place.League, place.UserId);
  // Runs after the player's own old row is gone: with 20 places including that one, 19 are left
  // and no rival goes.
  database.Run(
      "DELETE FROM league_place WHERE period = ?1 AND league = ?2 AND user_id < 0 AND user_id = "
      "(SELECT min(user_id) FROM league_place WHERE period = ?1 AND league = ?2) AND "
      "(SELECT count(*) FROM league_place WHERE period = ?1 AND league = ?2) >= ?3",
      place.Period, place.League, LeaguePlaces);
  database.Write("league_place", place);
}

}  // namespace Glintara::Servers
