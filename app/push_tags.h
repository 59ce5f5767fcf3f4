#pragma once

namespace Glintara {

// What the push service knows of the player. It is off unless the configuration names it.

void SetPushUser();
void SendPushTags();

}  // namespace Glintara
