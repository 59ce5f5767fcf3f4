/*
 * Runs a chain's flow one frame after its start, logs a failure and lets the chain answer it; the
 * coroutine's shared pointer keeps the chain alive throughout.
 */
#include "framework/screens/task_chain_base.h"

#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"

namespace Qtr::Tasks::Chains {

Engine::Task<> TaskChainBase::RunToTheEnd(std::shared_ptr<TaskChainBase> chain) {
  co_await Engine::NextFrame();
  // Carries the exception out of the handler, because C++ allows no `co_await` inside a catch
  // block.
  std::exception_ptr error;
  try {
    co_await chain->Run();
  } catch (const Engine::TaskCancelled&) {
  } catch (...) {
    error = std::current_exception();
  }
  if (!error) co_return;
  Engine::Console::Error("TaskChain failed -> " + Engine::ExceptionText(error));
  co_await chain->OnException(error);
}

}  // namespace Qtr::Tasks::Chains
