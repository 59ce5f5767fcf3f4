#include "engine/device/local_device.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sys/utsname.h>
#include <thread>
#include <utility>

#include "engine/device/display.h"
#include "engine/runtime/plain_text.h"

namespace Engine {

namespace {

constexpr double KilobytesPerMegabyte = 1024;

/// What stands behind "name :" in one of the system's tables; empty when it isn't there.
std::string FindLine(const char* table, std::string_view name) {
  std::ifstream file(table);
  for (std::string line; std::getline(file, line);) {
    std::string_view value = line;
    if (Trimmed(TakeUntil(value, ":")) == name) return std::string(Trimmed(value));
  }
  return {};
}

DeviceFact Text(std::string text) {
  return text.empty() ? DeviceFact() : DeviceFact(std::move(text));
}

DeviceFact Megabytes(const char* table, std::string_view name) {
  const std::string kilobytes = FindLine(table, name);  // "16384 kB"
  if (kilobytes.empty()) return {};
  return std::strtod(kilobytes.c_str(), nullptr) / KilobytesPerMegabyte;
}

DeviceFact MaxClockSpeed() {
  std::ifstream file("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq");
  double kilohertz = 0;
  if (file >> kilohertz) return kilohertz / 1000;
  const std::string megahertz = FindLine("/proc/cpuinfo", "cpu MHz");
  if (megahertz.empty()) return {};
  return std::strtod(megahertz.c_str(), nullptr);
}

/// "de_DE.UTF-8" is "de-DE".
DeviceFact Locale() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || !*value) continue;
    std::string_view parts = value;
    std::string locale(TakeUntil(parts, ".@"));
    if (locale == "C" || locale == "POSIX") break;
    std::ranges::replace(locale, '_', '-');
    return locale;
  }
  return "en-US";
}

/// "Europe/Berlin"
DeviceFact TimeZone() {
  if (const char* zone = std::getenv("TZ"); zone && *zone) return zone;
  constexpr std::string_view Zones = "/zoneinfo/";
  std::error_code error;
  const std::string file = std::filesystem::read_symlink("/etc/localtime", error).string();
  const auto zones = file.find(Zones);
  if (zones == std::string::npos) return {};
  return file.substr(zones + Zones.size());
}

}  // namespace

LocalDevice::LocalDevice() {
  const auto fixed = [this](const char* name, DeviceFact fact) {
    _facts[name] = [fact = std::move(fact)] { return fact; };
  };
  utsname system{};
  ::uname(&system);
  fixed("IsTablet", false);
  fixed("LocaleCode", Locale());
  fixed("TimeZone", TimeZone());
  fixed("DeviceMemoryMB", Megabytes("/proc/meminfo", "MemTotal"));
  fixed("CPUManufacturerName", Text(FindLine("/proc/cpuinfo", "vendor_id")));
  fixed("CPUArchitectureName", Text(system.machine));
  fixed("CPUProcessorName", Text(FindLine("/proc/cpuinfo", "model name")));
  fixed("CPUMaxClockSpeedInMhz", MaxClockSpeed());
  fixed("CPUNumberOfLogicalCores", static_cast<double>(std::thread::hardware_concurrency()));

  _facts["CurrentMemoryMB"] = [] { return Megabytes("/proc/self/status", "VmRSS"); };
  _facts["RemainingMemoryMB"] = [] { return Megabytes("/proc/meminfo", "MemAvailable"); };

  const auto screen = [this](const char* name, auto member) {
    _facts[name] = [member] { return static_cast<double>(Display::Current().*member); };
  };
  screen("ScreenWidth", &Display::width);
  screen("ScreenHeight", &Display::height);
  screen("ScreenDpi", &Display::dpi);
  screen("DisplayCount", &Display::display_count);
  _facts["MainDisplaySize"] = [] {
    const Display& main = Display::Current();
    return std::to_string(main.width) + ":" + std::to_string(main.height);
  };
}

DeviceFact LocalDevice::Get(std::string_view name) const {
  const auto found = _facts.find(name);
  return found == _facts.end() ? DeviceFact() : found->second();
}

Task<std::optional<NativeDevice::AdvertisingId>> LocalDevice::RequestAdvertisingId() {
  return Task<std::optional<AdvertisingId>>::Done(std::nullopt);
}

Task<std::optional<std::string>> LocalDevice::RequestAppSetId() {
  return Task<std::optional<std::string>>::Done(std::nullopt);
}

}  // namespace Engine
