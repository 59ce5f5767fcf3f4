#pragma once

#include <vector>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/ref.h"
#include "framework/screens/popup_base.h"

namespace Glintara::Views::League {

/// "Popup - LeagueTutorial" tells the rules of the leagues, one after the other.
class LeagueTutorial final : public Qtr::Popups::PopupBase {
 public:
  void SetData(bool is_from_lobby);

 protected:
  void OnStart() override;

 private:
  bool _is_from_lobby = true;
  Engine::Ref<Engine::Image> _plaque = Child("Plaque");
  std::vector<Engine::Ref<Engine::CanvasGroup>> _rules = Child("Rules");
};

}  // namespace Glintara::Views::League
