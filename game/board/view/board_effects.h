#pragma once

#include <optional>
#include <string_view>

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/pool.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/particles/particles.h"
#include "game/board/view/lightnings.h"
#include "game/board/view/prop.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// Short effects above the items. An effect goes on even when what has shown it is gone.
class BoardEffects final : public Engine::Component {
 public:
  /// Shows how a stone breaks.
  void ShowBlast(Engine::Vector2 place, Core::Match3::EItemType stone);
  /// Shows that a power-up has been made, or with a smaller `size` a stone.
  void ShowMerge(Engine::Vector2 place, float size = 240);
  /// Shows an explosion that reaches as far as `size`, in units of the pictures.
  void ShowExplosion(Engine::Vector2 place, float size);
  void ShowCrash(Engine::Vector2 place, Core::Match3::EObstacleType obstacle);

  /// Light that crosses a stone.
  void ShowGlint(Engine::Vector2 place);

  /// A flash that lights up what is around it, as far as `size`.
  void ShowLight(Engine::Vector2 place, Engine::Color color, float size);

  /// Darkens everything below the effects for this long, so that their light seems brighter.
  void Darken(Engine::Seconds duration);

  // For effects that only one animation has.
  Engine::Particles& Above() { return *_above; }
  Lightnings& Bolts() { return *_bolts; }
  /// Shows a picture on top of everything, unless `sorting` says otherwise.
  Prop Show(std::string_view picture, Engine::Vector2 place,
            Engine::Sorting sorting = {Engine::SortingLayer::UI, 1});

 protected:
  void OnCreate() override;

 private:
  friend class Prop;
  void Return(Engine::Sprite& prop);

  Engine::Ref<Engine::Image> _night = Child("Night");
  Engine::Ref<Engine::Particles> _above = Child("Above");
  Engine::Ref<Lightnings> _bolts = Child("Bolts");
  Engine::Template _prop = Child("Prop");
  std::optional<Engine::Pool<Engine::Sprite>> _props;
};

}  // namespace Glintara::Views::Game
