#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/overlay.h"

namespace Qtr::Popups {

/// The canvas that popups lie on, with a dark overlay between them and a loading indicator above.
/// It is off while there is nothing to see.
class PopupsController final : public Engine::Component {
 public:
  Engine::Object& Container() const { return *_container; }

  void ShowLoader();
  void HideLoader();

  /// While the canvas is shielded, touches reach neither the popups nor the game.
  void SetShielded(bool is_shielded);

  /// Makes the overlay clear again, and leaves a copy that fades out: in front, unless it is moved.
  Engine::Object& LeaveOverlay();
  /// Puts the overlay above all open popups, and fades it from its present colour to the new one.
  void ShowOverlay(const Overlay& overlay);
  /// Fades the overlay out, which no longer keeps touches from the game. Popups stay as they are.
  void FadeOverlay();
  /// The same, and then switches the canvas off, unless something is shown again before.
  void HideOverlay();

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnCreate() override;

 private:
  void SetCanvasEnabled(bool is_enabled);

  Engine::Ref<Engine::Object> _container = Child("Container");
  Engine::Ref<Engine::Image> _overlay = Child("Container/Overlay");
  Engine::Ref<Engine::Object> _loader = Child("Loader");
  Engine::Ref<Engine::Object> _shield = Child("Shield");
  Engine::Seconds _overlay_duration{0.36};
  Engine::Tween _fade;
};

}  // namespace Qtr::Popups
