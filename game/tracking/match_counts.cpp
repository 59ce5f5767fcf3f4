/*
 * Adds up counts in the player's preferences and hands them out again. The counting ends in the
 * `Add` that takes a key, which does nothing outside a real match, so its callers needn't ask.
 * `Get` and `Clear` have no such check, so an end can still be told later.
 */
#include "game/tracking/match_counts.h"

#include "game/duel/game_manager.h"
#include "game/shell/models/player_preferences.h"

namespace Glintara::Tracking::MatchCounts {

using Data::PlayerPreferences;

namespace {

void Add(std::string_view key, int count = 1) {
  if (!IsRealMatch()) return;
  auto& preferences = PlayerPreferences::Current();
  preferences.SetInt(key, preferences.GetInt(key) + count);
}

void Add(const Count& count, bool is_mine, int by = 1) {
  Add(is_mine ? count.mine : count.theirs, by);
}

// Two keys for one use, because the turn's count is cleared long before the match's.
void Add(const UseCount& count, bool is_mine) {
  Add(count.in_turn, is_mine);
  Add(count.in_match, is_mine);
}

}  // namespace

bool IsRealMatch() {
  const auto& match = Data::GameManager::Current();
  return !match.InTutorial() && !match.IsSessionSinglePlay();
}

void CountMyMove(bool was_consumed, bool brought_extra_move, int score) {
  if (was_consumed) {
    Add(SpentMoves);
    Add(Moves, true);
  }
  if (brought_extra_move) Add(ExtraMoves);
  Add(GainedScore, true, score);
}

void CountTheirMove(bool is_valid, int score) {
  if (is_valid) Add(Moves, false);
  Add(GainedScore, false, score);
}

void CountAttackBooster(bool is_mine, bool was_blocked) {
  // The shield belongs to the player under attack, so my blocked attack counts as their shield,
  // and still as my attack.
  if (was_blocked) Add(Shields, !is_mine);
  Add(AttackBoosters, is_mine);
}

void CountMyScoreBooster() {
  Add(ScoreBoosters, true);
}

void CountTheirScoreBooster(int score) {
  Add(ScoreBoosters, false);
  Add(GainedScore, false, score);
}

int Get(std::string_view key) {
  return PlayerPreferences::Current().GetInt(key);
}

void Clear(const Count& count) {
  auto& preferences = PlayerPreferences::Current();
  preferences.DeleteKey(count.mine);
  preferences.DeleteKey(count.theirs);
}

}  // namespace Glintara::Tracking::MatchCounts
