#include "engine/device/region.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <filesystem>

#include "engine/runtime/plain_text.h"

namespace Engine {

std::string SystemLocale() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || !*value) continue;
    std::string_view parts = value;  // "de_AT.UTF-8"
    std::string locale(TakeUntil(parts, ".@"));
    if (locale == "C" || locale == "POSIX") break;
    std::ranges::replace(locale, '_', '-');
    return locale;
  }
  return "en-US";
}

std::string SystemTimeZone() {
  if (const char* zone = std::getenv("TZ"); zone && *zone) return zone;
  constexpr std::string_view Zones = "/zoneinfo/";
  std::error_code error;
  const std::string file = std::filesystem::read_symlink("/etc/localtime", error).string();
  const auto zones = file.find(Zones);
  if (zones != std::string::npos) return file.substr(zones + Zones.size());
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  return ::localtime_r(&now, &local) ? local.tm_zone : "UTC";
}

}  // namespace Engine
