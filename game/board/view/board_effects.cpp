/*
 * Shows short-lived pictures over the board in two ways. Blasts, merges, crashes and lights are
 * described as particles and handed to `_above`, so the caller has nothing to hold or end. `Show`
 * instead lends a sprite from a pool, which comes back through `Return`, open to `Prop` alone. The
 * pool exists only from `OnCreate` on, so `Show` must not be called earlier.
 */
#include "game/board/view/board_effects.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "engine/stage/tweens/tweens.h"
#include "game/board/view/item_look.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::EItemType;
using Core::Match3::EObstacleType;

const LayoutTag<BoardEffects> Tag("BoardEffects");

namespace {

// Rises to the full end size after 35% of the life and is back at the start size when it ends. A
// glint of 0.7 s that goes from 0 to 90 is thus largest after about 0.25 s and vanishes without a
// fade.
const Ease OpenAndClose = Ease::Through({{0, 0}, {0.35f, 1}, {1, 0}});

}  // namespace

void BoardEffects::OnCreate() {
  constexpr std::size_t MostlyEnough = 24;
  _props.emplace(_prop, Owner(), MostlyEnough);
}

// A sprite from the pool can still look as its last user left it, so picture, colour, sorting and
// place are set before it becomes active.
Prop BoardEffects::Show(std::string_view picture, Vector2 place, Sorting sorting) {
  Sprite& prop = _props->Take();
  prop.SetPicture(picture);
  prop.SetSharpUpTo(1);
  prop.SetColor({});
  prop.SetSorting(sorting);
  prop.Owner().SetPosition(place);
  prop.Owner().SetActive(true);
  return {*this, prop};
}

// Tweens may run on the object as well as on its sprite. Both have to end before the sprite goes
// back, or they would go on changing it for whoever takes it next.
void BoardEffects::Return(Sprite& prop) {
  Tweens::Kill(&prop.Owner());
  Tweens::Kill(&prop);
  _props->Return(prop);
}

// Three layers that start together: a brief spark, a ring in the light colour of the stone, and
// six of its shards, which shrink to nothing as they fly apart and fall. The shards last longest,
// so all is over after 0.5 s.
void BoardEffects::ShowBlast(Vector2 place, EItemType stone) {
  const ItemLook& look = LookOf(stone);
  _above->Emit(place, {.picture = "fx_spark", .life = 0.12s, .fade = 0.06s, .size = 140});
  _above->Emit(place, {.picture = "fx_ring",
                       .color = look.Light,
                       .life = 0.25s,
                       .fade = 0.2s,
                       .size = 60,
                       .end_size = 190,
                       .growth = Ease::OutQuad});
  _above->Emit(place, {.picture = look.Shard,
                       .count = 6,
                       .life = 0.5s,
                       .size = {38, 64},
                       .end_size = 0,
                       .growth = Ease::InQuad,
                       .distance = {70, 160},
                       .fall = 120,
                       .angle = {0, 360},
                       .turn = {-360, 360}});
}

// All measures follow `size`: with 240 the ring grows from 40 to 240 and the glint opens up to
// 216. The ring has the light colour of a bomb, whatever has been made.
void BoardEffects::ShowMerge(Vector2 place, float size) {
  _above->Emit(place, {.picture = "fx_ring",
                       .color = LookOf(EItemType::Bomb).Light,
                       .life = 0.35s,
                       .fade = 0.25s,
                       .size = size / 6,
                       .end_size = size,
                       .growth = Ease::OutQuad});
  _above->Emit(place, {.picture = "fx_glint",
                       .life = 0.4s,
                       .size = 0,
                       .end_size = size * 0.9f,
                       .growth = OpenAndClose,
                       .turn = 45});
}

// The picture ends a little beyond `size`, and the smoke drifts up to half of it from the middle.
// For the 280 of a mine, the picture grows from 84 to 322 and the smoke drifts by 56 to 140.
void BoardEffects::ShowExplosion(Vector2 place, float size) {
  _above->Emit(place, {.picture = "fx_smoke",
                       .count = 6,
                       .life = 0.6s,
                       .fade = 0.5s,
                       .size = {80, 170},
                       .distance = {size * 0.2f, size * 0.5f},
                       .turn = {-90, 90}});
  _above->Emit(place, {.picture = "fx_explosion",
                       .life = 0.32s,
                       .fade = 0.2s,
                       .size = size * 0.3f,
                       .end_size = size * 1.15f,
                       .growth = Ease::OutCubic});
}

// What is neither a mine nor ice breaks into leaves, so a new kind of obstacle needs a case of its
// own before the last loop.
void BoardEffects::ShowCrash(Vector2 place, EObstacleType obstacle) {
  if (obstacle == EObstacleType::Mine) return ShowExplosion(place, 280);
  if (obstacle == EObstacleType::Ice) {
    for (const auto picture : {"fx_ice_1", "fx_ice_2"}) {
      _above->Emit(place, {.picture = picture,
                           .count = 3,
                           .life = 0.5s,
                           .fade = 0.15s,
                           .size = {40, 70},
                           .area = {60, 60},
                           .distance = {50, 150},
                           .fall = 240,
                           .angle = {0, 360},
                           .turn = {-180, 180}});
    }
    return;
  }
  // Seven leaves in all, four of the first picture and three of the second. The comparison goes
  // through a `string_view` because two plain literals would be compared by address, not by text.
  for (const auto picture : {"fx_leaf_1", "fx_leaf_2"}) {
    _above->Emit(place, {.picture = picture,
                         .count = picture == std::string_view("fx_leaf_1") ? 4 : 3,
                         .life = 0.9s,
                         .fade = 0.25s,
                         .size = {40, 64},
                         .area = {90, 60},
                         .distance = {40, 120},
                         .fall = 170,
                         .sway = 24,
                         .angle = {0, 360},
                         .turn = {-120, 120}});
  }
}

// Ends the fades of an earlier call first, so that its delayed return to light cannot cut this
// darkness short. The delay counts from the call: with 1 s it is dark after 0.2 s, and light again
// after 1.2 s. A duration below 0.2 s would let the two fades overlap.
void BoardEffects::Darken(Seconds duration) {
  Tweens::Kill(_night.Get());
  Tween::Fade(*_night, 0.5f, 0.2s);
  Tween::Fade(*_night, 0, 0.2s).SetDelay(duration);
}

void BoardEffects::ShowLight(Vector2 place, Color color, float size) {
  _above->Emit(place, {.picture = "fx_glow",
                       .color = color,
                       .life = 0.4s,
                       .fade = 0.35s,
                       .size = size * 0.5f,
                       .end_size = size,
                       .growth = Ease::OutCubic});
}

void BoardEffects::ShowGlint(Vector2 place) {
  _above->Emit(place, {.picture = "fx_glint",
                       .life = 0.7s,
                       .size = 0,
                       .end_size = 90,
                       .growth = OpenAndClose,
                       .turn = 60});
}

}  // namespace Glintara::Views::Game
