#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara {

/// The meter of the login screen. Nobody signs in yet: it only fills up.
class LoginMeter final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnStart() override;

 private:
  Engine::Ref<Engine::Image> _fill;
};

}  // namespace Glintara
