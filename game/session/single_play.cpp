/*
 * Starts a local match from the current SinglePlaySetup, or from a default one, and plays moves on
 * its board. The session has to be set before the board is initialized with the match. From then
 * on, each play that the board reports goes through Replay, as do the moves of the setup.
 */
#include "game/session/single_play.h"

#include "engine/runtime/console.h"
#include "engine/runtime/current.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/board/replay/replay_moves.h"
#include "game/session/single_play_setup.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<SinglePlay> Tag("SinglePlay");

void SinglePlay::Bind(Fields& fields) {
  fields.Child("Board", _board);
}

void SinglePlay::OnStart() {
  const SinglePlaySetup* const current_setup = current<SinglePlaySetup>;
  const SinglePlaySetup setup = current_setup ? *current_setup : SinglePlaySetup();
  // Settings that the match refuses end the start here, before the board is initialized or
  // listened to.
  if (!_match.SetSessionAsSinglePlay(setup.Match).IsSuccessful()) {
    return Console::Error("That is no board to play on.");
  }
  _board->Initialize(_match);
  UntilDestroyed() += _board->OnPlayed([this](const auto& play) { Replay(play.Moves, true); });
  if (!setup.Moves.empty()) Replay(setup.Moves, false);
}

Task<> SinglePlay::Replay(std::vector<int> moves, bool is_mine) {
  auto& board = *_board->Owner().Get<BoardAnimationController>();
  board.SetMyTurn(is_mine);
  const auto replay = co_await ReplayMoves(board, std::move(moves));
  if (!replay.IsSuccessful()) Console::Error("The moves can't be played: " + replay.ErrorValue());
  // Reached after a failed replay too, as the error is only logged.
  _board->SetTurn();
}

}  // namespace Glintara::Views::Game
