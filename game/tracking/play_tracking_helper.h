#pragma once

#include <string>

namespace Glintara::Tracking {

/// Where the player has confirmed the choice of boosters.
enum class PlayNowState { Lobby, Rematch, Challenge };

/// The way to a match, from the Play button on. Nothing of it is told before the tutorial is
/// complete.
namespace PlayTrackingHelper {

/// The lobby's Play button.
void Play();
/// The boosters are chosen.
void PlayNow(PlayNowState state);

/// When `Play` and `PlayNow` were last called: "1798012800000:1798012805000". Later events name
/// these times, so that they can be traced back.
std::string GetFunnels();

}  // namespace PlayTrackingHelper

}  // namespace Glintara::Tracking
