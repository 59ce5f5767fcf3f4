/*
 * Writes a play as one line of text for logs. The test compares this text exactly, so labels,
 * order and spacing all matter.
 */
#include "game/match3/play_data.h"

#include "core/errors/text.h"

namespace Glintara::Core::Match3 {

using Qorvel::Core::Format;

namespace {

// Puts a space after each number, the last one too; an empty list gives an empty text.
std::string JoinNumbers(const std::vector<int>& numbers) {
  std::string text;
  for (const int number : numbers) text += Format("{0} ", number);
  return text;
}

}  // namespace

std::string PlayData::ToString() const {
  const std::string fills = Format("[A:{0},S:{1},D:{2}]", BoosterFillCounts[0],
                                   BoosterFillCounts[1], BoosterFillCounts[2]);
  // The collected counts are printed as yellow, red, blue, unlike the fills.
  return Format(
      "PlayData -> TotalTime: {0}, HasTap: {1}, HasExtraMove:{2}, BoosterFillCounts:{3}, "
      "UsedBoosterType:{4} Score:{5}, IsValid:{6}, D:{7}, A:{8}, S:{9}, "
      "BoardLastState:[{10}] Moves:[{11}]",
      TotalTime, HasTap, HasExtraMove, fills, UsedBoosterType, Score, IsValid, CollectedYellowCount,
      CollectedRedCount, CollectedBlueCount, JoinNumbers(BoardLastState), JoinNumbers(Moves));
}

}  // namespace Glintara::Core::Match3
