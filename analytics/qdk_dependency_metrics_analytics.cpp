/*
 * Registers how the settings, the analytics service and its optional log are made. The service's
 * factory asks for a `MetricsLog` in either case, and a null one stands for a game without the
 * remote log. `QdkDependencyMetricsLog` builds on the analytics package and puts a factory for a
 * real log in place of that null.
 */
#include "analytics/qdk_dependency_metrics_analytics.h"

#include "analytics/analytics_service.h"

namespace Qorvel::Metrics::Analytics {

void QdkDependencyMetricsAnalytics::Init(Core::Qdk::Builder& builder) {
  // A factory, because the `QdkSettings` come from the initializer, which isn't there yet during
  // `Init`.
  builder.SetFactory<AnalyticsSettings>([](Core::Qdk::Initializer& services) {
    return AnalyticsSettings::Read(Engine::Configuration::Current(),
                                   *services.Get<Core::QdkSettings>());
  });
  // Registered although it is null, so that the service's factory below finds an entry when it
  // asks for the log.
  builder.Set<MetricsLog>(std::shared_ptr<MetricsLog>());
  builder.SetFactory<AnalyticsService>([](Core::Qdk::Initializer& services) {
    return std::make_shared<AnalyticsService>(
        AnalyticsService::Parts{.Telemetry = services.Get<BatchedTrackService>(),
                                .Client = services.Get<Qdk::Services::Common::ServiceClient>(),
                                .Preferences = services.Get<Core::Util::Preferences>(),
                                .Device = services.Get<Core::Platform::DeviceInfoBase>(),
                                .Lifecycle = services.Get<Core::Util::ApplicationLifecycle>(),
                                .HeartBeat = services.Get<Core::Util::IHeartBeat>(),
                                .Log = services.Get<MetricsLog>()},
        *services.Get<AnalyticsSettings>());
  });
}

void QdkDependencyMetricsLog::Init(Core::Qdk::Builder& builder) {
  builder.SetFactory<MetricsLog>([](Core::Qdk::Initializer& services) {
    // No batch limit is given, so the default of 100 figures applies.
    return std::make_shared<MetricsLog>(services.Get<Qdk::Services::Log::LogServiceBase>(),
                                        services.Get<Core::Platform::DeviceInfoBase>(),
                                        *services.Get<Core::QdkSettings>());
  });
}

}  // namespace Qorvel::Metrics::Analytics
