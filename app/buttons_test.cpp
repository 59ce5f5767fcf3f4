/*
 * Runs the whole game on a small screen in memory and checks it while it is played. Each frame
 * walks the stage for buttons that take a touch without anyone listening, and at chosen moments
 * the test looks for words that something covers. An automatic player first goes through duels and
 * the lobby; once it is gone, the test opens one popup after another and turns the lobby's pages
 * itself.
 */
#include <algorithm>
#include <gtest/gtest.h>
#include <map>
#include <optional>
#include <string>

#include "app/auto_play.h"
#include "app/every_popup_fixture.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/clip.h"
#include "engine/stage/graphics/text.h"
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

/// Finds buttons that look alive and click, though nothing follows, and words that nobody can read.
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

  /// Checks that no picture or other text lies over the words in the object.
  void ExpectReadable(const Object& object) {
    // A hidden object ends the walk for all that is below it, too.
    if (!object.IsShown()) return;
    if (auto* text = object.Get<Text>(); text && !text->GetText().empty()) {
      const Vector2 place = object.ToWorld() * Middle(*text);
      const Graphic* top = game.drawing.TouchedAt(PixelOf(place));
      // Only the topmost graphic at the middle of the text is asked. It counts if that place is in
      // view and the graphic really hides the words.
      if (top && IsInView(object, place) && Hides(*top, *text)) {
        ADD_FAILURE() << top->Owner().Parent()->Name() << '/' << top->Owner().Name() << " covers \""
                      << text->GetText() << '"';
      }
    }
    for (const Object* child : object.Children()) ExpectReadable(*child);
  }

  Screen screen = Screen::InMemory(270, 480);
  Game game{main.loop, screen};

 private:
  /// Whether players miss the text because this lies over it.
  static bool Hides(const Graphic& graphic, const Text& text) {
    const bool is_invisible = dynamic_cast<const TouchArea*>(&graphic) || graphic.Alpha() == 0;
    // A graphic on the text's own object, or on one around it, is its background and not a cover.
    if (is_invisible || IsIn(text.Owner(), graphic.Owner())) return false;
    const auto* words = dynamic_cast<const Text*>(&graphic);
    // Other text with the same words leaves them readable, so it is no cover.
    return !words || words->GetText() != text.GetText();
  }

  static bool IsIn(const Object& object, const Object& outer) {
    return &object == &outer || (object.Parent() && IsIn(*object.Parent(), outer));
  }

  /// Whether no list around the object cuts off what is at this place.
  static bool IsInView(const Object& object, Vector2 place) {
    const bool is_cut_off =
        object.Get<Clip>() && !object.Area().Contains(object.ToWorld().Inverse() * place);
    // The place is taken into the coordinates of every clipping object on the way up to the root;
    // one that doesn't contain it is enough to cut it off.
    return !is_cut_off && (!object.Parent() || IsInView(*object.Parent(), place));
  }

  static Vector2 Middle(Text& text) {
    // Carets are counted in characters, so the bytes that continue one, 10xxxxxx in binary, are
    // left out: "é" has two bytes and counts once.
    const auto characters = std::ranges::count_if(
        text.GetText(), [](char byte) { return (byte & 0xC0) != 0x80; });  // of UTF-8
    const Vector2 begin = text.CaretPlace(0);
    const Vector2 end = text.CaretPlace(static_cast<std::size_t>(characters));
    return (begin + end) * 0.5f + Vector2{0, 0.3f * text.Style().size};
  }

  void Check(const Object& object) {
    if (!object.IsShown()) return;
    if (const auto* button = object.Get<Button>()) {
      const TouchArea* touched = TouchArea::At(PixelOf(object.Position()));
      // The button must itself receive a touch at its position. One that lies under another touch
      // area isn't counted as ignored.
      const bool is_ignored =
          touched && &touched->Owner() == &object && button->IsInteractable() && !button->IsHeard();
      int& frames = _ignored[&object];
      frames = is_ignored ? frames + 1 : 0;
      // One frame without a listener is forgiven. Comparing with exactly 2 reports a longer
      // silence once, not in each further frame; being heard again sets the count back to 0.
      if (frames == 2) ADD_FAILURE() << object.Parent()->Name() << '/' << object.Name();
    }
    for (const Object* child : object.Children()) Check(*child);
  }

  std::map<const Object*, int> _ignored;  // for so many frames
};

TEST_F(ButtonsTest, AreHeardAndNothingLiesOverWords) {
  // Optional, so that the player can be removed halfway, before the test changes scenes and opens
  // popups by itself.
  std::optional<AutoPlay> player(main.loop);
  Reach("MatchMakeScene");
  Run(0.3s);
  ExpectReadable(game.stage.ActiveScene());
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
  for (const std::string& popup : PopupNames()) {
    // Names the popup in any failure below, including those that Check adds while the frames run.
    SCOPED_TRACE(popup);
    OpenPopup(popup);
    Run(1s);
    // A popup may be gone after a second; then there are no words to check.
    if (const auto shown = PopupSystem::Current().CurrentPopup()) ExpectReadable(shown->Owner());
    PopupSystem::Current().ClearAndDismiss();
    Run(0.5s);
  }
  using enum Config::LobbyPage;
  for (const auto page : {Shop, Boosters, League, Friends, Play}) {
    SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(page);
    Run(1s);
    ExpectReadable(game.stage.ActiveScene());
  }
}

}  // namespace
}  // namespace Glintara
