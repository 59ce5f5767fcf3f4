#include <gtest/gtest.h>
#include <map>
#include <optional>
#include <string>

#include "app/auto_play.h"
#include "app/every_popup_fixture.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "core/signals/signal_bus.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/tap.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;

/// Finds buttons that look alive and click, though nothing follows.
class ButtonsTest : public testing::Test, protected ServedGame {
 protected:
  ButtonsTest() { game.drawing.SetWatched(false); }

  void Frame() override {
    ServedGame::Frame();
    Check(Stage::Current().Root());
  }
  void Run(Seconds time) {
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end;) Frame();
  }

  Screen screen = Screen::InMemory(270, 480);
  Game game{main.loop, screen};

 private:
  void Check(const Object& object) {
    if (!object.IsShown()) return;
    if (const auto* button = object.Get<Button>()) {
      const TouchArea* touched = TouchArea::At(PixelOf(object.Position()));
      const bool is_ignored =
          touched && &touched->Owner() == &object && button->IsInteractable() && !button->IsHeard();
      int& frames = _ignored[&object];
      frames = is_ignored ? frames + 1 : 0;
      if (frames == 2) ADD_FAILURE() << object.Parent()->Name() << '/' << object.Name();
    }
    for (const Object* child : object.Children()) Check(*child);
  }

  std::map<const Object*, int> _ignored;  // for so many frames
};

TEST_F(ButtonsTest, WhateverCanBeTappedIsHeard) {
  std::optional<AutoPlay> player(main.loop);
  Reach("GameEndScene");
  Reach("LobbyScene");
  for (const char* news : {"set 1000 episode 2 trophies 700 league 1 batteries 300 away 8",
                           "league end", "cut 1000"}) {
    EXPECT_TRUE(backend.Steer(news)) << news;
  }
  Reach("GameEndScene");
  player.reset();

  SignalBus::Get<Config::ChangeSceneSignal>().Emit("LobbyScene");
  Reach("LobbyScene");
  using enum Config::LobbyPage;
  for (const auto page : {Shop, Boosters, League, Friends}) {
    SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(page);
    Run(1s);
  }
  for (const std::string& popup : PopupNames()) {
    SCOPED_TRACE(popup);
    OpenPopup(popup);
    Run(1s);
    PopupSystem::Current().ClearAndDismiss();
    Run(0.5s);
  }
}

}  // namespace
}  // namespace Glintara
