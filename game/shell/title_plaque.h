#pragma once

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara {

/// The plaque of a panel's title is as wide as the text in it needs.
class TitlePlaque final : public Engine::Component {
 protected:
  void OnCreate() override;
  void OnLayout() override;

 private:
  Engine::Ref<Engine::Text> _title;
};

}  // namespace Glintara
