#pragma once

#include <cstdint>
#include <functional>
#include <stop_token>
#include <string>
#include <utility>

#include "engine/runtime/listeners.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"

namespace Glintara::Views::Popup {

enum class ChallengeAnswer { Accept, Deny };

struct ChallengePopupData {
  std::string Name;  // of the friend who wants to play
  std::int64_t UserId = 0;
  std::stop_token IsOver;
};

/// "Popup - Challenge" asks whether the player takes a friend's challenge. It stays until the
/// challenge is over, because the game server has heard the answer, or for another reason.
class Challenge final : public Qtr::Popups::PopupBase {
 public:
  void SetData(const ChallengePopupData& data);

  /// Called again when the server hasn't replied and the player taps once more.
  Engine::Handle OnAnswer(std::function<void(ChallengeAnswer)> listener) {
    return _answered.Add(std::move(listener));
  }

 protected:
  void OnEnable() override;

 private:
  void Answer(ChallengeAnswer answer);
  void SetAnswerable(bool is_answerable);

  Engine::Ref<Engine::Text> _name = Child("Name");
  Engine::Ref<Engine::Text> _dialogue = Child("Dialogue");
  Engine::Ref<Engine::Button> _accept = Child("Accept");
  Engine::Ref<Engine::Button> _decline = Child("Decline");
  Engine::Ref<Engine::Object> _waiting = Child("Waiting");
  Engine::Listeners<ChallengeAnswer> _answered;
  Engine::Handle _pause;
};

}  // namespace Glintara::Views::Popup
