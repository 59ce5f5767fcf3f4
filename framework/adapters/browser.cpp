#include "framework/adapters/browser.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/text/uri_utils.h"
#include "engine/runtime/waits.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Web {

using namespace std::chrono_literals;
using Engine::Task;
using Systems::Logging::QtrLogger;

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
  int status = posix_spawnp(&opener, arguments[0], nullptr, nullptr,
                            const_cast<char* const*>(arguments), environ);
  // Without a browser it ends soon, and says so. Else it may stay for as long as the browser does.
  for (int i = 0; status == 0 && i < 20; ++i) {
    co_await Engine::Delay(100ms);
    if (waitpid(opener, &status, WNOHANG) == opener) break;
  }
  if (status != 0) QtrLogger::Error("[Browser]::Open There is no browser");
  co_return status == 0;
}

}  // namespace Qtr::Web
