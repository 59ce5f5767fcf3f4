#include "framework/adapters/browser.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/tasks/task_timeouts.h"
#include "core/text/uri_utils.h"
#include "engine/runtime/waits.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Web {

using namespace std::chrono_literals;
using Engine::Task;
using Qorvel::Core::Tasks::QTaskExtensions::EndsWithin;
using Systems::Logging::QtrLogger;

namespace {

/// The status with which a program ends. The system remembers it until somebody has asked.
Task<int> EndOf(pid_t program) {
  int status = 0;
  while (waitpid(program, &status, WNOHANG) == 0) co_await Engine::Delay(100ms);
  co_return status;
}

}  // namespace

Task<bool> Browser::Open(std::string address) const {
  if (Qorvel::Core::Util::UriUtils::IsWebAddress(address)) return _show(std::move(address));
  QtrLogger::Error("[Browser]::Open Not a web address");
  return Task<bool>::Done(false);
}

void Browser::Copy(const std::string& address) {
  if (SDL_SetClipboardText(address.c_str()) == 0) return;
  QtrLogger::Error(std::string("[Browser]::Copy ") + SDL_GetError());
}

Task<bool> Browser::ShowOnDevice(std::string address) {
  pid_t opener = 0;
  const char* const arguments[] = {"xdg-open", address.c_str(), nullptr};
  bool has_opened = posix_spawnp(&opener, arguments[0], nullptr, nullptr,
                                 const_cast<char* const*>(arguments), environ) == 0;
  if (has_opened) {
    // Without a browser it ends soon, and says so. Else it may stay for as long as the browser
    // does.
    const auto end = EndOf(opener);
    has_opened = !co_await EndsWithin(end, 2s) || end.Result() == 0;
  }
  if (!has_opened) QtrLogger::Error("[Browser]::Open There is no browser");
  co_return has_opened;
}

}  // namespace Qtr::Web
