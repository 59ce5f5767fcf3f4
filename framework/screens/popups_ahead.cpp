#include "framework/screens/popups_ahead.h"

#include <string_view>

#include "engine/runtime/plain_text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/touches.h"
#include "framework/screens/popup_system.h"

namespace Qtr::Popups {

using namespace Engine;

const LayoutTag<PopupsAhead> Tag("PopupsAhead");

void PopupsAhead::Bind(Fields& fields) {
  const std::string popups = fields.Text("popups").value_or("");
  for (std::string_view rest = popups; !rest.empty();) {
    _popups.emplace_back(Trimmed(TakeUntil(rest, ",")));
  }
}

Task<> PopupsAhead::PrepareAll() {
  constexpr Seconds Rest{1};
  for (const Template& popup : _popups) {
    Seconds rest{0};
    while (rest < Rest) {
      co_await NextFrame();
      if (!IsAlive()) co_return;
      const bool is_resting = Touches::Current().Count() == 0;
      rest = is_resting ? rest + Clock::Current().DeltaTime() : Seconds{0};
    }
    co_await PopupSystem::Current().Prepare(popup);
    if (!IsAlive()) co_return;
  }
}

}  // namespace Qtr::Popups
