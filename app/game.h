#pragma once

#include <string>

#include "app/shell.h"
#include "engine/device/local_haptics.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/moment.h"
#include "engine/sound/sounds.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "engine/storage/folders.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/texts.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

/// The running game, with its first scene on its way. Each part is made after those it needs.
struct Game {
  Game(Engine::FrameLoop& loop, Engine::Screen& screen, const std::string& scene = Scenes::Login);

  /// The player can't see the game any more. It may be killed any time.
  void Pause();
  void Resume();
  /// The game is about to end.
  void Quit();

  Engine::KeyValueStore store{Engine::DataFolder() / "preferences"};
  Engine::MakeCurrent<Engine::KeyValueStore> current_store{store};
  Engine::Texts texts{store};
  Engine::MakeCurrent<Engine::Texts> current_texts{texts};
  Engine::LocalHaptics haptics;
  Engine::Sounds sounds;
  Engine::Touches touches;
  Shell shell;
  Engine::Tweens tweens;
  Engine::Drawing drawing;
  Engine::Stage stage;

 private:
  /// The player was there then. Whatever keeps the frames from running is a break.
  Engine::Moment _last_frame;
  Engine::Handle _frames;
  Engine::Handle _after_table;
};

}  // namespace Glintara
