#pragma once

#include <vector>

#include "core/files/preferences.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/board/view/board_controller.h"
#include "game/match3/duel/game_manager.h"

namespace Glintara::Views::Game {

/// A board to play on alone, without a server and without an end.
class SinglePlay final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnStart() override;

 private:
  Engine::Task<> Replay(std::vector<int> moves, bool is_mine);

  Qorvel::Core::Util::Preferences _nothing_kept;
  Data::GameManager _match{Engine::Clock::Current(), _nothing_kept};
  Engine::Ref<BoardController> _board;
};

}  // namespace Glintara::Views::Game
