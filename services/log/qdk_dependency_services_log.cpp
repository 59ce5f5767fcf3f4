/*
 * Sets up the remote log: default settings, a factory for the batched log service and one for the
 * appender that feeds it. Both factories read LogSettings when they run. The appender asks for
 * LogServiceBase, so its lines go through the service registered here.
 */
#include "services/log/qdk_dependency_services_log.h"

#include "core/logging/log_config.h"
#include "services/file_job_storage.h"
#include "services/log/batched_log_service.h"
#include "services/log/log_service.h"
#include "services/log/log_service_appender.h"

namespace Qorvel::Qdk::Services::Log {

using Core::QLogger::Config;

constexpr auto AppenderName = "splunk";

void QdkDependencyServicesLog::Init(Core::Qdk::Builder& builder) {
  builder.Set<LogSettings>(LogSettings());
  builder.SetFactory<LogServiceBase>([](Core::Qdk::Initializer& services) {
    const auto settings = services.Get<LogSettings>();
    const auto device = services.Get<Core::Platform::DeviceInfoBase>();
    // Both branches must be a path for the conditional to compile, hence the explicit conversion.
    const std::filesystem::path folder = settings->StoragePath.empty()
                                             ? std::filesystem::path(device->PersistentDataPath())
                                             : settings->StoragePath;
    // Captures by reference, so it may only be called while this factory runs.
    const auto storage = [&](const char* name) {
      return std::make_shared<Common::FileJobStorage>(folder / name, "LogCalls",
                                                      settings->LogBatcherSettings.MaxQueuedJobs);
    };
    // One object is shared by LogService and the batched service, so both work on the same queue.
    const auto queue = storage("queuedCalls");
    return std::make_shared<BatchedLogService>(
        std::make_shared<LogService>(services.Get<Common::ServiceClient>(), device, queue),
        services.Get<Core::Util::IHeartBeat>(),
        BatchedLogService::Settings{.Entries = settings->LogBatcherSettings,
                                    .Metrics = settings->PerformanceBatcherSettings},
        BatchedLogService::Stores{.Log = storage("logCalls"),
                                  .Queue = queue,
                                  .Preferences = services.Get<Core::Util::Preferences>()});
  });
  builder.SetFactory<LogServiceAppender>([](Core::Qdk::Initializer& services) {
    const auto settings = services.Get<LogSettings>();
    const auto appender = std::make_shared<LogServiceAppender>(
        services.Get<LogServiceBase>(), *services.Get<Core::Platform::DeviceInfoBase>(),
        services.Get<Core::Util::ThreadDispatcherBase>(),
        Core::QLogger::LogSampler(settings->SplunkLoggingSampleRate, false),
        settings->EngineVersion);
    // The appender is still returned, but without registration or rule.
    if (!settings->SplunkLoggingEnabled) return appender;

    // Kept in a shared pointer, because the dispose step must remove this same rule.
    const auto rule = std::make_shared<const Core::QLogger::LogConfig>(
        true, settings->SplunkLoggingLevel, settings->SplunkLoggingMatchPattern,
        std::set<std::string>{AppenderName});
    Config::RegisterAppender(AppenderName, appender);
    Config::Current()->AddLogConfig(rule);
    // Undoes the setup in reverse: the rule goes first, so that it never names an appender that is
    // already unregistered.
    services.OnDispose<LogServiceAppender>([rule] {
      Config::Current()->RemoveLogConfig(rule);
      Config::UnRegisterAppender(AppenderName);
    });
    return appender;
  });
}

}  // namespace Qorvel::Qdk::Services::Log
