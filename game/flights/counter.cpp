#include "game/flights/counter.h"

#include <utility>

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "game/systems/user_ui_system.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<Counter> Tag("Counter");

void Counter::Bind(Fields& fields) {
  fields.Value("of", _of, {{"Coin", EEffectType::Coin}, {"Trophy", EEffectType::Trophy}});
  fields.Child("Icon", _icon);
  fields.Child("Count", _count);
}

void Counter::OnEnable() {
  _count->SetText([this] { return CountText(); });
  UntilDisabled() +=
      Pennoro::Core::Signals::SignalBus::Get<Config::UserUIChangeSignal>().AddListener(
          [this](EEffectType changed) {
            if (changed == _of) Follow();
          });
}

std::string Counter::CountText() const {
  const auto& shown = Systems::UserUISystem::Current();
  return Qtr::Utils::TextUtils::FormatCount(_of == EEffectType::Coin ? shown.Coin()
                                                                     : shown.Trophy());
}

void Counter::Follow() {
  if (CountText() == _count->GetText()) return;
  _count->SetText([this] { return CountText(); });
  _icon->SetScale(1.15f);
  _hop = Tween::Scale(*_icon, 1, 0.15s);
}

}  // namespace Glintara::Views
