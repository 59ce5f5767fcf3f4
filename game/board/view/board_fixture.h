/*
 * Puts a real board on a stepped stage and checks that it has come to rest. `Show` draws a board
 * into `model` and hands it to the view, which keeps a model of its own. A test that changes the
 * view has to bring `model` along before `ExpectToShowTheModel`, while `ExpectToLieStill` compares
 * the view only with itself.
 */
#pragma once

#include <gtest/gtest.h>
#include <initializer_list>
#include <string_view>

#include "engine/stage/graphics/clip.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/stepped_stage_fixture.h"
#include "game/board/view/board_animation_controller.h"
#include "game/match3/tiles/board_drawing.h"

namespace Testing {

/// For the tests of the board that players see.
class BoardTest : public testing::Test, protected SteppedStage {
 protected:
  BoardTest() { drawing.SetWatched(false); }

  /// Shows a board that is drawn as for `DrawBoard`.
  void Show(std::initializer_list<std::string_view> rows) {
    model = Glintara::Core::Match3::DrawBoard(rows);
    view.Show(model);
  }

  /// The screen and the model hold the same, and it lies still.
  void ExpectToShowTheModel() const {
    EXPECT_EQ(view.Model().ToString(), model.ToString());
    ExpectToLieStill();
  }

  /// Everything lies still in its place, and nothing flies.
  void ExpectToLieStill() const {
    for (const int tile : model.Grid().AllTiles()) {
      const auto item = view.Registry().GetItemByIndex(tile);
      // A tile without an item in the registry counts as `None`, so an item missing on the screen
      // and one too many are both found.
      const auto shown = item ? item->ItemType() : Glintara::Core::Match3::EItemType::None;
      EXPECT_EQ(shown, view.Model().GetItemAtIndex(tile)) << "on tile " << tile;
      if (!item) continue;
      const Engine::Object& object = item->Owner();
      EXPECT_TRUE(object.IsShown()) << "on tile " << tile;
      EXPECT_NEAR((object.Position() - view.Grid().GetPositionByIndex(tile)).Length(), 0, 0.001)
          << "on tile " << tile;
      EXPECT_NEAR(object.Scale().x, 1, 0.001) << "on tile " << tile;
    }
    // Counts what is active below a part of the board. This finds leftovers that the registry no
    // longer knows and the loop over the tiles therefore misses.
    const auto shown = [this](const char* part) {
      return std::ranges::count_if(board.Child(part)->Children(),
                                   [](const Engine::Object* one) { return one->IsActive(); });
    };
    using Glintara::Core::Match3::EObstacleType;
    const auto& tiles = view.Model().Tiles();
    EXPECT_EQ(shown("Items"),
              std::ranges::count_if(tiles, [](auto& one) { return one.HasItem(); }));
    // Only ice and ivy are expected among the obstacles; a mine there would make the count too
    // high.
    EXPECT_EQ(shown("Obstacles"), std::ranges::count_if(tiles, [](auto& one) {
                return one.ObstacleType == EObstacleType::Ice ||
                       one.ObstacleType == EObstacleType::Ivy;
              }));
    // Only children with a sprite matter here: one that is still active has not been given back.
    for (const Engine::Object* effect : board.Child("Effects")->Children()) {
      if (effect->Get<Engine::Sprite>()) EXPECT_FALSE(effect->IsActive()) << "it still flies";
    }
    EXPECT_FALSE(board.Child("Items")->Get<Engine::Clip>()->IsEnabled()) << "it cuts off effects";
    EXPECT_TRUE(view.IsReady());
  }

  // Has to stay before `view`, which is looked up on it.
  Engine::Object& board = Engine::Template("Board").Make(stage.Root());
  Glintara::Views::Game::BoardAnimationController& view =
      *board.Get<Glintara::Views::Game::BoardAnimationController>();
  Glintara::Core::Match3::Board model{Glintara::Core::Match3::MatchGrid,
                                      std::vector<Glintara::Core::Match3::Tile>(64)};
};

}  // namespace Testing
