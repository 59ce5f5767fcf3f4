/*
 * Opens the bubble by growing and fading it in, and closes it the opposite way, with _motion
 * keeping the sequence of whichever came last.
 */
#include "game/lobby/speech_bubble.h"

#include <utility>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<SpeechBubble> Tag("SpeechBubble");

void SpeechBubble::Say(std::string words) {
  _words->SetText(std::move(words));
  Owner().SetActive(true);
  // Each opening starts from half size and no opacity, even if the bubble is already open.
  Owner().SetScale(0.5f);
  auto& group = *Owner().Get<CanvasGroup>();
  group.SetAlpha(0);
  _motion = Sequence()
                .Append(Tween::Scale(Owner(), 1, 0.25s).SetEase(Ease::OutBack))
                .Join(Tween::Fade(group, 1, 0.25s));
}

void SpeechBubble::Hush() {
  // The object is switched off after both tweens have ended, so the closing stays visible.
  _motion = Sequence()
                .Append(Tween::Scale(Owner(), 0.5f, 0.25s).SetEase(Ease::InBack))
                .Join(Tween::Fade(*Owner().Get<CanvasGroup>(), 0, 0.25s))
                .Call([this] { Owner().SetActive(false); })
                .LinkTo(*this);
}

}  // namespace Glintara::Views::Lobby
