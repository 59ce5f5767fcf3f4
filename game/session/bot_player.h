#pragma once

#include <cstdint>

#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/session/match_actions.h"

namespace Glintara::Views::Game {

/// Plays for a rival who is a bot. In a new player's first matches it makes weak, plain moves, and
/// uses only what the player has used before.
class BotPlayer {
 public:
  BotPlayer(const Data::GameManager& match, const Data::BoosterManager& boosters,
            Core::Match3::BoardCommandsGenerator& moves, std::int64_t game_count);

  /// Whether the bot's attack booster is ready, and the bot may use it already.
  bool CanAttack() const;
  /// The bot's next move or booster. Its log is empty when the bot does nothing.
  const Core::Match3::PlayData& ChoosePlay();

  /// Notes what the player has done: the bot may do the same from now on.
  void Learn(const Core::Match3::PlayData& play);

 private:
  const Core::Match3::PlayData& UseBooster(Core::Match3::EBoosterType booster);
  const Core::Match3::PlayData& Move();
  bool IsAllowed(MatchAction action, int lessons = 1) const;
  void Note(MatchSide side, MatchAction action);

  const Data::GameManager& _match;
  const Data::BoosterManager& _boosters;
  Core::Match3::BoardCommandsGenerator& _moves;
  const std::int64_t _game_count;
  MatchActions _actions;
  Core::Match3::MoveFinder _move_finder{Core::Match3::MatchGrid};
  const Core::Match3::PlayData _nothing;
};

}  // namespace Glintara::Views::Game
