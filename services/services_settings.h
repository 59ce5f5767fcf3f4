#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string>

#include "core/dispatchers/thread_dispatcher_base.h"

namespace Qorvel::Qdk::Services::Common {

enum class QorvelServicesEnvironment { Production, Staging, Internal };

/// What every request to the online services has in common.
struct ServicesSettings {
  std::string QorvelAppId;
  /// Paths are put right behind it, so it ends with a slash.
  std::string QorvelServiceUrl;
  /// Endless when 0.
  Engine::Seconds ServiceTimeoutTimeSpan{10};
  /// Of the main thread, where requests are made; none sends from the calling thread.
  std::shared_ptr<Core::Util::ThreadDispatcherBase> ThreadDispatcher;
  /// In bytes. Longer bodies are compressed, if that makes them shorter; none are without a value.
  std::optional<std::size_t> MinimumCompressionLength = 512;
};

/// Where the services are, as the configuration says; empty when it doesn't.
std::string ServiceUrl(QorvelServicesEnvironment environment);

}  // namespace Qorvel::Qdk::Services::Common
