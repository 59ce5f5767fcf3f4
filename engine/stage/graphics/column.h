#pragma once

#include "engine/stage/graphics/container.h"

namespace Engine {

/// Children from top to bottom. To the sides, each stands where its own placement says.
class Column final : public Container {
 public:
  void LayOut() override;
};

}  // namespace Engine
