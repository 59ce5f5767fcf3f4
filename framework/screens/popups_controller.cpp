/*
 * Turns one canvas on for the loader, the shield or the overlay, and off again once an overlay has
 * faded away. The overlay's fades share one tween handle, and showing or fading kills the previous
 * tween first, so an older fade can't switch the canvas off under a new overlay.
 */
#include "framework/screens/popups_controller.h"

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Qtr::Popups {

using namespace Engine;

const LayoutTag<PopupsController> Tag("PopupsController");

void PopupsController::Bind(Fields& fields) {
  fields.Value("overlay-duration", _overlay_duration);
}

void PopupsController::OnCreate() {
  SetCanvasEnabled(false);
  _overlay->SetAlpha(0);
}

void PopupsController::SetCanvasEnabled(bool is_enabled) {
  Owner().Get<Canvas>()->SetEnabled(is_enabled);
}

void PopupsController::ShowLoader() {
  SetCanvasEnabled(true);
  _loader->SetActive(true);
}

void PopupsController::HideLoader() {
  _loader->SetActive(false);
}

void PopupsController::SetShielded(bool is_shielded) {
  if (is_shielded) SetCanvasEnabled(true);
  _shield->SetActive(is_shielded);
}

Object& PopupsController::LeaveOverlay() {
  // The copy takes the overlay's present placement and colour before the original turns clear, so
  // the picture doesn't jump even in mid-fade.
  Object& left = _container->AddChild("FormerOverlay");
  left.SetPlacement(_overlay->Owner().GetPlacement());
  auto& image = left.Add<Image>();
  image.SetColor(_overlay->GetColor());
  image.SetTouchable(false);
  Tween::Fade(image, 0, _overlay_duration).SetEase(Ease::Linear).OnComplete([&left] {
    left.Destroy();
  });
  _overlay->SetAlpha(0);
  return left;
}

void PopupsController::ShowOverlay(const Overlay& overlay) {
  _fade.Kill();
  SetCanvasEnabled(true);
  _overlay->Owner().MoveToFront();
  _overlay->SetTouchable(true);
  // From clear, only the opacity should change. Without this the tint would also blend from the
  // colour of the last overlay.
  if (_overlay->Alpha() == 0) _overlay->SetColor(overlay.Color.WithAlpha(0));
  _fade = Tween::Tint(*_overlay, overlay.Color.WithAlpha(overlay.Opacity), _overlay_duration);
}

void PopupsController::FadeOverlay() {
  _fade.Kill();
  _overlay->SetTouchable(false);
  _fade = Tween::Fade(*_overlay, 0, _overlay_duration);
}

void PopupsController::HideOverlay() {
  FadeOverlay();
  // Asks when the fade ends, not when it starts, since the loader or the shield may come or go
  // meanwhile.
  _fade.OnComplete([this] { SetCanvasEnabled(_loader->IsActive() || _shield->IsActive()); });
}

}  // namespace Qtr::Popups
