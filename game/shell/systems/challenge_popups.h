#pragma once

#include <cstdint>
#include <string>

#include "framework/screens/popup_with_answer.h"

/// What the game asks around a challenge. The popups themselves belong to the lobby.
namespace Glintara::Views::Popup {

enum class ChallengeAnswer { Accept, Deny };

struct ChallengePopupData {
  std::string Name;  // of the friend who wants to play
  std::int64_t UserId = 0;
};

/// "Popup - Challenge" asks whether the player takes a challenge.
class ChallengePopupBase : public Qtr::Popups::PopupWithAnswer<ChallengeAnswer> {
 public:
  virtual void SetData(const ChallengePopupData& data) = 0;
};

enum class BoosterSelectionAnswer { Play, Exit };

/// "Popup - Booster Selection" lets the player choose boosters before a match.
using BoosterSelectionBase = Qtr::Popups::PopupWithAnswer<BoosterSelectionAnswer>;

}  // namespace Glintara::Views::Popup
