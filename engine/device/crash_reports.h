#pragma once

#include <map>
#include <string>

#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"

namespace Engine {

/// What is sent to the makers when something goes wrong, as the crash-report service's own library
/// has it on a phone. For any thread.
class CrashReports {
 public:
  using Details = std::map<std::string, std::string>;

  struct Settings {
    std::string api_key;
    std::string app_version;
    std::string build_number;
    /// "production" or "development"
    std::string release_stage;
    /// Console messages of this kind, or of a graver one, are reported by themselves; the same text
    /// again only after `same_text_interval`.
    MessageKind notify_level = MessageKind::Exception;
    Seconds same_text_interval{5};
    /// How many breadcrumbs go with a report: the newest ones.
    int maximum_breadcrumbs = 100;
    /// What the program was built with.
    Details runtime;
    /// Details that go with every report, by the name of the tab that shows them.
    std::map<std::string, Details> metadata;
  };

  struct Error {
    std::string name;
    std::string message;
    std::string stack;
  };

  struct User {
    std::string id;
    std::string email;
    std::string name;
  };

  virtual ~CrashReports() = default;

  /// Reports how the last run has ended, too, if that was a crash.
  virtual void Start(Settings settings) = 0;
  virtual void SetUser(User user) = 0;
  /// Notes something that happened, so that later reports tell what led to an error.
  virtual void LeaveBreadcrumb(std::string name, Details details) = 0;
  virtual void Report(Error error) = 0;
};

}  // namespace Engine
