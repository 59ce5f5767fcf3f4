#pragma once

#include "engine/runtime/task.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "services/accounts/identity/authentication_method.h"

namespace Glintara::Views::Login {

/// The login screen. It signs guests in by itself, unless the player has logged out or the last
/// login has failed.
class LoginController final : public Engine::Component {
 public:
  /// The preference that says that the player has to choose how to log in.
  static constexpr auto LoggedOutKey = "LoggedOutKey";

 protected:
  void OnEnable() override;
  void OnStart() override;

 private:
  using Method = Qorvel::Qdk::Services::Identity::AuthenticationMethod;

  Engine::Task<> LogInAsGuest();
  void LogIn(Method method);
  static Engine::Task<> OpenFeedback();
  /// Shows the buttons, or the progress in their place.
  void ShowButtons(bool are_shown);

  Engine::Ref<Engine::Button> _guest = Child("Guest");
  Engine::Ref<Engine::Button> _facebook = Child("Facebook");
  Engine::Ref<Engine::Button> _apple = Child("Apple");
  Engine::Ref<Engine::Button> _feedback = Child("Feedback");
  Engine::Ref<Engine::Object> _progress = Child("Progress");
  Engine::Ref<Engine::Image> _progress_fill = Child("Progress/Fill");
};

}  // namespace Glintara::Views::Login
