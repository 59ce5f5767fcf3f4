/*
 * Keeps a list of enabled cameras and converts between the world and the pixels of the screen.
 * `OnEnable` and `OnDisable` maintain the list, from which `MainView` takes the newest; when that
 * is disabled, the one before it takes over. The list holds plain pointers, so a camera must leave
 * it before it is destroyed.
 */
#include "engine/stage/graphics/camera.h"

#include <algorithm>
#include <vector>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/screen.h"

namespace Engine {

const LayoutTag<Camera> Tag("Camera");

namespace {

std::vector<const Camera*> running_cameras;  // the newest last

}  // namespace

float View::Density(Vector2 screen) const {
  // The smaller ratio lets both sides fit: 10.8 × 19.2 units on 1080 × 2400 pixels give min(100,
  // 125) = 100.
  return std::min(screen.x / shows.x, screen.y / shows.y);
}

Affine View::ToPixels(Vector2 screen) const {
  const float scale = Density(screen);
  // y is negated because pixels count downwards here; the origin puts `center` in the middle of
  // the screen.
  return {
      {scale, 0}, {0, -scale}, {screen.x / 2 - center.x * scale, screen.y / 2 + center.y * scale}};
}

View Camera::MainView() {
  return running_cameras.empty() ? View() : running_cameras.back()->GetView();
}

View Camera::GetView() const {
  return {Owner().Position(), _shows, _background};
}

Vector2 Camera::ToWorld(Vector2 pixel) const {
  const Vector2 screen = Screen::Current().Size();
  // Touches count from below and `ToPixels` from above, so y is flipped first.
  return GetView().ToPixels(screen).Inverse() * Vector2{pixel.x, screen.y - pixel.y};
}

void Camera::Bind(Fields& fields) {
  fields.Value("shows", _shows);
  if (_shows.x <= 0 || _shows.y <= 0) fields.Refuse("shows", "a width and a height");
  fields.Value("background", _background);
}

void Camera::OnEnable() {
  running_cameras.push_back(this);
}

void Camera::OnDisable() {
  std::erase(running_cameras, this);
}

}  // namespace Engine
