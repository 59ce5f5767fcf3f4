#pragma once

#include <string>

#include "engine/stage/objects/component.h"

namespace Qtr::Common {

/// Lets the canvas of its object show what a camera of another scene sees:
/// `<Canvas with="CrossSceneCameraReference" camera="board-camera">`, where the camera's element
/// has that `id`.
class CrossSceneCameraReference final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnCreate() override;

 private:
  std::string _camera;
};

}  // namespace Qtr::Common
