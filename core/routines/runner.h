#pragma once

#include <atomic>
#include <exception>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "core/dispatchers/thread_dispatcher_base.h"
#include "core/routines/coroutine_stack.h"
#include "core/routines/coroutine_wait.h"
#include "engine/runtime/listeners.h"

namespace Qorvel::Core::CustomCoroutines {

class CustomCoroutine;

/// The part of `Coroutines` that its routines share, because they may live longer. For the
/// dispatcher's thread.
struct Runner {
  void ReportUnhandled(const std::exception_ptr& error, const CoroutineStack& stack) const;

  std::shared_ptr<Util::ThreadDispatcherBase> dispatcher;
  Adapters adapters;
  CustomCoroutine* running = nullptr;
  /// Keeps waiting routines alive, because what they wait for doesn't.
  std::set<std::shared_ptr<CustomCoroutine>> waiting;
  /// Who has begun with `Exclusive`, by the function's name.
  std::map<std::string, std::weak_ptr<CustomCoroutine>> turns;
  Engine::Listeners<const std::exception_ptr&, const CoroutineStack&> unhandled;
  std::atomic<bool> has_gone = false;
};

}  // namespace Qorvel::Core::CustomCoroutines
