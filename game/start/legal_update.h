#pragma once

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"
#include "game/protocol/web/login_records.h"

namespace Glintara::Views::Popup {

/// The player can only accept the terms.
enum class LegalAnswer { Accept };

/// New terms, which the player can read, and has to accept.
class LegalUpdate final : public Qtr::Popups::PopupWithAnswer<LegalAnswer> {
 public:
  /// Shows all as the server has written it.
  void SetData(const Network::Rest::Response::WebLoginResponse& terms);

 protected:
  void OnEnable() override;

 private:
  Network::Rest::Response::WebLoginResponse _terms;
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Text> _message = Child("Message");
  Engine::Ref<Engine::Text> _pp_text = Child("PrivacyPolicy/Label");
  Engine::Ref<Engine::Text> _tos_text = Child("Terms/Label");
  Engine::Ref<Engine::Text> _accept_text = Child("Accept/Label");
  Engine::Ref<Engine::Button> _pp = Child("PrivacyPolicy");
  Engine::Ref<Engine::Button> _tos = Child("Terms");
  Engine::Ref<Engine::Button> _accept = Child("Accept");
};

}  // namespace Glintara::Views::Popup
