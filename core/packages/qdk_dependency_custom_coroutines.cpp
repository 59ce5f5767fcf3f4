/*
 * Gives the container a Coroutines that runs on the container's own dispatcher, which follows the
 * main thread's frames through the engine module, with EngineCoroutineAdapter as its one adapter.
 */
#include "core/packages/qdk_dependency_custom_coroutines.h"

#include "core/routines/engine_coroutine_adapter.h"

namespace Qorvel::Core::CustomCoroutines {

void QdkDependencyCustomCoroutines::Init(Qdk::Builder& builder) {
  builder.SetFactory<Coroutines>([](Qdk::Initializer& services) {
    return std::make_shared<Coroutines>(services.Get<Util::ThreadDispatcherBase>(),
                                        Adapters{std::make_shared<EngineCoroutineAdapter>()});
  });
}

}  // namespace Qorvel::Core::CustomCoroutines
