#pragma once

#include <deque>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/device/crash_reports.h"
#include "engine/runtime/lifetime.h"

namespace Engine {

/// Stands in for the crash-report service on this machine: keeps all reports in memory.
class LocalCrashReports final : public CrashReports {
 public:
  struct Record {
    Settings settings;
    User user;
    std::deque<std::pair<std::string, Details>> breadcrumbs;
    std::vector<Error> errors;
  };

  Record Sent() const;

  void Start(Settings settings) override;
  void SetUser(User user) override;
  void LeaveBreadcrumb(std::string name, Details details) override;
  void Report(Error error) override;

 private:
  void ReportMessage(const ConsoleMessage& message);

  mutable std::mutex _mutex;
  Record _sent;
  std::map<std::string, Seconds> _text_times;
  Handle _listening;
};

}  // namespace Engine
