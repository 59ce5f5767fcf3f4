#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <string>

#include "core/dispatchers/thread_dispatcher_base.h"

namespace Qorvel::Qdk::Services::Common {

/// The services that players use, and those for tests of the next version.
enum class QorvelServicesEnvironment { Production, Staging, Internal };

/// What every request to the online services has in common.
struct ServicesSettings {
  std::string QorvelAppId;
  /// With a slash at the end.
  std::string QorvelServiceUrl;
  /// 0 for no limit.
  Engine::Seconds ServiceTimeoutTimeSpan{10};
  /// The main thread's. Without one, requests are made on the calling thread.
  std::shared_ptr<Core::Util::ThreadDispatcherBase> ThreadDispatcher;
  /// Bodies from this size on are compressed, if that makes them shorter.
  std::optional<std::size_t> MinimumCompressionLength = 512;
  /// Whether an answer without a text that can be read is a success.
  bool AllowNullHttpResponses = false;
};

/// The address of an environment, from the configuration. Empty when it isn't there.
std::string QorvelServicesUrl(QorvelServicesEnvironment environment);

}  // namespace Qorvel::Qdk::Services::Common
