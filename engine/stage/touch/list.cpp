/*
 * Keeps a light record of every row, with its top and its kind, but objects only for those in
 * view. Adding rows computes their tops and the height of the scrolled content. Each layout finds
 * the visible range by binary search, returns other objects to the pool of their kind and fills in
 * what is new or changed.
 */
#include "engine/stage/touch/list.h"

#include <algorithm>

#include "engine/runtime/console.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<List> Tag("List");

void List::Bind(Fields& fields) {
  fields.Value("spacing", _spacing);
}

void List::OnCreate() {
  _content = Owner().AddChild("Rows");
  _content->SetPlacement({.part = {1, 0}});
  _scroll = Owner().Add<Scroll>(_content);
}

void List::Clear() {
  // The views stay until the next layout, so their objects can be used for the new rows.
  _rows.clear();
  _content->SetSize({_content->Size().x, 0});
  _has_changed = true;
}

void List::AddRow(const Template& kind, std::function<void(Object&)> show) {
  // Rows 100 high with a spacing of 20 begin at 0, 120 and 240. Tops only grow, which the searches
  // in OnLayout rely on.
  const float top = _rows.empty() ? 0 : Bottom(_rows.back()) + _spacing;
  _rows.push_back({FindKind(kind), top, std::move(show)});
  _content->SetSize({_content->Size().x, Bottom(_rows.back())});
  _has_changed = true;
}

std::size_t List::FindKind(const Template& made_from) {
  const auto known = std::ranges::find(_kinds, made_from, &Kind::made_from);
  if (known != _kinds.end()) return static_cast<std::size_t>(known - _kinds.begin());

  Pool<> pool(made_from, *_content);
  // One object is made just to learn the height, then waits in the pool for the first row of its
  // kind.
  Object& first = pool.Take();
  const float height = first.Size().y;
  pool.Return(first);
  _kinds.push_back({made_from, std::move(pool), height});
  return _kinds.size() - 1;
}

float List::PositionFor(std::size_t row) const {
  const float middle = (_rows.at(row).top + Bottom(_rows[row])) / 2;
  return middle - Owner().Size().y / 2;
}

void List::OnLayout() {
  const float top = _scroll->Position();
  const auto index = [this](auto row) { return static_cast<std::size_t>(row - _rows.begin()); };
  const auto bottom_of = [this](const Row& row) { return Bottom(row); };
  // The first row whose bottom is below the upper edge, up to the first whose top reaches the
  // lower one. With rows of 100, no spacing, a position of 250 and a height of 1000, these are
  // rows 2 to 12.
  const auto first = index(std::ranges::upper_bound(_rows, top, {}, bottom_of));
  const auto end = index(std::ranges::lower_bound(_rows, top + Owner().Size().y, {}, &Row::top));

  // Goes first, so that objects which left the view are free for the rows that enter it.
  HideAllBut(first, end);
  for (std::size_t row = first; row < end; ++row) Show(row);
  _has_changed = false;
}

void List::HideAllBut(std::size_t first, std::size_t end) {
  std::erase_if(_views, [&](const View& view) {
    if (!view.object) return true;
    // After a refill the same index may be a row of another kind, which this object can't show.
    // The range is checked first, as the index may be beyond the new rows.
    if (view.row >= first && view.row < end && _rows[view.row].kind == view.kind) return false;
    _kinds[view.kind].pool.Return(*view.object);
    return true;
  });
}

void List::Show(std::size_t row) {
  const auto& [kind, top, show] = _rows[row];
  const auto known = std::ranges::find(_views, row, &View::row);
  const bool is_new = known == _views.end();
  // Scrolling alone doesn't fill in a row again.
  if (!is_new && !_has_changed) return;

  Object& object = is_new ? _kinds[kind].pool.Take() : *known->object;
  Placement place = object.GetPlacement();
  place.side.y = 1;
  // Tops count downwards, while y grows upwards.
  place.anchored_position.y = -top;
  object.SetPlacement(place);
  // A row that throws doesn't keep the others from being shown.
  RunGuarded([&] { show(object); });
  if (!is_new) return;
  _views.push_back({row, kind, object});
  object.SetActive(true);
}

}  // namespace Engine
