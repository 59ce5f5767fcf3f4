/*
 * Stays neutral until LobbyTasksCompleteSignal or StreakModeUpdateSignal arrives, then follows
 * StreakModel. Show runs on those signals and moves the bar, while ShowState sets the colour and
 * the texts. OnUpdate calls ShowState again when the whole seconds left have changed. _is_known
 * gates that, so the countdown can't write over the neutral state.
 */
#include <cmath>
#include <cstdint>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/tooltip.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using Data::StreakModel;
using Pennoro::Core::Signals::SignalBus;

namespace {

constexpr auto Unlit = Color::FromHex(0x8C7FC8);

/// How many matches the player has won in a row, or that rewards are doubled, and for how long. A
/// tap explains it.
class StreakView final : public Component {
 protected:
  /// Shows no streak until the lobby has told its news.
  void OnEnable() override {
    // A view that is enabled again starts over and waits for the next signal.
    _is_known = false;
    _flame->SetColor(Unlit);
    _fill->SetFillAmount(0);
    _count->SetText("");
    _state->SetKey("Lobby/streak_off");
    const auto show = [this] { Show(); };
    UntilDisabled() += SignalBus::Get<Config::LobbyTasksCompleteSignal>().AddListener(show);
    UntilDisabled() += SignalBus::Get<Config::StreakModeUpdateSignal>().AddListener(show);
    UntilDisabled() += Owner().Get<Button>()->OnClick([this] { _tooltip->Show(); });
  }

  void OnUpdate() override {
    // Checked on every update, so the texts are rebuilt only when the seconds differ from those on
    // screen. The step from 1 to 0 also passes here and puts the state text in place of the time.
    if (_is_known && SecondsLeft() != _shown_seconds) ShowState();
  }

 private:
  static std::int64_t SecondsLeft() {
    // Rounding up keeps a started second on screen: 0.2 seconds left count as 1, and 0 is reached
    // only when the time is over.
    return static_cast<std::int64_t>(
        std::ceil(StreakModel::Current().RemainingSecondsForEndOfStreak().count()));
  }

  void Show() {
    const auto& streak = StreakModel::Current();
    _is_known = true;
    _filling = Tween::Fill(*_fill, streak.CurrentStreakProgressRatio(), 0.4s);
    ShowState();
  }

  void ShowState() {
    const auto& streak = StreakModel::Current();
    const bool is_active = streak.IsStreakActive();
    _flame->SetColor(is_active ? Color() : Unlit);
    _count->SetText(is_active ? "×2"
                              : Qorvel::Core::Format("{0}/{1}", streak.CurrentStreakProgress(),
                                                     StreakModel::MaxStreakCount));
    _shown_seconds = SecondsLeft();
    // Once no time is left, or none was running, the text depends on the mode alone.
    if (_shown_seconds > 0) {
      _state->SetText(Qtr::Utils::TextUtils::FormatTime(_shown_seconds, false));
    } else {
      _state->SetKey(streak.IsStreakModeOn() ? "Lobby/streak_on" : "Lobby/streak_off");
    }
  }

  Ref<Image> _flame = Child("Flame");
  Ref<Text> _count = Child("Count");
  Ref<Image> _fill = Child("Fill");
  Ref<Text> _state = Child("State");
  Ref<UI::Tooltip> _tooltip = Child("Tooltip");
  bool _is_known = false;
  std::int64_t _shown_seconds = 0;
  Handle _filling;
};

const LayoutTag<StreakView> Tag("StreakView");

}  // namespace

}  // namespace Glintara::Views::Lobby
