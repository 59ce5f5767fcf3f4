/*
 * Animates the attack boosters and the shield that stops them. An attack puts its obstacles on the
 * board at the moment that suits its picture: ice after the landing, ivy and mines at the start.
 * Whose turn it is decides where the ice curves and what a player gets to see of the mines. Props
 * and callbacks refer to local variables, so the longer animations wait for their sequence or
 * flight to end before they return.
 */
#include <string>
#include <vector>

#include "engine/stage/tweens/tween.h"
#include "game/board/effects/animations.h"
#include "game/board/effects/flights.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

/// The button that an attack comes from lies above a veil, where it would hide other effects.
constexpr Sorting InFrontOfButtons{SortingLayer::UI, 2};

// The kind of obstacle comes from the facts of the booster, and the tiles come from the command,
// so nothing is chosen here.
void PutObstacles(BoardAnimationController& board, const UseBoosterCommand& use) {
  for (const PowerUpBlastData& covered : use.Blasted) {
    board.PutObstacle(FactsOf(use.Booster).Obstacle, covered.TileIndex);
  }
}

/// Covers the board with smoke, so that the attacked player doesn't see where the mines fall.
void HideBoard(BoardAnimationController& board, Seconds duration) {
  // Nine puffs in three rows, 3.4 units apart around the middle of the board.
  constexpr float Apart = 3.4f;
  for (const float x : {-Apart, 0.0f, Apart}) {
    for (const float y : {-Apart, 0.0f, Apart}) {
      const Vector2 place = board.Grid().Owner().Position() + Vector2{x, y};
      // The product is 0 in the middle row and column, so five puffs get the first colour and the
      // four corners the second. The growth reaches 0.9 at 0.08 of the life: with 4.85 seconds,
      // the smoke is nearly full after about 0.4 seconds.
      board.Effects().Above().Emit(place,
                                   {.picture = "fx_smoke",
                                    .color = Color::FromHex(x * y == 0 ? 0x5642AE : 0x4A369C),
                                    .life = duration,
                                    .fade = 0.5s,
                                    .size = 0,
                                    .end_size = 700,
                                    .growth = Ease::Through({{0, 0}, {0.08f, 0.9f}, {1, 1}}),
                                    .turn = {-40, 40}});
    }
  }
}

/// A block of ice flies to the board, and bursts over the tiles.
Task<> PlayIce(BoardAnimationController& board, const UseBoosterCommand& use) {
  constexpr Seconds Flight{0.6};
  const Vector2 place = board.Grid().GetPositionByIndex(use.Tile);
  const Vector2 start = board.PlaceOfBooster(use.Booster);
  board.Announce(BoardAnimation::AttackFlight);
  Prop ice = board.Effects().Show("fly_ice", start, InFrontOfButtons);
  // The ice grows up to a scale of 1.5 on its way.
  ice.Picture().SetSharpUpTo(1.5f);
  ice->SetScale(0.5f);
  // Runs beside the flight below and takes just as long: 0.3 seconds to grow and 0.3 to shrink,
  // which looks like an arc towards the viewer.
  Sequence()
      .Append(Tween::Scale(*ice, 1.5f, Flight / 2).SetEase(Ease::OutSine))
      .Append(Tween::Scale(*ice, 0.9f, Flight / 2).SetEase(Ease::InQuad));
  // The path bends through the middle column, 2 units above the start on one's own turn and 2
  // below it on the other player's.
  const Vector2 waypoint{0, start.y + (board.IsMyTurn() ? 2.0f : -2.0f)};
  co_await board.EndOf(Tween::MoveAlong(*ice, {waypoint, place}, Flight).SetEase(Ease::InSine));
  ice.Hide();
  board.Announce(BoardAnimation::AttackLanding);
  board.Shake(8, 0.25s);
  ShowFlash(board, place, 520);
  for (const auto picture : {"fx_ice_1", "fx_ice_2"}) {
    board.Effects().Above().Emit(place, {.picture = picture,
                                         .count = 4,
                                         .life = 0.7s,
                                         .fade = 0.2s,
                                         .size = {70, 120},
                                         .distance = {140, 320},
                                         .fall = 260,
                                         .angle = {0, 360},
                                         .turn = {-180, 180}});
  }
  // Comes after the burst, so that the ice on the tiles doesn't show while the block is still
  // flying.
  PutObstacles(board, use);
}

