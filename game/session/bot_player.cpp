/*
 * Chooses what a bot rival does: a booster, a move on the board, or nothing. ChoosePlay reads the
 * state of the match, and every play it returns is either the empty one or made by the shared
 * commands generator. In a new player's matches, Note keeps a tally for both sides and IsAllowed
 * compares the two. Learn therefore has to be given the player's plays, or the bot's boosters and
 * chosen power-up taps stay locked there.
 */
#include "game/session/bot_player.h"

#include <algorithm>
#include <vector>

#include "engine/runtime/random.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::Game {

using namespace Core::Match3;
using Engine::Random;

namespace {

/// A player who has played fewer matches than this is new to the game.
constexpr int GamesToLearn = 2;
/// Against a player who has played fewer matches than this, the bot makes no combos.
constexpr int GamesWithoutCombos = 3;
/// How often the bot may do each thing in a match with a new player.
constexpr int MaxActionCount = 3;

}  // namespace

BotPlayer::BotPlayer(const Data::GameManager& match, const Data::BoosterManager& boosters,
                     BoardCommandsGenerator& moves, std::int64_t game_count)
    : _match(match),
      _boosters(boosters),
      _moves(moves),
      _game_count(game_count),
      _actions(match.GameId()) {}

// For a new player, the action must have been seen from them and not used up by the bot. With one
// lesson, a single use by the player unlocks it; the bot then passes with counts 0, 1 and 2, and
// is refused at 3.
bool BotPlayer::IsAllowed(MatchAction action, int lessons) const {
  return _game_count >= GamesToLearn || (_actions.Count(MatchSide::Player, action) >= lessons &&
                                         _actions.Count(MatchSide::Bot, action) < MaxActionCount);
}

bool BotPlayer::CanAttack() const {
  return _boosters.Theirs.CanUse(_boosters.Theirs.Selected().Attack) &&
         IsAllowed(MatchAction::AttackBooster);
}

void BotPlayer::Note(MatchSide side, MatchAction action) {
  if (_game_count < GamesToLearn) _actions.Add(side, action);
}

void BotPlayer::Learn(const PlayData& play) {
  if (play.HasTap) Note(MatchSide::Player, MatchAction::PowerUpTap);
  if (BoosterUtils::IsScoreBooster(play.UsedBoosterType)) {
    Note(MatchSide::Player, MatchAction::ScoreBooster);
  }
  if (BoosterUtils::IsAttackBooster(play.UsedBoosterType)) {
    Note(MatchSide::Player, MatchAction::AttackBooster);
  }
}

const PlayData& BotPlayer::ChoosePlay() {
  const Data::ChosenBoosters& boosters = _boosters.Theirs.Selected();
  // An attack turn ends in the attack booster or in nothing. It must not go on to the score
  // booster or a move.
  if (_match.Data().IsAttackTurnStarted) {
    if (!CanAttack()) return _nothing;
    Note(MatchSide::Bot, MatchAction::AttackBooster);
    return UseBooster(boosters.Attack);
  }
  if (!_match.HasMoves()) return _nothing;
  if (_boosters.Theirs.CanUse(boosters.Score) && IsAllowed(MatchAction::ScoreBooster)) {
    Note(MatchSide::Bot, MatchAction::ScoreBooster);
    return UseBooster(boosters.Score);
  }
  return Move();
}

/// Somewhere on the board, but never on its outer ring.
const PlayData& BotPlayer::UseBooster(EBoosterType booster) {
  const int row = Random::Current().Range(1, MatchGrid.RowCount - 1);
  const int column = Random::Current().Range(1, MatchGrid.ColumnCount - 1);
  return _moves.GetPlayData(booster, MatchGrid.IndexOf({column, row}));
}

const PlayData& BotPlayer::Move() {
  std::vector<PossibleValidMove> moves = _move_finder.FindValidMoves(_match.Board());
  // A game count of 2 lies between the two limits: combos are still taken out here, but the bot
  // already plays the best of what is left.
  if (_game_count < GamesWithoutCombos) {
    std::erase_if(moves, [](const PossibleValidMove& move) {
      return move.Priority != MoveFinder::PrioritySwipe &&
             move.Priority != MoveFinder::PriorityTapPowerUp;
    });
  }
  // The search below would give end iterators for an empty list, and they can't be dereferenced.
  if (moves.empty()) return _nothing;

  const bool is_player_new = _game_count < GamesToLearn;
  const auto tap =
      std::ranges::find(moves, MoveFinder::PriorityTapPowerUp, &PossibleValidMove::Priority);
  // The player must have tapped two power-ups first, and even then a random draw decides.
  if (is_player_new && tap != moves.end() && IsAllowed(MatchAction::PowerUpTap, 2) &&
      Random::Current().Range(0, 2) == 1) {
    Note(MatchSide::Bot, MatchAction::PowerUpTap);
    return _moves.GetPlayData(*tap);
  }
  // Among equals, this finds the first weakest and the last best move.
  const auto [weakest, best] = std::ranges::minmax_element(moves, {}, &PossibleValidMove::Priority);
  return _moves.GetPlayData(is_player_new ? *weakest : *best);
}

}  // namespace Glintara::Views::Game
