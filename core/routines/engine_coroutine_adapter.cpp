/*
 * Turns an empty `std::any` into a wait that is notified on the next frame, and answers null for
 * one with a value.
 */
#include "core/routines/engine_coroutine_adapter.h"

#include "engine/runtime/waits.h"

namespace Qorvel::Core::CustomCoroutines {

std::shared_ptr<ICoroutineWait> EngineCoroutineAdapter::Convert(const std::any& value) {
  if (value.has_value()) return nullptr;
  const auto frame = std::make_shared<WaitForNotify>();
  Engine::NextFrame().Then([frame](const Engine::Task<>&) { frame->Notify(); });
  return frame;
}

}  // namespace Qorvel::Core::CustomCoroutines
