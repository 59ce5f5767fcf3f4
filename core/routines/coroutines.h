#pragma once

#include <exception>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "core/routines/custom_coroutine.h"

namespace Qorvel::Core::CustomCoroutines {

/// Starts routines, and hears of the errors that none of them handled. When it goes, they stay
/// where they are.
class Coroutines {
 public:
  using UnhandledListener = std::function<void(const std::exception_ptr&, const CoroutineStack&)>;

  explicit Coroutines(std::shared_ptr<Util::ThreadDispatcherBase> dispatcher);
  ~Coroutines();
  Coroutines(const Coroutines&) = delete;
  Coroutines& operator=(const Coroutines&) = delete;

  /// On the dispatcher's own thread the first steps run before this returns.
  std::shared_ptr<CustomCoroutine> Begin(Routine routine);

  /// For handlers that have to be there before the first step: `Wrap`, add them, then `Begin`.
  std::shared_ptr<CustomCoroutine> Wrap(Routine routine);
  void Begin(const std::shared_ptr<CustomCoroutine>& coroutine);

  /// `co_yield coroutines.Exclusive();` first in a routine lets routines of that function take
  /// turns: those that come while one runs go on when it has finished.
  Routine Exclusive();

  /// Without listeners, unhandled errors are reported on the console.
  Engine::Handle OnUnhandledException(UnhandledListener listener) {
    return _runner->unhandled.Add(std::move(listener));
  }

 private:
  const std::shared_ptr<Runner> _runner = std::make_shared<Runner>();
  std::map<std::string, std::weak_ptr<CustomCoroutine>> _turns;  // by the function's name
};

}  // namespace Qorvel::Core::CustomCoroutines
