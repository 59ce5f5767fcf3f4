#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"

namespace Qtr::Systems::SceneLoading::Transitions {

/// Covers the screen with its picture "Image" while scenes change. It is on a canvas above theirs,
/// which isn't active otherwise.
class SceneTransitionBase : public Engine::Component {
 public:
  Engine::Tween Show() { return Cover(1, _in_duration).SetEase(_in_ease); }
  Engine::Tween Hide() { return Cover(0, _out_duration).SetEase(_out_ease); }

 protected:
  void Bind(Engine::Fields& fields) override;
  /// From 0, where nothing is covered, to 1.
  virtual Engine::Tween Cover(float part, Engine::Seconds duration) = 0;

  Engine::Image& Picture() const { return *_image; }

 private:
  Engine::Ref<Engine::Image> _image = Child("Image");
  Engine::Seconds _in_duration{0.36};
  Engine::Ease _in_ease = Engine::Ease::InQuad;
  Engine::Seconds _out_duration{0.36};
  Engine::Ease _out_ease = Engine::Ease::OutQuad;
};

}  // namespace Qtr::Systems::SceneLoading::Transitions
