/*
 * Plays the boosters that hit the player's own choice of tiles, and passes attack boosters on to
 * PlayAttackBooster. PlayBooster keeps the command and the Blast in its frame and awaits one
 * coroutine for each kind of booster. Many movements run as sequences that nobody waits for, next
 * to pauses whose lengths are matched to them, so a change to one time usually asks for a change
 * to the other. The order of the blasted tiles has a meaning of its own for some boosters: pairs
 * for the line bomb and the triceratops, groups of five for the meteors, and a first entry that
 * the slingshot sets apart.
 */
#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/tweens/tween.h"
#include "game/board/effects/animations.h"
#include "game/board/effects/flights.h"
#include "game/board/view/item_look.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

void ShowPuffs(BoardAnimationController& board, Vector2 place, int count) {
  board.Effects().Above().Emit(place, {.picture = "fx_smoke",
                                       .count = count,
                                       .life = 0.5s,
                                       .fade = 0.4s,
                                       .size = {70, 150},
                                       .distance = {60, 170},
                                       .turn = {-90, 90}});
}

/// The shadow of something that falls on the board. It gets darker and smaller on the way.
Prop ShowShadow(BoardAnimationController& board, Vector2 place, Seconds duration) {
  Prop shadow = board.Effects().Show("fly_shadow", place, {SortingLayer::Items, 9});
  shadow.Picture().SetAlpha(0);
  // The duration should be that of the fall, so that the shadow is darkest and smallest when the
  // thing lands.
  shadow->SetScale(2);
  Tween::Fade(shadow.Picture(), 0.7f, duration).SetEase(Ease::InQuad);
  Tween::Scale(*shadow, 1.1f, duration).SetEase(Ease::InQuad);
  return shadow;
}

/// The hammer leans back, and strikes.
Task<> PlayHammer(BoardAnimationController& board, const UseBoosterCommand& use, Blast& blast) {
  const Vector2 place = board.Grid().GetPositionByIndex(use.Tile);
  const Vector2 raised = place + Vector2{1.3f, 0.9f};
  const Vector2 down = place + Vector2{0.7f, -0.3f};
  Prop hammer = board.Effects().Show("fly_hammer", board.PlaceOfBooster(use.Booster));
  hammer->SetScale(0.3f);
  // Nothing waits for this sequence, but the pause below ends with it: the last swing starts at
  // 0.85 s and takes 0.2 s, which makes 1.05 s. The hammer turns back by 60 degrees and then
  // forward by 90, so it ends 30 degrees past its first position.
  Sequence()
      .At(0.05s, Tween::Move(*hammer, raised, 0.6s).SetEase(Ease::InOutSine))
      .At(0.05s, Tween::Scale(*hammer, 1, 0.5s).SetEase(Ease::OutBack))
      .At(0.45s, Tween::RotateBy(*hammer, -60, 0.4s).SetEase(Ease::InOutSine))
      .At(0.85s, Tween::RotateBy(*hammer, 90, 0.2s).SetEase(Ease::InCubic))
      .At(0.85s, Tween::Move(*hammer, down, 0.2s).SetEase(Ease::InCubic));
  co_await board.Pause(1.05s);

  ShowFlash(board, place, 420);
  ShowPuffs(board, place, 5);
  board.Shake(10, 0.25s);
  blast.Hit(use.Blasted);
  co_await board.Pause(0.1s);

  // The tiles are hit by now, but the booster doesn't end until the hammer has dropped out of
  // view.
  co_await board.EndOf(
      Tween::Move(*hammer, Drawing::Outside(*hammer, {0, -1}), 0.5s).SetEase(Ease::InBack));
}

