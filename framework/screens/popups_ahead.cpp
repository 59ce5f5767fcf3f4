#include <string_view>
#include <vector>

#include "engine/runtime/plain_text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touches.h"
#include "framework/screens/popup_system.h"

namespace Qtr::Popups {

using namespace Engine;

namespace {

/// Makes the pictures of popups that players may open from here, so that these come at once. It
/// does so while nobody touches the screen, one popup after the other.
///
///     <Object with="PopupsAhead" popups="Popup - Settings, Popup - Shop"/>
class PopupsAhead final : public Component {
 protected:
  void Bind(Fields& fields) override {
    const std::string popups = fields.Text("popups").value_or("");
    for (std::string_view rest = popups; !rest.empty();) {
      _popups.emplace_back(Trimmed(TakeUntil(rest, ",")));
    }
  }

  void OnStart() override { PrepareAll(); }

 private:
  Task<> PrepareAll() {
    constexpr Seconds Rest{1};
    for (const Template& popup : _popups) {
      Seconds rest{0};
      while (rest < Rest) {
        co_await NextFrame();
        const bool is_resting = Touches::Current().Count() == 0;
        rest = is_resting ? rest + Clock::Current().DeltaTime() : Seconds{0};
      }
      co_await PopupSystem::Current().Prepare(popup);
    }
  }

  std::vector<Template> _popups;
};

const LayoutTag<PopupsAhead> Tag("PopupsAhead");

}  // namespace

}  // namespace Qtr::Popups
