#pragma once

#include <vector>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/text_field.h"
#include "framework/display/screenshot_utils.h"
#include "framework/screens/popup_base.h"
#include "game/shell/tooltip.h"

namespace Glintara::Views::Popup {

struct FeedbackPopupData {
  /// The player isn't signed in.
  bool IsAnonymous = false;
  /// What the player saw; may be missing.
  Qtr::Utils::ScreenshotUtils::Screenshot Screenshot;
};

/// "Popup - Feedback" is the form in which players write to us.
class Feedback final : public Qtr::Popups::PopupBase {
 public:
  void SetData(const FeedbackPopupData& data) { _data = data; }

 protected:
  void OnEnable() override;

 private:
  void Choose(std::size_t category);
  void ValidateForm();
  Engine::Task<> Send();

  FeedbackPopupData _data;
  std::size_t _category = 0;
  Engine::Ref<Engine::TextField> _email = Child("Email");
  /// While only the address is wrong. Where nothing is written yet, nothing is wrong.
  Engine::Ref<Engine::Object> _email_hint = Child("EmailHint");
  Engine::Ref<Engine::TextField> _message = Child("Message");
  Engine::Ref<Engine::Button> _category_field = Child("Category");
  Engine::Ref<Engine::Text> _category_text = Child("Category/Text");
  Engine::Ref<Engine::Object> _list = Child("List");
  std::vector<Engine::Ref<Engine::Button>> _categories = Child("List/Categories");
  Engine::Ref<Engine::Button> _hint = Child("Hint");
  Engine::Ref<UI::Tooltip> _tooltip = Child("Tooltip");
  Engine::Ref<Engine::Button> _send = Child("Send");
};

}  // namespace Glintara::Views::Popup
