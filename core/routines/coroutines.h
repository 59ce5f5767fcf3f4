#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>

#include "core/routines/custom_coroutine.h"

namespace Qorvel::Core::CustomCoroutines {

/// Starts routines, and reports errors that none of them has handled. When it is destroyed, its
/// routines never go on; on another thread, a step that is running still comes to its end.
class Coroutines {
 public:
  using UnhandledListener = std::function<void(const std::exception_ptr&, const CoroutineStack&)>;

  /// When a routine yields a value, the adapters are asked in turn what to wait for.
  explicit Coroutines(std::shared_ptr<Util::ThreadDispatcherBase> dispatcher,
                      Adapters adapters = {});
  ~Coroutines();
  Coroutines(const Coroutines&) = delete;
  Coroutines& operator=(const Coroutines&) = delete;

  /// When it is called on the dispatcher's thread, the first steps run before it returns.
  std::shared_ptr<CustomCoroutine> Begin(Routine routine);

  /// Makes a routine without starting it, so that handlers can be added before `Begin`.
  std::shared_ptr<CustomCoroutine> Wrap(Routine routine);
  void Begin(const std::shared_ptr<CustomCoroutine>& coroutine);

  /// A routine that begins with `co_yield coroutines.Exclusive();` waits until earlier routines of
  /// the same function have finished.
  Routine Exclusive() { return TakeTurn(_runner); }

  /// Without listeners, unhandled errors are reported on the console.
  Engine::Handle OnUnhandledException(UnhandledListener listener) {
    return _runner->unhandled.Add(std::move(listener));
  }

 private:
  static Routine TakeTurn(std::shared_ptr<Runner> runner);

  const std::shared_ptr<Runner> _runner = std::make_shared<Runner>();
};

}  // namespace Qorvel::Core::CustomCoroutines
