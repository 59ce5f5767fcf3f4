/*
 * Tells the start of a match, each of the player's turns and the end, from values that are kept in
 * the preferences and so outlive a restart. `TrackGameStart` first settles the previous match,
 * then clears the turn's values and marks an end as due. `TrackRoundEnd` tells and clears what
 * belongs to the turn, `TrackGameEnd` what belongs to the match. The result, the scores and the
 * changes must therefore be set before `TrackGameEnd`, which reads and deletes them.
 */
#include "game/tracking/match_tracking.h"

#include <algorithm>

#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/tracking/match_counts.h"
#include "game/tracking/play_tracking_helper.h"
#include "game/tracking/tracker_util.h"

namespace Glintara::Tracking {

using Data::BoosterManager;
using Data::GameManager;
using Data::PlayerPreferences;
using MatchCounts::IsRealMatch;

namespace {

// Of the last match.
constexpr auto GameStartDirectoryKey = "GameStartDirectoryPrefsKey";
// The id of the last match whose start was told. `TrackGameEnd` leaves it, so that opening the
// screen of a finished match again doesn't start it anew.
constexpr auto ToldGameIdKey = "AlreadyTrackedPrefsKey";
constexpr auto TotalGivenTimeKey = "TotalGivenTimePrefsKey";

// Of the turn.
constexpr auto TurnStartKey = "TurnStartTimestampPrefsKey";
// That this key exists is how `TrackRoundEnd` knows of an attack turn, so it must be gone before
// the next turn.
constexpr auto AttackTurnStartKey = "AttackTurnStartTimestampPrefsKey";
// The seconds before the attack turn, which are set only when one starts.
constexpr auto TotalSpentTimeKey = "TotalSpentTimePrefsKey";

// Of the match whose end is due.
constexpr auto GameEndIsDueKey = "GameEndWillBeTrackedPrefsKey";
constexpr auto GameIdKey = "GameEndGameIdPrefsKey";
constexpr auto GameStartKey = "GameEndStartGameTimestampPrefsKey";
constexpr auto GameEndResultKey = "GameEndResultPrefsKey";
constexpr auto EndingRoundKey = "GameEndEndingRoundPrefsKey";
constexpr auto TrophyChangeKey = "GameEndTrophyChangePrefsKey";
constexpr auto CoinChangeKey = "GameEndCoinChangePrefsKey";
constexpr MatchCounts::Count TotalScore{"GameEndMyTotalScorePrefsKey",
                                        "GameEndTheirTotalScorePrefsKey"};

void DeleteKeys(std::initializer_list<std::string_view> keys) {
  auto& preferences = PlayerPreferences::Current();
  for (const std::string_view key : keys) preferences.DeleteKey(key);
}

std::int64_t SecondsSince(const char* key) {
  return TimestampInSeconds() - PlayerPreferences::Current().GetLong(key);
}

void ClearTurnTimes() {
  DeleteKeys({MatchCounts::SpentMoves, MatchCounts::ExtraMoves, TotalSpentTimeKey,
              AttackTurnStartKey, TurnStartKey});
}

// Besides the times, this clears what both players gained and used. `StartTurn` must not call it,
// because the other player's part of the round would be lost before it is told.
void ClearRound() {
  ClearTurnTimes();
  MatchCounts::Clear(MatchCounts::GainedScore);
  MatchCounts::Clear(MatchCounts::Shields.in_turn);
  MatchCounts::Clear(MatchCounts::AttackBoosters.in_turn);
  MatchCounts::Clear(MatchCounts::ScoreBoosters.in_turn);
}

/// Of each meter: what it holds, what it takes, and how often its booster was used in the turn.
std::string Meters(const Data::PlayerBoosters& boosters,
                   std::string_view MatchCounts::Count::* whose) {
  // `Collected` gives attack, score, defence, but the event wants defence, score, attack. Mind
  // both orders when changing either.
  const auto& [attack, score, defence] = boosters.Collected();
  const auto& sizes = boosters.Sizes();
  const auto uses = [&](const MatchCounts::UseCount& count) {
    // `whose` picks the same side's key from each count, so one function serves both players.
    return MatchCounts::Get(count.in_turn.*whose);
  };
  return JoinFields(defence, sizes.Defence, uses(MatchCounts::Shields), score, sizes.Score,
                    uses(MatchCounts::ScoreBoosters), attack, sizes.Attack,
                    uses(MatchCounts::AttackBoosters));
}

}  // namespace

namespace GameStartTrackingHelper {

void SetGameStartDirectory(const std::string& directory) {
  PlayerPreferences::Current().SetString(GameStartDirectoryKey, directory);
}

void TrackGameStart(bool is_bot_active) {
  const auto& match = GameManager::Current();
  auto& preferences = PlayerPreferences::Current();
  // Without the look at the id, opening the match screen again would clear the counts of a turn
  // that is under way.
  if (!IsRealMatch() || preferences.GetLong(ToldGameIdKey) == match.GameId()) return;
  // This has to come before the new id and start time are stored, or the old match's end would be
  // told with the new match's values.
  GameEndTrackingHelper::TrackGameEnd();  // the end of the last match, if it was never reported

  constexpr int GamesOfBeginners = 3;
  // Counts of 0, 1 and 2 give "beginner", 3 and more give "smart".
  const bool is_bot_easy = Data::UserDataModel::Current().GameCount() < GamesOfBeginners;
  const Data::GameData& data = match.Data();
  const auto& mine = data.SelectedBoosters[data.MyPosition];
  const auto& theirs = data.SelectedBoosters[data.TheirPosition()];
  Tell({.Counter = "game_start",
        .Value = data.TheirPlayerInfo().Trophy,
        .Attribute = JoinFields(PlayTrackingHelper::GetFunnels(), match.GameId()),
        .Kingdom = "classic:easy",
        .Phylum = preferences.GetString(GameStartDirectoryKey),
        .Class = JoinFields(mine.Score, mine.Attack, theirs.Score, theirs.Attack),
        .Family = JoinFields(Data::StreakModel::Current().IsStreakActive(), is_bot_active,
                             is_bot_easy ? "beginner" : "smart", match.UserStartsFirst())});

  // A match that was broken off can leave counts of its last turn, which `TrackGameEnd` doesn't
  // delete.
  ClearRound();
  preferences.SetLong(ToldGameIdKey, match.GameId());
  // From here on `TrackGameEnd` has something to tell.
  preferences.SetBool(GameEndIsDueKey, true);
  preferences.SetLong(GameStartKey, TimestampInSeconds());
  preferences.SetLong(GameIdKey, match.GameId());
  preferences.Save();  // a game that crashes now doesn't tell it again
}

}  // namespace GameStartTrackingHelper

namespace RoundEndTrackingHelper {

void SetTotalGivenTime(Engine::Seconds time) {
  PlayerPreferences::Current().SetInt(TotalGivenTimeKey, static_cast<int>(time.count()));
}

void StartTurn() {
  if (!GameManager::Current().IsMyTurn()) return;
  // Scores and boosters stay, because they include what the other player did since the last event.
  ClearTurnTimes();
  PlayerPreferences::Current().SetLong(TurnStartKey, TimestampInSeconds());
}

void StartAttackTurn() {
  if (!GameManager::Current().IsMyTurn()) return;
  auto& preferences = PlayerPreferences::Current();
  // Fixed now, so that the time of the attack turn isn't part of it.
  preferences.SetInt(TotalSpentTimeKey, static_cast<int>(SecondsSince(TurnStartKey)));
  preferences.SetLong(AttackTurnStartKey, TimestampInSeconds());
}

void TrackRoundEnd() {
  const auto& match = GameManager::Current();
  if (!IsRealMatch()) return;
  auto& preferences = PlayerPreferences::Current();
  // Stored before the check of whose turn it is, so that a match that ends in the other player's
  // turn has the right round, too. Round 0 is told as 1.
  preferences.SetInt(EndingRoundKey, match.CurrentRound() + 1);
  if (!match.IsMyTurn()) return;

  // With an attack turn, the two parts are measured apart. If the turn starts at second 100, the
  // attack turn at 130 and the end comes at 142, `spent` is 30 and `attack_spent` is 12. Without
  // one, `spent` is 42 and `attack_spent` is 0.
  const bool had_attack_turn = preferences.HasKey(AttackTurnStartKey);
  const std::int64_t spent =
      had_attack_turn ? preferences.GetInt(TotalSpentTimeKey) : SecondsSince(TurnStartKey);
  const std::int64_t attack_spent = had_attack_turn ? SecondsSince(AttackTurnStartKey) : 0;
  const std::int64_t given = preferences.GetInt(TotalGivenTimeKey);
  const Data::GameData& data = match.Data();
  const auto& boosters = BoosterManager::Current();
  using MatchCounts::Get;
  // The time spent is capped at the time given: 47 seconds of 45 are told as 45. The time of the
  // attack turn isn't capped.
  Tell({.Counter = "round_end",
        .Value = match.CurrentRound() + 1,
        .Attribute = std::to_string(match.GameId()),
        .Kingdom = JoinFields(
            data.MovesPerTurn, Get(MatchCounts::SpentMoves), Get(MatchCounts::ExtraMoves), given,
            static_cast<int>(data.AttackTurnTime.count()), std::min(spent, given), attack_spent),
        .Phylum = Meters(boosters.Mine, &MatchCounts::Count::mine),
        .Class = Meters(boosters.Theirs, &MatchCounts::Count::theirs),
        .Family = JoinFields(Get(MatchCounts::GainedScore.mine), data.MyScore(),
                             Get(MatchCounts::GainedScore.theirs), data.TheirScore())});
  // Only after the event, which reads these counts. The next round counts from zero, the other
  // player's turn included.
  ClearRound();
}

}  // namespace RoundEndTrackingHelper

namespace GameEndTrackingHelper {

void SetGameEndResult(const std::string& result) {
  auto& preferences = PlayerPreferences::Current();
  // "leave" holds until `TrackGameEnd` deletes the key. If "lose" follows it, "leave" is still
  // what is told.
  if (!IsRealMatch() || preferences.GetString(GameEndResultKey) == GameEndResultLeave) return;
  preferences.SetString(GameEndResultKey, result);
}

void SetTotalScore(bool is_mine, int score) {
  if (IsRealMatch())
    PlayerPreferences::Current().SetInt(is_mine ? TotalScore.mine : TotalScore.theirs, score);
}

void SetTrophyChange(std::int64_t change) {
  if (IsRealMatch()) PlayerPreferences::Current().SetLong(TrophyChangeKey, change);
}

void SetCoinChange(std::int64_t change) {
  if (IsRealMatch()) PlayerPreferences::Current().SetLong(CoinChangeKey, change);
}

void TrackGameEnd() {
  auto& preferences = PlayerPreferences::Current();
  // This asks for the flag and not for `IsRealMatch`, because the match to settle may no longer be
  // the current one. The flag also makes a second call do nothing.
  if (!preferences.GetBool(GameEndIsDueKey)) return;

  using namespace MatchCounts;
  // The value runs up to this call. If the lobby settles the match after a restart, the time in
  // which the game was closed is included.
  Tell(
      {.Counter = "game_end",
       .Value = SecondsSince(GameStartKey),
       .Attribute = JoinFields(PlayTrackingHelper::GetFunnels(), preferences.GetLong(GameIdKey)),
       .Kingdom = "classic",
       .Phylum = preferences.GetString(GameStartDirectoryKey),
       .Class = JoinFields(preferences.GetString(GameEndResultKey), Get(TotalScore.mine),
                           Get(TotalScore.theirs), Get(Moves.mine), Get(Moves.theirs),
                           Get(Shields.in_match.mine), Get(ScoreBoosters.in_match.mine),
                           Get(AttackBoosters.in_match.mine), Get(Shields.in_match.theirs),
                           Get(ScoreBoosters.in_match.theirs), Get(AttackBoosters.in_match.theirs)),
       .Family = JoinFields(Get(EndingRoundKey), preferences.GetLong(TrophyChangeKey),
                            preferences.GetLong(CoinChangeKey))});

  // Deleting the result matters for the next match, too, since a "leave" that stayed would block
  // its result.
  DeleteKeys({GameEndIsDueKey, GameIdKey, GameStartKey, GameEndResultKey, EndingRoundKey,
              TrophyChangeKey, CoinChangeKey});
  for (const Count& count :
       {TotalScore, Moves, Shields.in_match, ScoreBoosters.in_match, AttackBoosters.in_match}) {
    Clear(count);
  }
  // Written at once, as at the start, so that a crash doesn't bring back the flag and with it a
  // second event.
  preferences.Save();
}

}  // namespace GameEndTrackingHelper

}  // namespace Glintara::Tracking
