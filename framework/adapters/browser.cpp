#include "framework/adapters/browser.h"

#include <SDL.h>

#include "core/text/uri_utils.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Web {

using Systems::Logging::QtrLogger;

void Browser::Open(const std::string& address) const {
  if (!Qorvel::Core::Util::UriUtils::IsWebAddress(address)) {
    return QtrLogger::Error("[Browser]::Open Not a web address");
  }
  _show(address);
}

void Browser::ShowOnDevice(const std::string& address) {
  if (SDL_OpenURL(address.c_str()) != 0) {
    QtrLogger::Error(std::string("[Browser]::Open ") + SDL_GetError());
  }
}

}  // namespace Qtr::Web
