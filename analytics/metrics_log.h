#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "analytics/time_figures.h"
#include "core/container/qdk.h"
#include "core/device/device_info_base.h"
#include "engine/runtime/clock.h"
#include "services/log/log_service_base.h"

namespace Qorvel::Metrics::Analytics {

/// Takes what is measured to the maker's remote log, in place of telemetry. Only games that have
/// such a log do this: see `QdkDependencyMetricsLog`. A metric is sent without what fails its
/// check.
class MetricsLog {
 public:
  /// Where something was measured, as the text of a `GamePlace`, in which session, and in which
  /// version if it isn't this one.
  struct Origin {
    std::string Place;
    std::string SessionId;
    std::string AppVersion{};
  };
  using Figures = std::vector<std::pair<std::string, std::int64_t>>;

  /// Of figures that come together, only the last `batch_limit` are sent.
  MetricsLog(std::shared_ptr<Qdk::Services::Log::LogServiceBase> log,
             std::shared_ptr<Core::Platform::DeviceInfoBase> device, Core::QdkSettings app,
             std::size_t batch_limit = 100)
      : _log(std::move(log)),
        _device(std::move(device)),
        _app(std::move(app)),
        _batch_limit(batch_limit) {}

  /// The listener hears of every call of the log before it is sent, whoever makes it.
  template <class Listener>
  void OnBegin(Engine::Lifetime& listening, Listener listener) const {
    listening += _log->OnBeginLog(listener);
    listening += _log->OnBeginLogBatch(std::move(listener));
  }

  void LogTimes(const std::string& name, const TimeFigures& times, const Origin& origin) const;
  /// `samples` is the number of measurements behind the figures.
  void LogPerformance(const Figures& figures, int samples, const Origin& origin) const;
  void LogLoadTime(const std::string& type, Engine::Seconds time, const Origin& origin) const;
  void LogCrash(const std::string& info, Engine::Seconds session, const Origin& origin) const;

 private:
  Core::JsonUtil::JsonObject Describe(const std::string& category, const Origin& origin) const;

  const std::shared_ptr<Qdk::Services::Log::LogServiceBase> _log;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device;
  const Core::QdkSettings _app;
  const std::size_t _batch_limit;
};

}  // namespace Qorvel::Metrics::Analytics
