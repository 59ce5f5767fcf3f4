/*
 * Writes a play as a log line, and finds or removes the record of a mine in a command log. Both
 * mine methods go through `FindMineRecord`, so they agree on what counts as one.
 */
#include "game/match3/moves/play_data.h"

#include <algorithm>

#include "core/text/text.h"
#include "game/match3/moves/board_command_serializer.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Core::Match3 {

using Qorvel::Core::Format;

namespace {

std::string JoinNumbers(const std::vector<int>& numbers) {
  std::string text;
  for (const int number : numbers) text += Format("{0} ", number);
  return text;
}

/// Where the log says that the move has hit a mine; its end if it doesn't.
std::vector<int>::const_iterator FindMineRecord(const std::vector<int>& log) {
  int previous = BoardCommandSerializer::Separator;
  // A tile can have the same number as the mine command, so the number counts only at the start of
  // a record. In 5 3 12 255 12 255, the first 12 follows a 3 and is passed over; the second
  // follows a separator and is found.
  return std::adjacent_find(log.begin(), log.end(), [&](int number, int next) {
    const bool starts_record = previous == BoardCommandSerializer::Separator;
    previous = number;
    return starts_record && number == static_cast<int>(EBoardCommandType::HitMineObstacle) &&
           next == BoardCommandSerializer::Separator;
  });
}

}  // namespace

std::string PlayData::ToString() const {
  // Bound by the order of the fields, not by their names.
  const auto& [attack, score, defence] = BoosterFillCounts;
  return Format(
      "PlayData -> TotalTime: {0}, HasTap: {1}, HasExtraMove:{2}, "
      "BoosterFillCounts:[A:{3},S:{4},D:{5}], UsedBoosterType:{6} Score:{7}, IsValid:{8}, "
      "D:{5}, A:{3}, S:{4}, BoardLastState:[{9}] Moves:[{10}]",
      TotalTime, HasTap, HasExtraMove, attack, score, defence, UsedBoosterType, Score, IsValid,
      JoinNumbers(BoardLastState), JoinNumbers(Moves));
}

bool PlayData::HitsMineObstacle(const std::vector<int>& log) {
  return FindMineRecord(log) != log.end();
}

void PlayData::ClearHitsMineObstacleCommand(std::vector<int>& log) {
  const auto record = FindMineRecord(log);
  // The separator goes, too, or an empty record would stay behind.
  if (record != log.end()) log.erase(record, record + 2);
}

}  // namespace Glintara::Core::Match3
