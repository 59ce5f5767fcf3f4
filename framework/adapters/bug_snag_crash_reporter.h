#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "core/device/device_info_base.h"
#include "engine/device/crash_reports.h"

namespace Qtr::Monitoring::BugSnag {

struct BugsnagSettings {
  std::string ApiKey;
  std::string Version;
  std::string BuildNumber;
  /// The kind of store that sells: "production".
  std::string IapEnvironment;
  /// Reports all errors on the console, not only exceptions, as those of a version in development.
  bool IsDebug = false;
};

/// Tells the crash-report service what goes wrong, on which device and on the way to what. Before
/// `Init` nothing happens.
class BugSnagCrashReporter {
 public:
  explicit BugSnagCrashReporter(std::shared_ptr<Engine::CrashReports> service)
      : _service(std::move(service)) {}

  /// Counts once.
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
};

}  // namespace Qtr::Monitoring::BugSnag
