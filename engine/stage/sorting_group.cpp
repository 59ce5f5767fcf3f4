/*
 * Reads a group's sorting from its layout fields, and keeps the present one when none is given.
 */
#include "engine/stage/sorting_group.h"

#include "engine/stage/fields.h"
#include "engine/stage/layout_tag.h"

namespace Engine {

namespace {

const LayoutTag<SortingGroup> Tag("SortingGroup");

}  // namespace

void SortingGroup::Bind(Fields& fields) {
  _sorting = ReadSorting(fields).value_or(_sorting);
}

}  // namespace Engine
