#include <cmath>
#include <cstdint>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/tooltip.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Data::StreakModel;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// How many matches the player has won in a row, and how long that still doubles the rewards. A tap
/// explains it.
class StreakView final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Flame", _flame);
    fields.Child("Count", _count);
    fields.Child("Fill", _fill);
    fields.Child("State", _state);
    fields.Child("Tooltip", _tooltip);
  }

  void OnEnable() override {
    Show();
    UntilDisabled() +=
        SignalBus::Get<Config::StreakModeUpdateSignal>().AddListener([this] { Show(); });
    UntilDisabled() += Owner().Get<Button>()->OnClick([this] { _tooltip->Show(); });
  }

  void OnUpdate() override {
    if (SecondsLeft() != _shown_seconds) ShowState();
  }

 private:
  static std::int64_t SecondsLeft() {
    return static_cast<std::int64_t>(
        std::ceil(StreakModel::Current().RemainingSecondsForEndOfStreak().count()));
  }

  void Show() {
    const auto& streak = StreakModel::Current();
    _count->SetText(Qorvel::Core::Format("×{0}", streak.CurrentStreakProgress()));
    _fill->SetFillAmount(streak.CurrentStreakProgressRatio());
    ShowState();
  }

  void ShowState() {
    constexpr auto Unlit = Color::FromHex(0x8C7FC8);
    const auto& streak = StreakModel::Current();
    _flame->SetColor(streak.IsStreakActive() ? Color() : Unlit);
    _shown_seconds = SecondsLeft();
    if (_shown_seconds > 0) {
      _state->SetText(Qtr::Utils::TextUtils::FormatTime(_shown_seconds, false));
    } else {
      _state->SetKey(streak.IsStreakModeOn() ? "Lobby/streak_on" : "Lobby/streak_off");
    }
  }

  Ref<Image> _flame;
  Ref<Text> _count;
  Ref<Image> _fill;
  Ref<Text> _state;
  Ref<UI::Tooltip> _tooltip;
  std::int64_t _shown_seconds = 0;
};

const LayoutTag<StreakView> Tag("StreakView");

}  // namespace

}  // namespace Glintara::Views::Lobby
