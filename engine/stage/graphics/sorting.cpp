/*
 * Reads a sorting from a layout and keeps "not given" apart from the default values.
 */
#include "engine/stage/graphics/sorting.h"

#include "engine/stage/objects/fields.h"

namespace Engine {

std::optional<Sorting> ReadSorting(Fields& fields) {
  Sorting sorting;
  const bool has_any = fields.Text("layer") || fields.Text("order");
  fields.Value("layer", sorting.layer,
               {{"Default", SortingLayer::Default},
                {"Items", SortingLayer::Items},
                {"UI", SortingLayer::UI},
                {"Top", SortingLayer::Top}});
  fields.Value("order", sorting.order);
  // One field is enough: `order="50"` alone gives the Default layer with order 50.
  return has_any ? std::optional(sorting) : std::nullopt;
}

}  // namespace Engine
