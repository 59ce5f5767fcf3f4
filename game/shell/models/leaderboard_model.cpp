/*
 * Builds a league table once, marking the player's own row and giving each row its zone. The rows
 * have to be in place before the loop, because `StatusOf` counts them.
 */
#include "game/shell/models/leaderboard_model.h"

#include <algorithm>
#include <utility>

namespace Glintara::Data {

LeaderboardModel::LeaderboardModel(std::vector<LeaderboardData> rows, ELeague league, int promotion,
                                   int demotion, std::int64_t local_user_id)
    : _rows(std::move(rows)),
      _league(league),
      _promotion_zone(promotion),
      _demotion_zone(demotion) {
  for (LeaderboardData& row : _rows) {
    row.IsLocalUser = row.UserId == local_user_id;
    row.RankingStatus = StatusOf(row);
  }
}

// Promotion wins where zones overlap. With 20 rows and 5 to go down, 15 is the last rank to stay,
// so 16 to 20 are demoted.
ERankingStatus LeaderboardModel::StatusOf(const LeaderboardData& row) const {
  if (_promotion_zone > 0 && row.Ranking <= _promotion_zone) return ERankingStatus::Promoting;
  const auto last_to_stay = std::ssize(_rows) - _demotion_zone;
  if (_demotion_zone > 0 && row.Ranking > last_to_stay) return ERankingStatus::Demoting;
  return ERankingStatus::Idle;
}

const LeaderboardData* LeaderboardModel::LocalUserData() const {
  const auto found = std::ranges::find_if(_rows, &LeaderboardData::IsLocalUser);
  return found == _rows.end() ? nullptr : &*found;
}

}  // namespace Glintara::Data
