#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "core/device/device_info_base.h"
#include "engine/device/crash_reports.h"
#include "engine/runtime/current.h"

namespace Qtr::Monitoring::BugSnag {

struct BugsnagSettings {
  std::string ApiKey;
  std::string Version;
  std::string BuildNumber;
  /// The release stage, such as "production".
  std::string IapEnvironment;
  /// Reports every error on the console, not only exceptions, as versions in development do.
  bool IsDebug = false;
};

/// Sends errors to the crash-report service, with the device and what led to them. Does nothing
/// before `Init`.
class BugSnagCrashReporter {
 public:
  static BugSnagCrashReporter& Current() { return *Engine::current<BugSnagCrashReporter>; }

  explicit BugSnagCrashReporter(std::shared_ptr<Engine::CrashReports> service)
      : _service(std::move(service)) {}

  /// Only the first call counts.
  void Init(const BugsnagSettings& settings,
            const Qorvel::Core::Platform::DeviceInfoBase& device_info);
  bool IsInitialized() const { return _is_initialized; }

  void SetUserData(std::string user_id);
  /// Leaves a breadcrumb.
  void Trace(std::string identifier, Engine::CrashReports::Details data);
  void LogException(const std::exception& exception);
  void Notify(std::string name, std::string message = {});

 private:
  const std::shared_ptr<Engine::CrashReports> _service;
  bool _is_initialized = false;
  Engine::MakeCurrent<BugSnagCrashReporter> _current{*this};
};

}  // namespace Qtr::Monitoring::BugSnag
