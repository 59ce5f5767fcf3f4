#pragma once

#include "engine/stage/graphics/container.h"

namespace Engine {

/// Children from left to right. Up and down, each stands where its own placement says, and the
/// highest one decides: those that are as high as a part of the row follow.
class Row final : public Container {
 public:
  void LayOut() override;
};

}  // namespace Engine
