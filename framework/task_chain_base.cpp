/*
 * Starts a chain's flow in the next frame, waits for its end, and logs a failure before the
 * chain's handler gets it.
 */
#include "framework/task_chain_base.h"

#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"

namespace Qtr::Tasks::Chains {

Engine::Task<> TaskChainBase::RunToTheEnd(std::shared_ptr<TaskChainBase> chain) {
  co_await Engine::NextFrame();
  const auto flow = chain->Run();
  // Waits for the end only; a failure is read from the task afterwards.
  co_await flow.End();
  if (const auto error = flow.Error()) {
    Engine::Console::Error("TaskChain failed -> " + Engine::ExceptionText(error));
    chain->OnException(error);
  }
}

}  // namespace Qtr::Tasks::Chains