Task<> PlayIvy(BoardAnimationController& board, const UseBoosterCommand& use) {
  board.Announce(BoardAnimation::IvyGrowth);
  // The ivy is there at once, and the leaves fly up over it.
  PutObstacles(board, use);
  for (const PowerUpBlastData& covered : use.Blasted) {
    const Vector2 place = board.Grid().GetPositionByIndex(covered.TileIndex);
    board.Effects().Above().Emit(place, {.picture = "fx_leaf_1",
                                         .count = 3,
                                         .life = 0.8s,
                                         .fade = 0.3s,
                                         .size = {30, 50},
                                         .direction = {30, 150},
                                         .distance = {60, 140},
                                         .fall = 120,
                                         .sway = 20,
                                         .angle = {0, 360},
                                         .turn = {-120, 120}});
  }
  // The leaves live for 0.8 seconds, so the last of them are still in the air when the task ends.
  co_await board.Pause(0.55s);
}

/// Only the attacker sees where the mines fall.
Task<> PlayMine(BoardAnimationController& board, const UseBoosterCommand& use) {
  // Shared by the smoke and the sequence, so that both end together.
  constexpr Seconds Duration{4.85};
  const Vector2 middle = board.Grid().Owner().Position();
  const Vector2 top = middle + Vector2{0, 3.2f};
  // The mines are in place from the start. Nothing is awaited before the smoke is emitted, so the
  // attacked player gets both in one go.
  PutObstacles(board, use);
  if (!board.IsMyTurn()) HideBoard(board, Duration);

  board.Announce(BoardAnimation::AttackFlight);
  Prop whole =
      board.Effects().Show("fly_mine", board.PlaceOfBooster(use.Booster), InFrontOfButtons);
  whole->SetScale(0.3f);
  // Kept outside the callbacks that fill it, so that the props outlive them.
  std::vector<Prop> parts;
  Sequence flight;
  // The mine rises for 1 second, trembles for 1.5, and splits at 2.5. The first part lands at
  // 3.65.
  flight.At(0s, Tween::Move(*whole, top, 1s).SetEase(Ease::InOutSine))
      .At(0s, Tween::Scale(*whole, 1, 1s).SetEase(Ease::OutBack))
      .At(1s, Tween::ShakePosition(*whole, 0.1f, 1.5s, {.fades_out = false}))
      .At(2.5s,
          [&] {
            whole.Hide();
            ShowFlash(board, top, 420);
            board.Announce(BoardAnimation::MineSplit);
          })
      .At(3.65s, [&] { board.Announce(BoardAnimation::AttackLanding); });
  for (std::size_t number = 0; number < use.Blasted.size(); ++number) {
    const auto place = static_cast<float>(number);
    // For the attacked player all parts fly to the middle, so that their paths and flashes don't
    // give the tiles away.
    const Vector2 goal =
        board.IsMyTurn() ? board.Grid().GetPositionByIndex(use.Blasted[number].TileIndex) : middle;
    // The callback runs long after the loop has ended, so it needs its own copies of the loop's
    // values. The rest is taken by reference and lives until the sequence is over.
    flight.At(2.5s, [&, place, goal, number] {
      Object& part = *parts.emplace_back(board.Effects().Show("obstacle_mine", top));
      // Three parts spread to -2, 0 and 2 around the top.
      Tween::Move(part, top + Vector2{2 * (place - 1), 0}, 0.3s).SetEase(Ease::OutBack);
      // Delay and flight add up to the landing: part 0 arrives at 2.5 + 0.8 + 0.35 = 3.65 seconds,
      // and part 2 at 3.85. There it begins to shrink, and its flash below is set to the same
      // time.
      Tween::Move(part, goal, 0.35s).SetEase(Ease::InBack).SetDelay(0.8s + 0.1s * number);
      Tween::Scale(part, 0, 0.15s).SetEase(Ease::InQuad).SetDelay(1.15s + 0.1s * number);
    });
    flight.At(3.65s + 0.1s * number, [&, goal] { ShowFlash(board, goal, 220); });
  }
  // An empty step that stretches the sequence. With three mines the last flash starts at 3.85, a
  // second before the smoke is over.
  flight.At(Duration, [] {});
  co_await board.EndOf(flight);
}

}  // namespace

