/*
 * Takes a batch of gifts through three phases: they jump to their places, open, and fly off, after
 * which their objects are destroyed. Within a phase all gifts start together, and each phase is
 * awaited before the next begins.
 */
#include "game/shell/flights/claimed_gifts.h"

#include <algorithm>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<ClaimedGifts> Tag("ClaimedGifts");

void ClaimedGifts::Bind(Fields& fields) {
  fields.Child("Gift", _gift);
}

Task<> ClaimedGifts::Collect(std::vector<Gift> gifts) {
  std::vector<Ref<ClaimedGift>> claimed;
  const Sequence jumps;
  for (std::size_t i = 0; i < gifts.size(); ++i) {
    auto& gift = *_gift.Make(Owner()).Get<ClaimedGift>();
    gift.Show(gifts[i]);
    jumps.At(0s, gift.JumpTo(PlaceOf(i, gifts.size())));
    claimed.emplace_back(gift);
  }
  co_await jumps.Wait(0.5s);
  // The component can be gone after a wait, so this is checked before the next phase.
  if (!IsAlive()) co_return;

  const Sequence openings;
  for (const auto& gift : claimed) openings.At(0s, gift->Open());
  co_await openings;
  if (!IsAlive()) co_return;

  const Sequence flights;
  for (const auto& gift : claimed) flights.At(0s, gift->FlyOff());
  co_await flights;
  for (const auto& gift : claimed) {
    if (gift) gift->Owner().Destroy();
  }
}

// Needs index < count. For index 4 of 5, the second of two rows holds 2 gifts, so x is (1 - 0.5) *
// 320 = 160 and y is -(1 - 0.5) * 340 = -170, before the change to world space.
Vector2 ClaimedGifts::PlaceOf(std::size_t index, std::size_t count) const {
  constexpr std::size_t RowSize = 3;
  constexpr Vector2 Cell{320, 340};
  const std::size_t row = index / RowSize;
  const std::size_t rows = (count + RowSize - 1) / RowSize;
  const std::size_t in_row = std::min(RowSize, count - row * RowSize);
  const auto from_middle = [](std::size_t place, std::size_t places) {
    return static_cast<float>(place) - static_cast<float>(places - 1) / 2;
  };
  return Owner().ToWorld() *
         Vector2{from_middle(index % RowSize, in_row) * Cell.x, -from_middle(row, rows) * Cell.y};
}

}  // namespace Glintara::Views
