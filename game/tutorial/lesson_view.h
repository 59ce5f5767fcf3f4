#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/board/view/board_animation_controller.h"
#include "game/session/bright_tiles.h"
#include "game/session/pointing_hand.h"

namespace Glintara::Tutorial {

/// What new players are told in the middle of their first duel.
struct Lesson {
  std::string Text;  // its key in the table "Tutorial"
  float Height = 0;  // how high the bird is while it speaks
  // These stay bright: stones, stones with their tiles, and parts of the screen by their paths.
  Core::Match3::TileSet Stones;
  Core::Match3::TileSet Tiles;
  std::vector<std::string> Parts;
  bool HasBanner = false;
  /// Another lesson follows, so the veil stays.
  bool IsFollowed = false;
};

/// Veils the table of a duel while a bird speaks of what stays bright.
class LessonView final : public Engine::Component {
 public:
  void SetTable(Engine::Object& table);

  /// Ends when the bird begins to speak.
  Engine::Task<> Show(Lesson lesson);
  /// Leaves some time to read, then waits for a tap anywhere.
  Engine::Task<> WaitForTap();
  void Hide();
  /// From 0 to 1: how dark everything else is.
  float Veil() const { return _veil->GetColor().alpha; }

  // These show a hand that taps or slides until the lesson ends. It hides no tile of the lesson.

  void PointAtBooster(const Engine::Object& button);
  void PointAtTile(int tile);
  void PointFromTo(int from, int to);

 private:
  void Lift(Engine::Object& part);
  Views::Game::PointingHand& HandFor(int tile) const;

  Engine::Ref<Engine::Object> _table;
  Engine::Ref<Views::Game::BoardAnimationController> _board;
  Engine::Ref<Engine::Image> _veil;
  Engine::Handle _veiling;
  bool _is_followed = false;
  Core::Match3::TileSet _lit;
  std::vector<std::pair<Engine::Ref<Engine::Canvas>, std::optional<Engine::Sorting>>> _lifted;

  Engine::Ref<Views::Game::BrightTiles> _stones = Child("Stones");
  Engine::Ref<Views::Game::BrightTiles> _tiles = Child("Tiles");
  Engine::Ref<Engine::CanvasGroup> _banner = Child("Banner");
  Engine::Ref<Engine::CanvasGroup> _speech = Child("Speech");
  Engine::Ref<Engine::Text> _words = Child("Words");
  Engine::Ref<Engine::Button> _tap_to_continue = Child("TapToContinue");
  Engine::Ref<Views::Game::PointingHand> _hand = Child("Hand");
  Engine::Ref<Views::Game::PointingHand> _hand_from_above = Child("HandFromAbove");
};

}  // namespace Glintara::Tutorial
