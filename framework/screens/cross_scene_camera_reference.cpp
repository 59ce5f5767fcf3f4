#include <string>

#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/stage.h"

namespace Qtr::Common {

using namespace Engine;

namespace {

/// Lets the canvas of its object show what a camera of another scene sees:
/// `<Canvas with="CrossSceneCameraReference" camera="board-camera">`, where the camera's element
/// has that `id`.
class CrossSceneCameraReference final : public Component {
 protected:
  void Bind(Fields& fields) override { fields.Value("camera", _camera); }

  void OnCreate() override {
    const Object* object = Stage::Current().Find(_camera);
    Camera* camera = object ? object->Get<Camera>() : nullptr;
    if (auto* canvas = Owner().Get<Canvas>(); canvas && camera) canvas->SetCamera(camera);
  }

 private:
  std::string _camera;
};

const LayoutTag<CrossSceneCameraReference> Tag("CrossSceneCameraReference");

}  // namespace

}  // namespace Qtr::Common