Task<> PlayLightning(BoardAnimationController& board, const UseBoosterCommand& use, Blast& blast) {
  constexpr Seconds Strike{0.8};
  constexpr Seconds Glow{0.45};
  // The tile is needed just for its column, as the lightning strikes along all of it.
  const int column = MatchGrid.CellOf(use.Tile).Column;
  const Vector2 below{0, -GridBuilder::CellSize / 2};
  // In the lowest row a tile's index is the same as its column. Half a cell below its center lies
  // the lower edge of the board.
  const Vector2 bottom = board.Grid().GetPositionByIndex(column) + below;
  // Mirrors the bottom at height 0, plus a little more, which takes for granted that the board is
  // centered there. A bottom at -4.5 gives a top at 4.9.
  const Vector2 top = {bottom.x, -bottom.y + 0.4f};
  board.Effects().Darken(Strike + Glow);
  // Two bolts of different thickness on the same way look like one strong strike.
  for (const float thickness : {330.0f, 250.0f}) {
    board.Effects().Bolts().Strike({.from = top,
                                    .to = bottom,
                                    .thickness = thickness,
                                    .growth = Strike,
                                    .pace = Ease::InCubic,
                                    .life = Strike + Glow});
  }
  board.Effects().Above().Emit(top, {.picture = "fx_glint",
                                     .life = Strike + Glow,
                                     .fade = 0.2s,
                                     .size = 80,
                                     .end_size = 300,
                                     .growth = Ease::OutCubic,
                                     .turn = 45});
  Prop tip = board.Effects().Show("fx_weld", top);
  tip->SetScale(2);
  Tween::RotateBy(*tip, 720, Strike);
  // Has the same time and ease as the growth of the bolts, so the spark stays at their lower end.
  // The tiles are hit when it arrives.
  co_await board.EndOf(Tween::MoveY(*tip, bottom.y, Strike).SetEase(Ease::InCubic));

  tip.Hide();
  board.Shake(8, 0.25s);
  for (const PowerUpBlastData& hit : use.Blasted) {
    const Color light = LookOf(board.Model().GetItemAtIndex(hit.TileIndex)).Light;
    board.Effects().ShowLight(board.Grid().GetPositionByIndex(hit.TileIndex), light, 300);
  }
  blast.Hit(use.Blasted);
  // The rest of the bolts' life and of the darkness, so all of them end together.
  co_await board.Pause(Glow);
}

/// The bomb lands flat in the middle of the row, and explodes to both sides.
Task<> PlayLineBomb(BoardAnimationController& board, const UseBoosterCommand& use, Blast& blast) {
  // The bomb lands at 0.75 s, is pressed flat until 0.81 s and is back in shape at 1.01 s. The
  // first explosion follows right after that.
  constexpr Seconds First{1.02};
  constexpr Seconds Next{0.15};
  // The bomb lands in the middle of the board whatever tile of the row was chosen.
  const Vector2 place{board.Grid().Owner().Position().x,
                      board.Grid().GetPositionByIndex(use.Tile).y};
  Prop shadow = ShowShadow(board, place, 0.75s);
  Prop bomb = board.Effects().Show("fly_linebomb", board.PlaceOfBooster(use.Booster));
  bomb->SetScale(0.4f);
  Sequence()
      .At(0s, Tween::MoveX(*bomb, place.x, 0.75s).SetEase(Ease::OutSine))
      .At(0s, Tween::MoveY(*bomb, place.y, 0.75s).SetEase(Ease::InOutBack))
      .At(0s, Tween::Scale(*bomb, 1.45f, 0.45s).SetEase(Ease::OutSine))
      .At(0.45s, Tween::Scale(*bomb, 1, 0.3s).SetEase(Ease::InCubic))
      .At(0.75s, Tween::Scale(*bomb, {1.1f, 0.85f}, 0.06s))
      .At(0.81s, Tween::Scale(*bomb, 1, 0.2s).SetEase(Ease::OutBack));

  Sequence blasts;
  // Expects the tiles in pairs, in the order in which they are to explode. Eight tiles make four
  // pairs, at 1.02, 1.17, 1.32 and 1.47 s.
  for (std::size_t pair = 0; pair < use.Blasted.size() / 2; ++pair) {
    // `pair` is copied, since it changes with the loop. The rest is referred to, and lives on in
    // the coroutine, which waits for the sequence.
    blasts.At(First + Next * pair, [&, pair] {
      // The first pair also sets off the bomb itself, so the bomb and its shadow go here.
      if (pair == 0) {
        shadow.Hide();
        bomb.Hide();
        board.Effects().ShowExplosion(place, 420);
      }
      board.Shake(6, 0.15s);
      for (const PowerUpBlastData& hit : std::span(use.Blasted).subspan(2 * pair, 2)) {
        board.Effects().ShowExplosion(board.Grid().GetPositionByIndex(hit.TileIndex), 200);
        blast.Hit(hit.TileIndex);
      }
    });
  }
  // Leaves 0.62 s after the last pair for its explosions.
  co_await board.EndOf(blasts.Wait(Next + 0.47s));
}

