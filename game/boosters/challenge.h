#pragma once

#include <cstdint>
#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

enum class ChallengeAnswer { Accept, Deny };

struct ChallengePopupData {
  std::string Name;  // of the friend who wants to play
  std::int64_t UserId = 0;
};

/// "Popup - Challenge" asks whether the player takes a friend's challenge.
class Challenge final : public Qtr::Popups::PopupWithAnswer<ChallengeAnswer> {
 public:
  void SetData(const ChallengePopupData& data);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Text> _name;
  Engine::Ref<Engine::Text> _dialogue;
  Engine::Ref<Engine::Button> _accept;
  Engine::Ref<Engine::Button> _decline;
};

}  // namespace Glintara::Views::Popup
