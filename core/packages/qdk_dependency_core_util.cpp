/*
 * Provides the dispatcher, heartbeat, lifecycle and preferences that other modules build on. The
 * engine module replaces only the dispatcher and the preferences; the heartbeat follows because
 * its factory asks the container for the dispatcher. The tasks module hands that dispatcher to the
 * static TaskUtil.
 */
#include "core/packages/qdk_dependency_core_util.h"

#include "core/dispatchers/application_lifecycle.h"
#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/single_thread_dispatcher.h"
#include "core/files/preferences.h"
#include "core/tasks/task_util.h"
#include "engine/storage/key_value_store.h"

namespace Qorvel::Core {

using Util::ThreadDispatcherBase;

namespace {

/// Preferences that last as long as the program runs.
struct ForgetfulPreferences {
  // Has to stay above the preferences: members are initialized in the order of declaration, and
  // the preferences are built from this store.
  Engine::KeyValueStore store;
  Util::Preferences preferences{store};
};

}  // namespace

void QdkDependencyCoreUtil::Init(Qdk::Builder& builder) {
  builder.SetFactory<ThreadDispatcherBase>(
      [](Qdk::Initializer&) { return std::make_shared<Util::SingleThreadDispatcher>(); });
  builder.SetFactory<Util::Preferences>([](Qdk::Initializer&) {
    const auto forgetful = std::make_shared<ForgetfulPreferences>();
    // Points at the member but shares ownership of the whole struct, so the store lives as long as
    // anyone holds the preferences.
    return std::shared_ptr<Util::Preferences>(forgetful, &forgetful->preferences);
  });
  builder.Set<Util::ApplicationLifecycle>(std::make_shared<Util::ApplicationLifecycle>());
  builder.SetFactory<Util::IHeartBeat>([](Qdk::Initializer& services) {
    return services.Get<ThreadDispatcherBase>()->GenerateHeartBeat();
  });
}

void QdkDependencyCoreUtilEngine::Init(Qdk::Builder& builder) {
  builder.SetFactory<ThreadDispatcherBase>(
      [](Qdk::Initializer&) { return std::make_shared<EngineUtil::EngineThreadDispatcher>(); });
  builder.SetFactory<Util::Preferences>([](Qdk::Initializer&) { return Util::Preferences(); });
}

void QdkDependencyCoreTasks::Init(Qdk::Builder& builder) {
  builder.AddDecorator<ThreadDispatcherBase>(
      [](Qdk::Initializer&, std::shared_ptr<ThreadDispatcherBase> dispatcher) {
        Tasks::TaskUtil::SetThreadDispatcherFactory(
            [current = std::weak_ptr(dispatcher)] { return current.lock(); });
        return dispatcher;
      });
}

}  // namespace Qorvel::Core
