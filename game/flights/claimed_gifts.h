#pragma once

#include <vector>

#include "engine/runtime/task.h"
#include "engine/stage/objects/template.h"
#include "game/flights/claimed_gift.h"

namespace Glintara::Views {

/// Where gifts gather that the player has claimed: they jump here from wherever they lay, boxes
/// open, and then all of them fly to what the player has already.
class ClaimedGifts final : public Engine::Component {
 public:
  /// Ends while the last of them land.
  Engine::Task<> Collect(std::vector<Gift> gifts);

 private:
  /// The place of one of the gifts, which lie around the middle.
  Engine::Vector2 PlaceOf(std::size_t index, std::size_t count) const;

  Engine::Template _gift = Child("Gift");
};

}  // namespace Glintara::Views
