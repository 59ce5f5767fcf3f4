#include "framework/screens/cross_scene_camera_reference.h"

#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/stage.h"

namespace Qtr::Common {

using namespace Engine;

const LayoutTag<CrossSceneCameraReference> Tag("CrossSceneCameraReference");

void CrossSceneCameraReference::Bind(Fields& fields) {
  fields.Value("camera", _camera);
}

void CrossSceneCameraReference::OnCreate() {
  const Object* object = Stage::Current().Find(_camera);
  Camera* camera = object ? object->Get<Camera>() : nullptr;
  if (auto* canvas = Owner().Get<Canvas>(); canvas && camera) canvas->SetCamera(camera);
}

}  // namespace Qtr::Common
