/*
 * Takes a list of gifts through three stages: all jump to their places, all open, all fly off.
 * Each stage is awaited before the next is built, because JumpTo and FlyOff read the position at
 * the call and FlyOff sends its signal at once.
 */
#include "game/flights/claimed_gifts.h"

#include "engine/stage/objects/layout_tag.h"
#include "game/flights/rows_of_three.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<ClaimedGifts> Tag("ClaimedGifts");

// The list is taken by value, so it lives in the coroutine as long as the work goes on.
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

  const Sequence openings;
  for (const auto& gift : claimed) openings.At(0s, gift->Open());
  co_await openings;

  const Sequence flights;
  for (const auto& gift : claimed) flights.At(0s, gift->FlyOff());
  co_await flights;
  for (const auto& gift : claimed) gift->Owner().Destroy();
}

// Moves the rows by half the height of the last one to centre them: with rows at 0 and -340 they
// end up at 170 and -170. The count must be at least 1.
Vector2 ClaimedGifts::PlaceOf(std::size_t index, std::size_t count) const {
  constexpr Vector2 Step{320, 340};
  const float last_row = PlaceInRowsOfThree(count - 1, count, Step).y;
  return Owner().ToWorld() * (PlaceInRowsOfThree(index, count, Step) - Vector2{0, last_row / 2});
}

}  // namespace Glintara::Views
