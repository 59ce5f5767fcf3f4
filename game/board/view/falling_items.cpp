/*
 * Plans falls as steps of one tile each and then plays them back by time. `Enter` and `Fall` add
 * steps whose beginnings never decrease, and `_arrivals` links an item's next step to the one that
 * brought it to its tile. If A enters at 0 and falls on at 1, B can enter the same tile at 1, just
 * as A leaves it.
 */
#include "game/board/view/falling_items.h"

#include <algorithm>
#include <utility>

namespace Glintara::Views::Game {

using namespace Engine;

void FallingItems::Enter(Item& item, int tile) {
  const Vector2 to = _grid.GetPositionByIndex(tile);
  const Vector2 from = to + Vector2{0, GridBuilder::CellSize};
  item.Owner().SetPosition(from);
  Add({.Item = item, .Begin = _newest_begin, .From = from, .To = to}, tile);
}

void FallingItems::Fall(Item& item, int from_tile, int to_tile) {
  float begin = _newest_begin;
  // Zero means that the item was at rest on this tile. Otherwise it has to arrive first, and as it
  // falls on, that arrival must not squash it.
  if (const int arrival = std::exchange(_arrivals.at(from_tile), 0); arrival > 0) {
    Step& before = _steps[arrival - 1];
    before.Lands = false;
    begin = std::max(begin, before.Begin + 1);
  }
  Add({.Item = item,
       .Begin = begin,
       .From = _grid.GetPositionByIndex(from_tile),
       .To = _grid.GetPositionByIndex(to_tile)},
      to_tile);
}

void FallingItems::Add(const Step& step, int tile) {
  _steps.push_back(step);
  _arrivals.at(tile) = static_cast<int>(_steps.size());
  _newest_begin = step.Begin;
  _end = std::max(_end, step.Begin + 1);
}

void FallingItems::MoveTo(float time) {
  // The order of the steps matters when time jumps: at 1.5 an item first reaches the end of its
  // step from 0, then the middle of the one from 1.
  for (Step& step : _steps) {
    if (!step.Item || step.Begin > time) continue;
    const float part = std::min(time - step.Begin, 1.0f);
    step.Item->Owner().SetPosition(Lerp(step.From, step.To, part));
    if (part < 1) continue;
    if (step.Lands) step.Item->Squash();
    // A finished step lets go of its item, so it neither squashes it twice nor pulls it back from
    // a later step.
    step.Item = nullptr;
  }
}

}  // namespace Glintara::Views::Game
