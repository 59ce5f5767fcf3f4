/*
 * Moves three things during the search for a rival: a line of text with running dots, an object
 * that travels in a circle, and a hint that changes from one search to the next. The three
 * components share no state, and each works on its own owner object. Listeners and tweens begun in
 * OnEnable are handed to UntilDisabled(), so they last no longer than the component stays enabled.
 */
#include <cmath>
#include <numbers>
#include <string>

#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "game/shell/signals/match_signals.h"
#include "game/systems/challenge_system.h"

/// What moves and changes while a rival is looked for.
namespace Glintara::Views::MatchMake {

using namespace Engine;
using namespace std::chrono_literals;

namespace {

/// The text that says that a rival is looked for, or that a friend's answer is awaited. Its moving
/// dots show that the wait goes on.
class OpponentSearchingTextView final : public Component {
 protected:
  void OnEnable() override {
    UntilDisabled() +=
        Pennoro::Core::Signals::SignalBus::Get<Config::MatchFoundSignal>().AddListener(
            [this] { Owner().SetActive(false); });
  }

  void OnStart() override { CountDots(); }

 private:
  // The wording is chosen once, before the loop. The loop has no end of its own.
  Task<> CountDots() {
    const std::string text = Texts::Current().Get(
        Systems::ChallengeSystem::Current().ChallengeActive() ? "Lobby/wait_for_friend"
                                                              : "Lobby/search_opponent");
    for (int count = 0;; ++count) {
      // Counts 0, 1, 2, 3 give one, two, three and again one dot. Each round starts from the bare
      // text, so dots don't pile up.
      Owner().Get<Text>()->SetText(text + std::string(count % 3 + 1, '.'));
      co_await Delay(0.5s);
    }
  }
};

/// Circles over the place of the rival, always upright.
class MagnifyingGlassView final : public Component {
 protected:
  void OnEnable() override {
    constexpr float Radius = 50;
    constexpr float FullTurn = 2 * std::numbers::pi_v<float>;
    UntilDisabled() += Tween::Value(0, FullTurn, 2.4s,
                                    [this](float angle) {
                                      // Only the position changes, which keeps the picture
                                      // upright. Angle 0 gives (50, 0) and a quarter turn (0,
                                      // -50). A full turn ends where it began, so the endless loop
                                      // doesn't jump.
                                      Owner().SetAnchoredPosition(
                                          {Radius * std::cos(angle), -Radius * std::sin(angle)});
                                    })
                           .SetEase(Ease::Linear)
                           .SetLoops(Tween::Endless);
  }
};

/// Another hint at each search.
class FooterHintController final : public Component {
 protected:
  void Bind(Fields& fields) override { fields.Value("hints", _hints); }

  void OnEnable() override {
    constexpr auto FooterHintIndexKey = "FooterHintIndex";
    Qorvel::Core::Util::Preferences preferences;
    const int index = preferences.GetInt(FooterHintIndexKey);
    // The stored number just grows; the remainder is taken when it is read. With three hints, 0,
    // 1, 2, 3 show hints 1, 2, 3, 1.
    preferences.SetInt(FooterHintIndexKey, index + 1);
    Owner().Get<Text>()->SetText(
        Texts::Current().Get(Qorvel::Core::Format("Lobby/footer_hint_{0}", index % _hints + 1)));
  }

 private:
  // Divisor in OnEnable, so the layout must give at least 1. With this default, hint 1 is shown
  // each time.
  int _hints = 1;
};

const LayoutTag<OpponentSearchingTextView> TextTag("OpponentSearchingTextView");
const LayoutTag<MagnifyingGlassView> GlassTag("MagnifyingGlassView");
const LayoutTag<FooterHintController> HintTag("FooterHintController");

}  // namespace

}  // namespace Glintara::Views::MatchMake