// Lets one meteor fall on the first of its tiles, and then hits all of them. There must be at
// least one tile.
Task<> DropMeteor(BoardAnimationController& board, std::span<const PowerUpBlastData> tiles,
                  Seconds delay, Blast& blast) {
  constexpr Seconds Fall{0.75};
  const Vector2 place = board.Grid().GetPositionByIndex(tiles.front().TileIndex);
  // The mark comes before the delay, so a target is already marked while its meteor is still
  // waiting.
  Prop mark = MarkTarget(board, tiles.front().TileIndex);
  if (delay > 0s) co_await board.Pause(delay);

  Prop shadow = ShowShadow(board, place, Fall);
  // It comes from as far as it must for the lower left tile, so that all meteors are equally fast.
  const Vector2 corner = board.Grid().GetPositionByIndex(0);
  Prop meteor = board.Effects().Show("fly_meteor", corner);
  meteor->SetScale(1.4f);
  // The way from the lower left tile to just outside the right edge. The meteor has to be at that
  // tile and at its starting scale before this is measured.
  const float way = Drawing::Outside(*meteor, {1, 0}).x - corner.x;
  // It comes from the upper right at 45 degrees. Each meteor starts the same distance from its own
  // target and falls equally long.
  meteor->SetPosition(place + Vector2{way, way});
  Tween::Scale(*meteor, 0.9f, Fall).SetEase(Ease::InQuad);
  co_await board.EndOf(Tween::Move(*meteor, place, Fall).SetEase(Ease::InQuad));

  mark.Hide();
  shadow.Hide();
  meteor.Hide();
  board.Effects().ShowExplosion(place, 420);
  board.Shake(12, 0.25s);
  blast.Hit(tiles);
}

Task<> PlayMeteor(BoardAnimationController& board, const UseBoosterCommand& use, Blast& blast) {
  constexpr std::size_t TilesOfMeteor = 5;
  constexpr Seconds BetweenMeteors{0.3};
  const std::span tiles(use.Blasted);
  std::vector<Task<>> meteors;
  // The condition keeps `subspan` inside the list, and an empty list gives no meteors.
  for (std::size_t first = 0; first + TilesOfMeteor <= tiles.size(); first += TilesOfMeteor) {
    // The number of meteors so far sets the delay: 0, 0.3, 0.6 s and so on. The spans point into
    // the command, which lives until all of them have landed.
    meteors.push_back(DropMeteor(board, tiles.subspan(first, TilesOfMeteor),
                                 BetweenMeteors * meteors.size(), blast));
  }
  co_await WhenAll(std::move(meteors));
  co_await board.Pause(0.45s);
}

/// The slingshot shoots a super stone at a tile. That takes what lies there, and all stones of one
/// color.
Task<> PlaySlingshot(BoardAnimationController& board, const UseBoosterCommand& use, Blast& blast) {
  const Vector2 place = board.Grid().GetPositionByIndex(use.Tile);
  const Vector2 bottom = board.Grid().Owner().Position() + Vector2{0, -4.6f};
  // Leaves out the first entry, so the list must have one. The target is handled through
  // `use.Tile` further down.
  const auto stones = std::span(use.Blasted).subspan(1);
  Prop mark = MarkTarget(board, use.Tile);
  Prop slingshot = board.Effects().Show("fly_slingshot", bottom);
  // Measured while the slingshot is still at `bottom`, so that it later leaves straight down. The
  // next line moves it out to the left, from where it comes in.
  const Vector2 below = Drawing::Outside(*slingshot, {0, -1});
  slingshot->SetPosition(Drawing::Outside(*slingshot, {-1, 0}));
  // Runs beside the pauses below: in place at 0.58 s, drawn from 0.9 to 1.4 s, let go at 1.446 s
  // and gone from 1.9 s on.
  Sequence()
      .Append(Tween::Move(*slingshot, bottom, 0.58s).SetEase(Ease::OutBack))
      .At(0.9s, Tween::Scale(*slingshot, {1.06f, 0.92f}, 0.5s).SetEase(Ease::InOutSine))
      .At(1.446s, Tween::Scale(*slingshot, {0.96f, 1.08f}, 0.06s))
      .At(1.51s, Tween::Scale(*slingshot, 1, 0.2s).SetEase(Ease::OutBack))
      .At(1.9s, Tween::Move(*slingshot, below, 0.35s).SetEase(Ease::InBack));
  co_await board.Pause(0.85s);

  Prop stone = board.Effects().Show("power_super", bottom + Vector2{0, 1.3f});
  stone->SetScale(0);
  Tween::Scale(*stone, 0.85f, 0.25s).SetEase(Ease::OutBack);
  // Pulls the stone down with the slingshot: it appears at 0.85 s, is full-sized at 1.1 s and
  // drawn at 1.4 s.
  Tween::MoveY(*stone, bottom.y + 0.9f, 0.3s).SetDelay(0.25s).SetEase(Ease::InOutSine);
  // Together with the 0.85 s before, this makes the 1.446 s at which the slingshot snaps back, so
  // the stone leaves at that moment.
  co_await board.Pause(0.596s);

  ShowTrail(board, *stone, {});
  co_await board.EndOf(Tween::Move(*stone, place, 0.16s).SetEase(Ease::Linear));
  mark.Hide();
  stone.Hide();
  board.Announce(BoardAnimation::SuperStone);
  ShowFlash(board, place, 420);
  // When the stone on the target tile has the blasted color, it counts like the others.
  for (const PowerUpBlastData& struck : stones) {
    if (struck.TileIndex == use.Tile) blast.Hit(use.Tile);
  }
  // Clears the target before the bolts fly. StrikeStones passes over tiles without an item, so no
  // bolt goes from the target to itself.
  board.RemoveObstacle(use.Tile);
  if (const Ref<Item> hit = board.Registry().RemoveItemByIndex(use.Tile)) {
    board.Factory().Release(*hit);
  }
  co_await board.Pause(0.4s);

  co_await StrikeStones(board, place, stones, 0.8s);
  blast.Hit(stones);
  co_await board.Pause(0.2s);
}

