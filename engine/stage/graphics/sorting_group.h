#pragma once

#include "engine/stage/graphics/sorting.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// Keeps the sprites of its object and of the children together: nothing else is drawn between
/// them.
class SortingGroup final : public Component {
 public:
  Sorting GetSorting() const { return _sorting; }
  void SetSorting(Sorting sorting) { _sorting = sorting; }

 protected:
  void Bind(Fields& fields) override;

 private:
  Sorting _sorting;
};

}  // namespace Engine
