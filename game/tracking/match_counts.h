#pragma once

#include <string_view>

/// Counts moves, boosters and scores of a match, for the events at the end of each turn and of the
/// match. The counts are kept when the program ends, because a match can go on after a restart.
/// Nothing is counted in practice.
namespace Glintara::Tracking::MatchCounts {

/// The preferences that hold a count of each player.
struct Count {
  std::string_view mine;
  std::string_view theirs;
};

/// The same thing counted for the turn and for the match.
struct UseCount {
  Count in_turn;
  Count in_match;
};

inline constexpr Count GainedScore{"MyGainedScorePrefsKey", "TheirGainedScorePrefsKey"};
inline constexpr Count Moves{"GameEndMyTotalMoveCountPrefsKey",
                             "GameEndTheirTotalMoveCountPrefsKey"};
inline constexpr UseCount Shields{
    {"MyTotalDefenceBoosterUsagePrefsKey", "TheirTotalDefenceBoosterUsagePrefsKey"},
    {"GameEndMyUsedDefenceBoosterCountPrefsKey", "GameEndTheirUsedDefenceBoosterCountPrefsKey"}};
inline constexpr UseCount AttackBoosters{
    {"MyTotalAttackBoosterUsagePrefsKey", "TheirTotalAttackBoosterUsagePrefsKey"},
    {"GameEndMyUsedAttackBoosterCountPrefsKey", "GameEndTheirUsedAttackBoosterCountPrefsKey"}};
inline constexpr UseCount ScoreBoosters{
    {"MyTotalScoreBoosterUsagePrefsKey", "TheirTotalScoreBoosterUsagePrefsKey"},
    {"GameEndMyUsedScoreBoosterCountPrefsKey", "GameEndTheirUsedScoreBoosterCountPrefsKey"}};
inline constexpr std::string_view SpentMoves = "TotalSpentMoveCountPrefsKey";
inline constexpr std::string_view ExtraMoves = "ExtraMoveCountPrefsKey";

/// Whether there are events about this match: not in practice, nor in the tutorial.
bool IsRealMatch();

void CountMyMove(bool was_consumed, bool brought_extra_move, int score);
void CountTheirMove(bool is_valid, int score);
void CountAttackBooster(bool is_mine, bool was_blocked);
/// The score isn't a parameter here, because `CountMyMove` adds it.
void CountMyScoreBooster();
void CountTheirScoreBooster(int score);

int Get(std::string_view key);
void Clear(const Count& count);

}  // namespace Glintara::Tracking::MatchCounts
