/*
 * Holds the moving parts that power-ups, combos and boosters share: rocket flights, propellers,
 * target marks, bolts, charging and flashes. Most functions start their tweens and particles and
 * return at once, and those that return a Prop leave it to the caller to hide it. FlyRocket and
 * StrikeStones return a task to wait for. They are plain functions, not coroutines, so they plan
 * everything during the call and read the list of tiles just then. What runs later works on
 * copies, and on the board and the blast, which must outlive the flight.
 */
#include "game/board/effects/flights.h"

#include <array>
#include <vector>

#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

constexpr Color PropellerLight = Color::FromHex(0x2FE0CC);
// The time in which a bolt grows to its stone. The sparks at the far end wait for it.
constexpr Seconds BoltFlight{0.25};

void ShowSmoke(BoardEffects& effects, Vector2 place) {
  effects.Above().Emit(place, {.picture = "fx_smoke",
                               .life = 0.4s,
                               .fade = 0.3s,
                               .size = 50,
                               .end_size = 110,
                               .growth = Ease::OutQuad,
                               .turn = {-60, 60}});
}

/// Shows one half of a rocket that flies off the board.
void ShowRocket(BoardEffects& effects, Vector2 place, bool is_horizontal, bool is_ahead,
                Seconds per_tile) {
  // A half flies nine cells wherever it starts, so it may go on past the board's edge. At 0.1 s
  // per cell it lives 0.9 s, which keeps it at the pace at which FlyRocket hits the tiles.
  constexpr float TileCount = 9;
  const std::string_view picture = is_horizontal
                                       ? (is_ahead ? "power_rocket_h" : "fly_rocket_left")
                                       : (is_ahead ? "power_rocket_v" : "fly_rocket_down");
  // Ahead means toward higher tile indices: 0 degrees in a row and 90 in a column. The other half
  // is turned by 180 degrees.
  effects.Above().Emit(
      place, {.picture = picture,
              .life = per_tile * TileCount,
              .fade = per_tile,
              .size = 128,
              .direction = (is_horizontal ? 0.0f : 90.0f) + (is_ahead ? 0.0f : 180.0f),
              .distance = TileCount * GridBuilder::CellSize / Sprite::PictureUnit,
              .pace = Ease::Linear,
              .trail = {.picture = "fx_trail", .length = 380, .color = Color::FromHex(0xFFD76A)}});
}

}  // namespace

// Plans the whole flight as one sequence. Hits are timed by their order in `blasted`, not by their
// distance, so on each side the nearer tiles must come first. With a first hit at 0.12 s and three
// tiles on a side, they are hit at 0.12, 0.22 and 0.32 s.
Task<> FlyRocket(BoardAnimationController& board, RocketFlight rocket,
                 std::span<const PowerUpBlastData> blasted, Blast& blast) {
  constexpr Seconds PerTile{0.1};
  const int tile = rocket.Tile;
  const bool is_horizontal = rocket.Rocket == EItemType::HorizontalRocket;
  // Two tiles are on the same line when this gives the same number for both.
  const auto line_of = [is_horizontal](int any) {
    const Cell cell = MatchGrid.CellOf(any);
    return is_horizontal ? cell.Row : cell.Column;
  };
  const Vector2 start = board.Grid().GetPositionByIndex(tile);

  Sequence flight;
  // Counts the hits of each half: index 0 is the half that flies back, index 1 the one that flies
  // ahead.
  std::array<int, 2> hits{};
  for (const PowerUpBlastData& hit : blasted) {
    if (line_of(hit.TileIndex) != line_of(tile)) continue;
    // The rocket's own tile is not ahead, so it counts for the half that flies back.
    const bool is_ahead = hit.TileIndex > tile;
    const int number = hits[is_ahead]++;
    const Seconds time = rocket.FirstHit + PerTile * number;
    // A half is shown with the first hit on its side, so a side without tiles gets none.
    if (number == 0) {
      // A half whose first hit is the rocket's own tile starts at that hit instead of at 0,
      // because it has no way to cover before it. It then reaches the next tile 0.1 s later, in
      // time for hit number 1.
      const Seconds launch = hit.TileIndex == tile ? time : 0s;
      // Runs after this function has returned, so the locals are copied and the board alone is
      // referred to.
      flight.At(launch, [&board, start, is_horizontal, is_ahead, PerTile] {
        ShowRocket(board.Effects(), start, is_horizontal, is_ahead, PerTile);
      });
    }
    flight.At(time, [&board, &blast, number, hit_tile = hit.TileIndex] {
      blast.Hit(hit_tile);
      // Every second hit leaves smoke: numbers 1, 3, 5 and so on.
      if (number % 2 == 1) {
        ShowSmoke(board.Effects(), board.Grid().GetPositionByIndex(hit_tile));
      }
    });
  }
  for (const int hit_count : hits) {
    if (hit_count == 0) continue;
    // The end comes two steps after the last hit: for three tiles from 0.12 s on, at 0.52 s. It is
    // added even when it isn't felt, so that the flight lasts equally long in both cases.
    flight.At(rocket.FirstHit + PerTile * (hit_count + 1), [&board, is_felt = rocket.IsEndFelt] {
      if (is_felt) board.Announce(BoardAnimation::Impact);
    });
  }
  return board.EndOf(flight);
}

