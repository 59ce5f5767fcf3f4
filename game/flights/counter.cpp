/*
 * Shows a count of coins or trophies and follows it as it changes. Bind chooses which of the two,
 * OnEnable sets the text and listens for changes, and Follow renews the text and makes the icon
 * hop. The number is read from UserUISystem each time; the signal just says what kind has changed.
 */
#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/user_ui_system.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;

namespace {

/// Shows how many coins or trophies the player has: `<CoinCounter/>`, `<TrophyCounter/>`. It grows,
/// and hops, as others arrive.
class Counter final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Value("of", _of, {{"Coin", EEffectType::Coin}, {"Trophy", EEffectType::Trophy}});
  }

  void OnEnable() override {
    _count->SetText([this] { return CountText(); });
    UntilDisabled() +=
        Pennoro::Core::Signals::SignalBus::Get<Config::UserUIChangeSignal>().AddListener(
            [this](EEffectType changed) {
              // The signal comes for other kinds as well.
              if (changed == _of) Follow();
            });
  }

 private:
  std::string CountText() const {
    const auto& shown = Systems::UserUISystem::Current();
    return Qtr::Utils::TextUtils::FormatCount(_of == EEffectType::Coin ? shown.Coin()
                                                                       : shown.Trophy());
  }

  void Follow() {
    // Compares the texts as formatted, so a change that can't be seen in them causes no hop.
    if (CountText() == _count->GetText()) return;
    _count->SetText([this] { return CountText(); });
    // The icon jumps to 1.15 at once and shrinks back to 1, so a hop in the middle of another
    // starts at full size again.
    _icon->SetScale(1.15f);
    _hop = Tween::Scale(*_icon, 1, 0.15s);
  }

  EEffectType _of = EEffectType::Coin;
  Ref<Object> _icon = Child("Icon");
  Ref<Text> _count = Child("Count");
  Handle _hop;
};

const LayoutTag<Counter> Tag("Counter");

}  // namespace

}  // namespace Glintara::Views
