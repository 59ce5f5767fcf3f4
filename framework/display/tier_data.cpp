/*
 * Puts a tier's settings on one line; the placeholders go by argument order, which differs from
 * the fields' order.
 */
#include "framework/display/tier_data.h"

#include "core/text/text.h"

namespace Qtr::Performance {

std::string TierData::ToString() const {
  return Qorvel::Core::Format("Idx: {0}, Tier: {1}, FPS: {2}, RenderScale: {3}, Shadows: {4}",
                              TierIndex, Tier, TargetFrameRate, RenderScale, AllowShadows);
}

}  // namespace Qtr::Performance
