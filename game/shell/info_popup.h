#pragma once

#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

enum class InfoAnswer { Later, Action };

/// The message box that all screens share. Its closing button gives no answer.
class InfoPopup final : public Qtr::Popups::PopupWithAnswer<InfoAnswer> {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Button> _later;
  Engine::Ref<Engine::Button> _action;
  Engine::Ref<Engine::Button> _close;
};

}  // namespace Glintara::Views::Popup
