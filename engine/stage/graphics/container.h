#pragma once

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// Places the children of its object, and gives the object the size that they need. Children that
/// aren't active take no room.
///
/// It does so before every picture: to let a child hop, move something within it.
class Container : public Component {
 public:
  /// Places the children now, for code that can't wait for the next picture.
  virtual void LayOut() = 0;

  /// Room around all children.
  const Edges& Padding() const { return _padding; }
  /// Room between two children.
  float Spacing() const { return _spacing; }

 protected:
  void Bind(Fields& fields) override;
  void OnLayout() final { LayOut(); }

 private:
  Edges _padding;
  float _spacing = 0;
};

}  // namespace Engine