// Not a coroutine itself: it hands on the task of the chosen animation, which keeps references to
// `board` and `use`. The caller has to keep both alive until that task ends.
Task<> PlayAttackBooster(BoardAnimationController& board, const UseBoosterCommand& use) {
  switch (use.Booster) {
    case EBoosterType::Ice:
      return PlayIce(board, use);
    case EBoosterType::Ivy:
      return PlayIvy(board, use);
    case EBoosterType::Mine:
      return PlayMine(board, use);
    default:
      // Other boosters have no attack animation, and the wait for them ends at once.
      return Task<>::Done();
  }
}

Task<> PlayShield(BoardAnimationController& board, EBoosterType attack, std::string picture) {
  const Vector2 place = board.Grid().Owner().Position() + Vector2{0, 2.4f};
  // Props start at scale 0 and stay unseen until their tween begins. A higher order lies further
  // in front: the rays are at the back and the icon covers the shield.
  const auto show = [&](std::string_view name, int order) {
    Prop prop = board.Effects().Show(name, place, {SortingLayer::UI, order});
    prop->SetScale(0);
    return prop;
  };
  Prop rays = show("fx_rays", 3);
  Prop shield = show("fly_shield", 4);
  Prop glow = show("fx_glow", 5);
  Prop ring = show("fx_ring", 5);
  Prop icon = show(picture, 6);
  // Unlike the others, the icon is visible from the start, at half size and at the place its
  // booster comes from.
  icon->SetPosition(board.PlaceOfBooster(attack));
  icon->SetScale(0.5f);

  // The booster trembles on the shield, swells once more, and is gone.
  constexpr float Large = 1.7f;
  constexpr float Small = 1.3f;
  // The light grows for 0.4 seconds and fades during the last 0.3 of them, so both end together.
  const auto light_up = [](Sequence& blocking, Prop& light, float size, Seconds time) {
    blocking.At(time, Tween::Scale(*light, size, 0.4s).SetEase(Ease::OutCubic))
        .At(time + 0.1s, Tween::Fade(light.Picture(), 0, 0.3s));
  };
  Sequence blocking;
  // The icon reaches the shield at 0.3 seconds, when the block is announced and the shield is
  // punched. It shrinks to 1.3 until 1.2, swells to 1.7 until 1.4, and then everything fades. The
  // rays turn for 1.65 seconds, which is just when the last fades end.
  blocking.At(0s, Tween::Scale(*shield, 1, 0.2s).SetEase(Ease::OutBack))
      .At(0s, Tween::Scale(*rays, 1, 0.3s).SetEase(Ease::OutCubic))
      .At(0s, Tween::RotateBy(*rays, 60, 1.65s))
      .At(0s, Tween::Move(*icon, place, 0.3s).SetEase(Ease::InBack))
      .At(0s, Tween::Scale(*icon, Large, 0.4s).SetEase(Ease::InBack))
      .At(0s, Tween::ShakeRotation(*icon, 10, 1.4s))
      .At(0.3s, [&] { board.Announce(BoardAnimation::Block); })
      .At(0.3s, Tween::PunchScale(*shield, {0.15f, 0.15f}, 0.3s))
      .At(0.4s, Tween::Scale(*icon, Small, 0.8s).SetEase(Ease::OutBack))
      .At(1.2s, Tween::Scale(*icon, Large, 0.2s).SetEase(Ease::InBack))
      .At(1.4s, Tween::Scale(*icon, 0, 0.2s).SetEase(Ease::InBack))
      .At(1.4s, Tween::Fade(icon.Picture(), 0, 0.25s))
      .At(1.4s, Tween::Scale(*shield, 1.3f, 0.25s))
      .At(1.4s, Tween::Fade(shield.Picture(), 0, 0.25s))
      .At(1.4s, Tween::Fade(rays.Picture(), 0, 0.25s));
  // The glow marks the impact, and the ring starts with the last swelling of the icon.
  light_up(blocking, glow, 3, 0.3s);
  light_up(blocking, ring, 2.4f, 1.2s);
  // The tweens work on the local props, so the function must not return before they are done.
  co_await board.EndOf(blocking);
}

}  // namespace Glintara::Views::Game
