/*
 * Animates a chest from its fall to its exit. Apart from the endless Lure, each step returns a
 * tween that the caller can wait for. The steps hand on the pose of the chest: DropIn ends at the
 * height it had in the layout, StepBack ends the luring, moves the chest and makes it smaller, and
 * Open starts from the scale it finds and returns to it. The closed picture and the open parts
 * take turns, which SetOpen arranges.
 */
#include "game/meta/league/chest/chest_view.h"

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "game/meta/league/chest/chest_picture.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;
using Common::HapticPlayer::PlayHaptic;
using Systems::Audio::SoundType;
using Systems::Audio::AudioPlayer::PlaySfx;

const LayoutTag<ChestView> Tag("ChestView");

void ChestView::Show(Data::EChestType chest) {
  _closed->SetPicture(ChestPicture(chest));
  _lid->SetPicture(ChestPicture(chest) + "_top");
  _box->SetPicture(ChestPicture(chest) + "_bottom");
}

Tween ChestView::DropIn() {
  // Read before the chest is put out of view, or the fall would end where it starts.
  const float rest = _chest->AnchoredPosition().y;
  _chest->SetPosition(Drawing::Outside(*_chest, {0, 1}));
  _light->SetAlpha(0);
  return Sequence()
      .Wait(0.25s)
      .Append(Tween::MoveAnchoredY(*_chest, rest, 0.25s).SetEase(Ease::InQuad))
      .Call([this] { Land(); })
      .LinkTo(*this);
}

void ChestView::Land() {
  PlayHaptic(HapticPreset::HeavyImpact);
  PlaySfx(SoundType::Bomb);
  // The chest is squeezed flat, and then springs up again.
  Sequence()
      .Append(Tween::Scale(*_chest, {1.08f, 0.92f}, 0.07s).SetEase(Ease::OutQuad))
      .Append(Tween::Scale(*_chest, {0.97f, 1.04f}, 0.12s).SetEase(Ease::InOutSine))
      .Append(Tween::Scale(*_chest, 1, 0.12s).SetEase(Ease::InOutSine));
  // The middle of the chest's lower edge, in the world, since the dust is not placed relative to
  // the chest.
  const Vector2 ground = _chest->ToWorld() * Vector2{0, _chest->Area().Min().y};
  // One cloud goes right, between -14 and 14 degrees, and one left, between 166 and 194, with 7
  // puffs each.
  for (const float side : {0.0f, 180.0f}) {
    _dust->Emit(ground, {.picture = "fx_smoke",
                         .color = Color::FromHex(0xFFE9C0, 0.5f),
                         .count = 7,
                         .life = 0.7s,
                         .fade = 0.5s,
                         .size = {90, 150},
                         .end_size = Range{170, 260},
                         .area = {500, 20},
                         .direction = {side - 14, side + 14},
                         .distance = {120, 340}});
  }
}

void ChestView::Lure() {
  // One round takes 2 s: a wait of 0.4 s, three punches of 0.3 s and a rest of 0.7 s.
  const Sequence shaking;
  shaking.Wait(0.4s);
  for (const float degrees : {5.0f, -5.0f, 6.0f}) {
    shaking.Append(Tween::PunchRotation(*_chest, degrees, 0.3s));
  }
  _luring = shaking.Wait(0.7s).SetLoops(Tween::Endless);
}

Tween ChestView::StepBack() {
  _luring.End();
  // The tap can come at any moment of the shaking, so the chest is put upright before it moves.
  _chest->SetRotation(0);
  PlayHaptic(HapticPreset::RigidImpact);
  constexpr Vector2 Place{0, -461};
  // About 0.83. Open takes this scale as its rest, and multiplies its squeezes by it.
  constexpr float Small = 600.0f / 720;
  return Sequence()
      .Append(Tween::MoveAnchored(*_chest, Place, 0.35s).SetEase(Ease::InOutCubic))
      .Join(Tween::Scale(*_chest, Small, 0.35s).SetEase(Ease::InOutCubic))
      .Append(Tween::ShakeRotation(*_chest, 9, 0.45s))
      .Join(Tween::Fade(*_light, 0.7f, 0.45s).SetEase(Ease::InQuad));
}

Tween ChestView::Open() {
  constexpr float Jump = 137;
  // After StepBack this is about 0.83, so the first squeeze makes the chest about 0.88 wide and
  // 0.75 high. The movement takes 0.42 s, and another Open before its end would take a squeezed
  // scale for the rest.
  const Vector2 rest = _chest->Scale();
  Object& lid = _lid->Owner();
  Sequence()
      .Append(Tween::Scale(*_chest, rest * Vector2{1.06f, 0.9f}, 0.12s).SetEase(Ease::OutQuad))
      .Append(Tween::Scale(*_chest, rest * Vector2{0.96f, 1.06f}, 0.1s))
      .Append(Tween::Scale(*_chest, rest, 0.2s).SetEase(Ease::OutBack));
  // The lid comes off at 0.12 s, when the chest is at its flattest. It begins to fall at 0.78 s,
  // and the closed picture returns at 0.98 s, once the lid is back at height 0 and straight.
  Sequence()
      .Wait(0.12s)
      .Call([this] { SetOpen(true); })
      .Append(Tween::MoveAnchoredY(lid, Jump, 0.16s).SetEase(Ease::OutBack))
      .Join(Tween::RotateBy(lid, 3, 0.16s))
      .Wait(0.5s)
      .Append(Tween::MoveAnchoredY(lid, 0, 0.2s).SetEase(Ease::InQuad))
      .Join(Tween::Rotate(lid, 0, 0.2s))
      .Call([this] { SetOpen(false); })
      .LinkTo(*this);
  // The light begins to dim at 0.78 s too, together with the falling lid.
  Sequence()
      .Wait(0.12s)
      .Append(Tween::Fade(*_light, 1, 0.1s))
      .Wait(0.56s)
      .Append(Tween::Fade(*_light, 0.45f, 0.25s));
  // Ends at 0.18 s with the burst, long before the lid is down, so that a caller who waits for it
  // can send a gift out of the open chest.
  return Sequence().Wait(0.18s).Call([this] { Burst(); }).LinkTo(*this);
}

void ChestView::SetOpen(bool is_open) {
  _closed->Owner().SetActive(!is_open);
  _open->SetActive(is_open);
}

void ChestView::Burst() {
  PlayHaptic(HapticPreset::HeavyImpact);
  PlaySfx(SoundType::PowerUpCreate);
  _sparks->Emit(*_mouth, {.picture = "fx_glint",
                          .life = 0.45s,
                          .fade = 0.25s,
                          .size = 160,
                          .end_size = 420,
                          .growth = Ease::OutCubic,
                          .turn = 30});
  // The sparks leave within 0.25 s in a fan around straight up, 55 degrees to either side of 90.
  _sparks->Emit(*_mouth, {.picture = "fx_spark",
                          .count = 22,
                          .over = 0.25s,
                          .life = 1.1s,
                          .fade = 0.4s,
                          .size = {36, 92},
                          .end_size = 0,
                          .area = {320, 10},
                          .direction = {35, 145},
                          .distance = {260, 620},
                          .fall = 320,
                          .turn = 180});
}

Tween ChestView::Leave() {
  auto& group = *Owner().Get<CanvasGroup>();
  const float depth = _chest->AnchoredPosition().y - 260;
  return Sequence()
      .Append(Tween::MoveAnchoredY(*_chest, depth, 0.5s).SetEase(Ease::InCubic))
      .Join(Tween::Fade(group, 0, 0.5s).SetEase(Ease::InQuad));
}

}  // namespace Glintara::Views::League
