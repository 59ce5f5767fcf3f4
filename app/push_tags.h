#pragma once

namespace Glintara {

// What the push service knows of the player. It is off unless the configuration names it.

/// Whether they want notifications, as in the settings.
void SetPushWanted();
void SetPushUser();
void SendPushTags();

}  // namespace Glintara
