#pragma once

namespace Glintara::Systems {

// What the push service knows of the player. It is off unless the configuration names it.

/// Whether they want notifications, as in the settings.
void SetPushWanted();
void SetPushUser();
/// What they have, once the game server has said it.
void SendPushTags();

}  // namespace Glintara::Systems
