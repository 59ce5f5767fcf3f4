#pragma once

#include <cstdint>
#include <vector>

#include "game/protocol/web/league_records.h"

namespace Glintara::Data {

/// The table of a league, with the zones of those who go up and down at its end.
class LeaderboardModel {
 public:
  LeaderboardModel() = default;
  /// `promotion` and `demotion` are how many players go up and down.
  LeaderboardModel(std::vector<LeaderboardData> rows, ELeague league, int promotion, int demotion,
                   std::int64_t local_user_id);

  const std::vector<LeaderboardData>& Rows() const { return _rows; }
  /// The player's own row; null when there is none.
  const LeaderboardData* LocalUserData() const;
  ELeague League() const { return _league; }
  int PromotionZone() const { return _promotion_zone; }
  int DemotionZone() const { return _demotion_zone; }

 private:
  ERankingStatus StatusOf(const LeaderboardData& row) const;

  std::vector<LeaderboardData> _rows;
  ELeague _league = ELeague::None;
  int _promotion_zone = 0;
  int _demotion_zone = 0;
};

}  // namespace Glintara::Data
