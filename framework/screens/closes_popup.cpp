#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"

namespace Qtr::Popups {

using namespace Engine;

namespace {

/// A button that closes its popup: `<CloseButton name="Close" with="ClosesPopup"/>`.
class ClosesPopup final : public Component {
 protected:
  void OnEnable() override {
    UntilDisabled() +=
        Owner().Get<Button>()->OnClick([this] { Owner().GetInParents<PopupBase>()->Dismiss(); });
  }
};

const LayoutTag<ClosesPopup> Tag("ClosesPopup");
/// For popups that need no code of their own.
const LayoutTag<PopupBase> PopupTag("Popup");

}  // namespace

}  // namespace Qtr::Popups
