#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::Login {

/// How far the login has come.
class LoginProgress final : public Engine::Component {
 public:
  /// From 0 to 1.
  void SetProgress(float progress);

 private:
  Engine::Ref<Engine::Image> _fill = Child("Fill");
};

}  // namespace Glintara::Views::Login
