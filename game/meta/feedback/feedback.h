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
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  void Choose(std::size_t category);
  void ValidateForm();
  Engine::Task<> Send();

  FeedbackPopupData _data;
  std::size_t _category = 0;
  Engine::Ref<Engine::TextField> _email;
  Engine::Ref<Engine::Object> _email_hint;  // while only the address is missing
  Engine::Ref<Engine::TextField> _message;
  Engine::Ref<Engine::Button> _category_field;
  Engine::Ref<Engine::Text> _category_text;
  Engine::Ref<Engine::Object> _list;
  std::vector<Engine::Ref<Engine::Button>> _categories;
  Engine::Ref<Engine::Button> _hint;
  Engine::Ref<UI::Tooltip> _tooltip;
  Engine::Ref<Engine::Button> _send;
};

}  // namespace Glintara::Views::Popup
