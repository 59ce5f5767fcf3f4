#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

enum class AccountChoice { Keep, Switch };

/// A login belongs to another account: does the player want that one, or the current one?
class RecoverAccount final : public Qtr::Popups::PopupWithAnswer<AccountChoice> {
 public:
  /// `other_id` is the player id of the other account; may be empty.
  void SetData(const std::string& other_id);

 protected:
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Text> _message = Child("Message");
  Engine::Ref<Engine::Button> _switch = Child("Switch");
  Engine::Ref<Engine::Button> _keep = Child("Keep");
  Engine::Ref<Engine::Button> _close = Child("Close");
};

}  // namespace Glintara::Views::Popup
