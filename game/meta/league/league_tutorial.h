#pragma once

#include <vector>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/ref.h"
#include "framework/screens/popup_base.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

struct LeagueTutorialPopupData {
  Data::ELeague UserCurrentLeague{};
  bool IsFromLobby = true;
};

/// "Popup - LeagueTutorial" tells the rules of the leagues, one after the other.
class LeagueTutorial final : public Qtr::Popups::PopupBase {
 public:
  void SetData(const LeagueTutorialPopupData& data);

 protected:
  void OnStart() override;

 private:
  LeagueTutorialPopupData _data;
  Engine::Ref<Engine::Image> _plaque = Child("Plaque");
  std::vector<Engine::Ref<Engine::CanvasGroup>> _rules = Child("Rules");
};

}  // namespace Glintara::Views::League