/// The triceratops runs along the two rows at the bottom.
Task<> PlayTriceratops(BoardAnimationController& board, const UseBoosterCommand& use,
                       Blast& blast) {
  constexpr Seconds Next{0.25};
  constexpr Seconds Step{0.12};
  constexpr float Pace = 6.7f;   // in a second
  constexpr float Reach = 3.3f;  // how far ahead it hits the first column
  // The height lies above the center of the lowest row, so that the body covers both rows.
  const Vector2 first_column = board.Grid().GetPositionByIndex(0) + Vector2{0, 0.67f};
  Prop triceratops = board.Effects().Show("fly_triceratops_1", first_column);
  triceratops->SetScale(0.81f);
  // Start and end depend on the picture's size and height, so its scale is set and it stands at
  // its row before they are measured.
  const Vector2 start = Drawing::Outside(*triceratops, {-1, 0});
  const Vector2 end = Drawing::Outside(*triceratops, {1, 0});
  triceratops->SetPosition(start);
  const Seconds run{(end.x - start.x) / Pace};
  // The moment at which it is `Reach` away from the first column. From -8 to a column at -3 this
  // is 1.7 / 6.7, or about 0.25 s. The maximum makes it 0 when it already starts closer than that.
  const Seconds arrival{std::max(0.0f, first_column.x - Reach - start.x) / Pace};

  Sequence running;
  running.At(0s, Tween::Move(*triceratops, end, run).SetEase(Ease::Linear));
  // One step for every 0.12 s of the run, without one at its start. A run of 2 s has 16 steps.
  for (int step = 1; step < run / Step; ++step) {
    running.At(Step * step, Tween::PunchPosition(*triceratops, {0, 0.14f}, Step));
    running.At(Step * step, [&, step] {
      // The two pictures take turns, which makes the legs move.
      triceratops.Picture().SetPicture(step % 2 ? "fly_triceratops_2" : "fly_triceratops_1");
      ShowPuffs(board, triceratops->Position() + Vector2{-1, -1}, 1);
      board.Shake(3, Step);
    });
  }
  // Each column gives two tiles, first the lower and then the upper one. Columns follow each other
  // by 0.25 s: the third is hit 0.5 s after `arrival`.
  for (std::size_t first = 0; first + 2 <= use.Blasted.size(); first += 2) {
    running.At(arrival + Next * (first / 2), [&, first] {
      const int lower = use.Blasted[first].TileIndex;
      const int upper = use.Blasted[first + 1].TileIndex;
      // An upper tile with an obstacle is hit twice, before and after the lower one. The obstacle
      // is looked up at the moment of the hit, not when the run is planned.
      if (board.Model().GetObstacleAtIndex(upper) != EObstacleType::None) blast.Hit(upper);
      blast.Hit(lower);
      blast.Hit(upper);
    });
  }
  co_await board.EndOf(running);
}

}  // namespace

Task<> PlayBooster(BoardAnimationController& board, UseBoosterCommand use, PowerUpReached reached) {
  // Attack boosters leave before a blast is made, so `reached` isn't used for them.
  if (BoosterUtils::IsAttackBooster(use.Booster)) co_return co_await PlayAttackBooster(board, use);
  Blast blast(board, std::move(reached));
  // Announced just when the other player uses the booster.
  if (!board.IsMyTurn()) board.Announce(BoardAnimation::RivalBooster);
  switch (use.Booster) {
    case EBoosterType::Hammer:
      co_return co_await PlayHammer(board, use, blast);
    case EBoosterType::Lightning:
      co_return co_await PlayLightning(board, use, blast);
    case EBoosterType::LineBomb:
      co_return co_await PlayLineBomb(board, use, blast);
    case EBoosterType::Meteor:
      co_return co_await PlayMeteor(board, use, blast);
    case EBoosterType::SlingShot:
      co_return co_await PlaySlingshot(board, use, blast);
    case EBoosterType::Triceratops:
      co_return co_await PlayTriceratops(board, use, blast);
    default:
      break;
  }
}

}  // namespace Glintara::Views::Game
