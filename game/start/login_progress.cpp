/*
 * Draws the progress by filling an image.
 */
#include "game/start/login_progress.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Login {

using namespace Engine;

const LayoutTag<LoginProgress> Tag("LoginProgress");

void LoginProgress::SetProgress(float progress) {
  // Clamped, so 1.2 fills it whole and -0.1 leaves it empty.
  _fill->SetFillAmount(std::clamp(progress, 0.0f, 1.0f));
}

}  // namespace Glintara::Views::Login
