/*
 * Builds the picture name of a chest from its enum value plus one, or with 1 outside Chest1 to
 * Chest5.
 */
#include "game/meta/league/chest/chest_picture.h"

#include "core/text/text.h"

namespace Glintara::Views::League {

using Data::EChestType;

std::string ChestPicture(EChestType chest) {
  const bool is_known = EChestType::Chest1 <= chest && chest <= EChestType::Chest5;
  return Qorvel::Core::Format("league_chest_{0}", is_known ? static_cast<int>(chest) + 1 : 1);
}

}  // namespace Glintara::Views::League
