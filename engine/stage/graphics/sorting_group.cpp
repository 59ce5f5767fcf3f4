/*
 * Takes the group's sorting from the layout, or keeps the present one when none is given.
 */
#include "engine/stage/graphics/sorting_group.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<SortingGroup> Tag("SortingGroup");

void SortingGroup::Bind(Fields& fields) {
  _sorting = ReadSorting(fields).value_or(_sorting);
}

}  // namespace Engine
