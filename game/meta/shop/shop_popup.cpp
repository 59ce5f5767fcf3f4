#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"

namespace Glintara::Views::Popup {

using namespace Engine;

namespace {

/// "Popup - Shop" is the shop for players who lack coins, wherever they are.
class ShopPopup final : public Qtr::Popups::PopupBase {
 protected:
  void Bind(Fields& fields) override { fields.Child("Close", _close); }

  void OnEnable() override {
    UntilDisabled() += _close->OnClick([this] { Dismiss(); });
  }

 private:
  Ref<Button> _close;
};

const LayoutTag<ShopPopup> Tag("ShopPopup");

}  // namespace

}  // namespace Glintara::Views::Popup
