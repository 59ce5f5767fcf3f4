#pragma once

#include <vector>

#include "engine/runtime/task.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/template.h"

namespace Qtr::Popups {

/// Makes the pictures of popups that players may open from here, so that these come at once. It
/// does so while nobody touches the screen, one popup after the other.
///
///     <Object with="PopupsAhead" popups="Popup - Settings, Popup - Shop"/>
class PopupsAhead final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnStart() override { PrepareAll(); }

 private:
  Engine::Task<> PrepareAll();

  std::vector<Engine::Template> _popups;
};

}  // namespace Qtr::Popups
