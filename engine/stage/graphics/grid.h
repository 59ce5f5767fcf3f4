#pragma once

#include "engine/stage/graphics/container.h"

namespace Engine {

/// Children in cells of one size, row after row from the left, which they fill. The last row may
/// stand in the middle.
class Grid final : public Container {
 public:
  enum class FirstRow { Top, Bottom };

  void LayOut() override;

  /// At least one.
  void SetColumns(int columns) { _columns = columns; }

 protected:
  void Bind(Fields& fields) override;

 private:
  int _columns = 1;
  Vector2 _cell{100, 100};
  FirstRow _first_row = FirstRow::Top;
  bool _is_last_row_centered = false;
};

}  // namespace Engine