void ShowTrail(BoardAnimationController& board, const Object& flying, Color color) {
  // The 240 glows are spread over these 3 s, which makes 80 in a second. A longer flight would
  // lose its trail on the way.
  constexpr Seconds LongestFlight{3};
  board.Effects().Above().Emit(flying, {.picture = "fx_glow",
                                        .color = color,
                                        .count = 240,
                                        .over = LongestFlight,
                                        .life = 0.3s,
                                        .fade = 0.3s,
                                        .size = 110,
                                        .end_size = 20});
}

Prop ShowPropeller(BoardAnimationController& board, Vector2 place) {
  constexpr Seconds Turn{1.0 / 3};
  Prop propeller = board.Effects().Show("power_propeller", place);
  // Three turns in a second, without an end of its own: it goes on until the caller is done with
  // the propeller.
  Tween::RotateBy(*propeller, 360, Turn).SetEase(Ease::Linear).SetLoops(Tween::Endless);
  ShowTrail(board, *propeller, PropellerLight);
  return propeller;
}

Prop MarkTarget(BoardAnimationController& board, int tile) {
  Prop target = board.Effects().Show("target", board.Grid().GetPositionByIndex(tile));
  target->SetScale(1.4f);
  // The mark fades in from nothing while it shrinks to its size. Its slow turn lasts 6 s, longer
  // than the marks' animations need.
  target.Picture().SetAlpha(0);
  Tween::Fade(target.Picture(), 1, 0.15s);
  Tween::Scale(*target, 1, 0.4s).SetEase(Ease::OutCubic);
  Tween::RotateBy(*target, -360, 6s).SetEase(Ease::Linear);
  return target;
}

void ShowLanding(BoardAnimationController& board, Vector2 place) {
  BoardEffects& effects = board.Effects();
  effects.ShowLight(place, PropellerLight, 420);
  effects.Above().Emit(place, {.picture = "fx_ring",
                               .color = PropellerLight,
                               .life = 0.35s,
                               .fade = 0.25s,
                               .size = 60,
                               .end_size = 280,
                               .growth = Ease::OutCubic});
}

// Must get a duration longer than BoltFlight, since the sparks fill what is left of it. The task
// ends this long after the call, together with the bolts.
Task<> StrikeStones(BoardAnimationController& board, Vector2 from,
                    std::span<const PowerUpBlastData> tiles, Seconds duration) {
  board.Effects().Darken(duration);
  std::vector<Vector2> struck;
  for (const PowerUpBlastData& tile : tiles) {
    // Tiles whose item has already been taken off get neither bolt nor sparks.
    if (!board.Registry().GetItemByIndex(tile.TileIndex)) continue;
    const Vector2 to = board.Grid().GetPositionByIndex(tile.TileIndex);
    board.Effects().Bolts().Strike(
        {.from = from, .to = to, .growth = BoltFlight, .life = duration});
    struck.push_back(to);
  }
  // Keeps places instead of stones, and owns their list, because it runs when this function has
  // long returned. For 1.5 s each place gets 15 sparks (1.25 / 0.08, cut off), for 0.7 s it gets
  // 5.
  const auto weld = [&board, struck = std::move(struck), duration] {
    for (const Vector2 place : struck) {
      board.Effects().Above().Emit(place,
                                   {.picture = "fx_weld",
                                    .count = static_cast<int>((duration - BoltFlight) / 0.08s),
                                    .over = duration - BoltFlight,
                                    .life = 0.12s,
                                    .fade = 0.06s,
                                    .size = {80, 130},
                                    .angle = {0, 360}});
    }
  };
  // The callback refers to the board, so the timer is tied to it.
  Tween::After(BoltFlight, weld).LinkTo(board);
  return board.Pause(duration);
}

// Returns at once, while the charging goes on for `duration`. The caller has to wait that long
// itself, and then hide the stone.
Prop ShowSuperStone(BoardAnimationController& board, Vector2 place, Seconds duration) {
  Prop stone = board.Effects().Show("power_super", place);
  stone.Picture().SetSharpUpTo(1.6f);
  Tween::Scale(*stone, 1.6f, duration).SetEase(Ease::InOutSine);
  Tween::ShakePosition(*stone, 0.08f, duration, {.fades_out = false});
  constexpr Seconds Trembling{0.25};
  // The trembling fills the last quarter of a second: with 1.3 s it begins at 1.05 s. The duration
  // must not be shorter than that quarter.
  Tween::After(duration - Trembling, [&board, Trembling] {
    board.ShakeItems(0.07f, Trembling);
  }).LinkTo(board);
  board.Effects().Above().Emit(place, {.picture = "fx_rays",
                                       .life = duration,
                                       .fade = 0.1s,
                                       .size = 60,
                                       .end_size = 560,
                                       .growth = Ease::OutCubic,
                                       .turn = 120});
  return stone;
}

void ShowFlash(BoardAnimationController& board, Vector2 place, float size) {
  BoardEffects& effects = board.Effects();
  effects.ShowLight(place, {}, size);
  // The ring grows from a fifth of `size` to all of it: for 420, from 84 to 420.
  effects.Above().Emit(place, {.picture = "fx_ring",
                               .color = Color::FromHex(0xFFF6CF),
                               .life = 0.45s,
                               .fade = 0.35s,
                               .size = size * 0.2f,
                               .end_size = size,
                               .growth = Ease::OutCubic});
}

}  // namespace Glintara::Views::Game
