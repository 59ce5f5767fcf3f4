#pragma once

#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"

namespace Glintara::Views::Popup {

/// The message box that all screens share. So far its buttons only close it.
class InfoPopup final : public Qtr::Popups::PopupBase {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Button> _later;
  Engine::Ref<Engine::Button> _action;
  Engine::Ref<Engine::Button> _close;
};

}  // namespace Glintara::Views::Popup
