#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/device/device_info_base.h"
#include "core/dispatchers/thread_dispatcher_base.h"
#include "core/logging/log_appender.h"
#include "core/logging/log_sampler.h"
#include "engine/runtime/shared_listeners.h"
#include "services/log/log_service_base.h"

namespace Qorvel::Qdk::Services::Log {

/// Sends log lines of the packages to the remote log, with what is known of the device. For any
/// thread.
class LogServiceAppender final : public Core::QLogger::AppenderBase {
 public:
  using EntryModifier = std::function<void(Core::JsonUtil::JsonObject& entry)>;

  /// Without a sampler, every line is sent.
  LogServiceAppender(std::shared_ptr<LogServiceBase> service,
                     const Core::Platform::DeviceInfoBase& device_info,
                     std::shared_ptr<Core::Util::ThreadDispatcherBase> main_thread,
                     std::optional<Core::QLogger::LogSampler> sampler = {},
                     const std::string& engine_version = "unknown");

  /// Changes each entry before it is sent. It holds the name and the version of the package that it
  /// is about.
  void AddEntryModifier(EntryModifier modifier) { _modifiers.push_back(std::move(modifier)); }

  void WriteMessage(const Core::QLogger::LogMessage& message) override;

 private:
  void Send(const Core::QLogger::LogMessage& message);

  const std::shared_ptr<LogServiceBase> _service;
  const std::shared_ptr<Core::Util::ThreadDispatcherBase> _main_thread;
  std::optional<Core::QLogger::LogSampler> _sampler;
  std::vector<EntryModifier> _modifiers;
  const Core::JsonUtil::JsonObject _device;
  /// Lines on their way to the main thread may arrive when the appender has gone.
  Engine::SharedListeners<const Core::QLogger::LogMessage&> _arrived;
  const Engine::Handle _sending = _arrived.Add([this](const auto& message) { Send(message); });
};

}  // namespace Qorvel::Qdk::Services::Log
