#pragma once

// For headers that only pass boosters on: a new one in `booster_type.h` doesn't rebuild them.
namespace Glintara::Core::Match3 {

enum class EBoosterType;
enum class BoosterClass;

}  // namespace Glintara::Core::Match3
