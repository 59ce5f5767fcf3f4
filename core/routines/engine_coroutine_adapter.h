#pragma once

#include "core/routines/coroutine_wait.h"

namespace Qorvel::Core::CustomCoroutines {

/// For routines of the main thread: `co_yield std::any();` waits for the next frame.
class EngineCoroutineAdapter final : public ICoroutineAdapter {
 public:
  std::shared_ptr<ICoroutineWait> Convert(const std::any& value) override;
};

}  // namespace Qorvel::Core::CustomCoroutines
