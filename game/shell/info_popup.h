#pragma once

#include <functional>
#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

/// A picture above the message of a box without buttons.
enum class InfoSign {
  None,
  Waiting,
  /// The player can't go on.
  Stop
};

/// What a message box says.
struct InfoPopupData {
  std::string Title;
  std::string Description;
  /// Without one, there is no action button.
  std::string ActionButtonText;
  /// What the action button does while the box stays. Without it, the button closes the box.
  std::function<void()> Action;
  bool HasCloseButton = true;
  InfoSign Sign = InfoSign::None;
};

enum class InfoAnswer { Action, Close };

/// The message box that all screens share.
class InfoPopup final : public Qtr::Popups::PopupWithAnswer<InfoAnswer> {
 public:
  void SetData(const InfoPopupData& data);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Object> _well = Child("Well");
  Engine::Vector2 _well_without_action;
  Engine::Ref<Engine::Text> _message = Child("Message");
  Engine::Ref<Engine::Object> _waiting = Child("Waiting");
  Engine::Ref<Engine::Object> _stop = Child("Stop");
  Engine::Ref<Engine::Text> _action_text = Child("ActionText");
  Engine::Ref<Engine::Button> _action = Child("Action");
  Engine::Ref<Engine::Button> _close = Child("Close");
  std::function<void()> _on_action;
};

/// Opens the message box. If it has to wait, then only for the popup that is open now.
Engine::Task<Engine::Ref<InfoPopup>> ShowInfo(InfoPopupData data,
                                              Qtr::Popups::StackingOptions stacking = {},
                                              std::stop_token end = {});

}  // namespace Glintara::Views::Popup
