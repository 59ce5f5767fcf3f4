#pragma once

#include <string>

namespace Glintara::Tracking {

/// What a player confirms boosters for.
enum class PlayNowState { Lobby, Rematch, Challenge };

/// The way to a match, from the Play button on. Nothing of it is told before the tutorial is
/// complete.
namespace PlayTrackingHelper {

/// The lobby's Play button.
void Play();
/// The boosters are chosen.
void PlayNow(PlayNowState state);

/// Tells the last press of each of the two, "1798012800000:1798012805000", to whatever follows from
/// it.
std::string GetFunnels();

}  // namespace PlayTrackingHelper

}  // namespace Glintara::Tracking
