#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

/// All as the server has written it.
struct LegalUpdatePopupData {
  std::string Title;
  std::string Message;
  std::string TosText;
  std::string TosUrl;
  std::string PpText;
  std::string PpUrl;
  std::string AcceptText;
};

/// The player can only accept the terms.
enum class LegalAnswer { Accept };

/// New terms, which the player can read, and has to accept.
class LegalUpdate final : public Qtr::Popups::PopupWithAnswer<LegalAnswer> {
 public:
  void SetData(const LegalUpdatePopupData& data);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  LegalUpdatePopupData _data;
  Engine::Ref<Engine::Text> _title;
  Engine::Ref<Engine::Text> _message;
  Engine::Ref<Engine::Text> _pp_text;
  Engine::Ref<Engine::Text> _tos_text;
  Engine::Ref<Engine::Text> _accept_text;
  Engine::Ref<Engine::Button> _pp;
  Engine::Ref<Engine::Button> _tos;
  Engine::Ref<Engine::Button> _accept;
};

}  // namespace Glintara::Views::Popup
