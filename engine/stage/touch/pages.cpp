#include "engine/stage/touch/pages.h"

#include <cmath>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<Pages> Tag("Pages");

namespace {

/// How much of a page has to be dragged to turn it.
constexpr float Enough = 0.12f;

}  // namespace

void Pages::Bind(Fields& fields) {
  fields.Value("page", _page);
}

void Pages::OnCreate() {
  _position = static_cast<float>(_page);
  _area = Owner().Add<TouchArea>(TouchArea::Drag::Horizontal);
  UntilDestroyed() += _area->OnTouch([this](const Touch& touch) { Follow(touch); });
}

int Pages::LastPage() const {
  return std::max(0, static_cast<int>(Owner().Children().size()) - 1);
}

void Pages::OnLayout() {
  if (_page > LastPage()) TurnTo(LastPage());  // the others have been taken away
  float place = -_position;
  for (Object* page : Owner().Children()) {
    page->SetAnchoredPosition({place * Owner().Size().x, page->AnchoredPosition().y});
    ++place;
  }
}

void Pages::TurnTo(int page, Seconds duration) {
  if (_slide.IsActive() && page == _page) return;
  _is_held = false;
  _slide.Kill();
  _page = page;
  _slide = Tween::Value(_position, static_cast<float>(page), duration,
                        [this](float position) { _position = position; })
               .SetEase(Ease::OutCubic)
               .LinkTo(*this)
               .OnComplete([this] { _arrived.Call(_page); });
}

void Pages::Follow(const Touch& touch) {
  if (touch.phase == TouchPhase::Began) {
    _is_held = !_slide.IsActive();
    _began_at = touch.position.x;
  }
  if (!_is_held) return;

  const float width = Owner().Size().x * Canvas::Density();
  const float way = (_began_at - touch.position.x) / width;
  const int next = std::clamp(_page + (way > 0 ? 1 : -1), 0, LastPage());
  // Beyond the first and the last page there is nothing: there, the pages follow the finger only a
  // third of the way.
  _position = static_cast<float>(_page) + (next == _page ? way / 3 : way);
  if (!touch.IsOver()) return;

  const bool turns = touch.phase == TouchPhase::Ended && std::abs(way) > Enough;
  TurnTo(turns ? next : _page);
  _swiped.Call(_page);
}

}  // namespace Engine
