#pragma once

#include <compare>
#include <optional>

namespace Engine {

/// The layers of the picture, from the back to the front.
enum class SortingLayer { Default, Items, UI, Top };

/// What is drawn on top of what: later layers first, then higher orders, then later objects.
struct Sorting {
  SortingLayer layer = SortingLayer::Default;
  int order = 0;

  friend constexpr auto operator<=>(const Sorting&, const Sorting&) = default;
};

class Fields;

/// `layer="Top" order="50"`; nothing when a layout gives neither.
std::optional<Sorting> ReadSorting(Fields& fields);

}  // namespace Engine
