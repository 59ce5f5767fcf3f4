/*
 * Builds a table of named facts, filled by the constructor and asked through Get. Some texts, such
 * as the model, are read during construction and then stay as they are; most other facts are
 * functions that look at the system's files or at the Display again whenever they are asked. These
 * functions hold copies of the system folder and don't refer to this object. A fact that can't be
 * found out is an empty DeviceFact, and so is one with an unknown name.
 */
#include "engine/device/local_device.h"

#include <sys/utsname.h>
#include <thread>
#include <utility>

#include "engine/device/display.h"
#include "engine/device/hardware.h"
#include "engine/device/region.h"
#include "engine/runtime/plain_text.h"

namespace Engine {

using namespace SystemFiles;

namespace {

constexpr double BytesPerKilobyte = 1024;
constexpr double KilobytesPerMegabyte = 1024;

// An empty text means that nothing was found, so it becomes a missing fact.
DeviceFact Text(std::string text) {
  return text.empty() ? DeviceFact() : DeviceFact(std::move(text));
}

DeviceFact Scaled(std::optional<double> number, double unit) {
  return number ? DeviceFact(*number * unit) : DeviceFact();
}

/// "7.3.0-13-amd64" is "Linux 7.3.0".
std::string OperatingSystem(const utsname& system) {
  const std::string release = system.release;
  // A release without a suffix is kept whole, as `substr` then takes all the rest.
  return std::string(system.sysname) + ' ' +
         release.substr(0, release.find_first_not_of("0123456789."));
}

/// Boards without a BIOS have a device tree, and virtual machines neither.
std::string Model(const Path& system, const utsname& names) {
  for (const char* file : {"sys/class/dmi/id/product_name", "proc/device-tree/model"}) {
    const std::string model = ReadLine(system / file);
    if (!model.empty()) return model.c_str();  // a device tree ends its texts with a zero
  }
  // At least the kind of processor, such as "x86_64", is known.
  return names.machine;
}

DeviceFact MaxClockSpeed(const Path& system) {
  const auto kilohertz =
      ReadNumber(system / "sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq");
  // 4200000 kHz is 4200 MHz. Without this file, as in many virtual machines, the speed in cpuinfo
  // has to do, which can be the current one instead of the highest.
  if (kilohertz) return *kilohertz / 1000;
  return Scaled(NumberIn(FindLine(system / "proc/cpuinfo", "cpu MHz")), 1);
}

}  // namespace

LocalDevice::LocalDevice(const std::filesystem::path& system) : _system(system) {
  AddMachine();
  AddMemory();
  AddSound();
  AddDisplay();
}

void LocalDevice::AddMachine() {
  const auto add = [this](const char* name, auto ask) {
    // Keeps the question, so each Get reads a fresh value, whereas `add_text` below keeps the
    // answer.
    Add(name, [ask, system = _system] { return ask(system); });
  };
  const auto add_text = [this](const char* name, std::string text) {
    Add(name, [fact = Text(std::move(text))] { return fact; });
  };
  // Zeroed first, so that its texts can be read even if `uname` fails.
  utsname names{};
  ::uname(&names);
  add_text("DeviceName", names.nodename);
  add_text("DeviceModel", Model(_system, names));
  add_text("Manufacturer", ReadLine(_system / "sys/class/dmi/id/sys_vendor"));
  add_text("OperatingSystem", OperatingSystem(names));
  add_text("LocaleCode", SystemLocale());
  add_text("TimeZone", SystemTimeZone());
  add_text("CPUManufacturerName", FindLine(_system / "proc/cpuinfo", "vendor_id"));
  add_text("CPUArchitectureName", names.machine);
  add_text("CPUProcessorName", FindLine(_system / "proc/cpuinfo", "model name"));
  add("CPUMaxClockSpeedInMhz", MaxClockSpeed);
  // A 0 means that the standard library can't tell.
  Add("CPUNumberOfLogicalCores",
      [] { return static_cast<double>(std::thread::hardware_concurrency()); });
  add("IsTablet", [](const Path& root) {
    constexpr auto Tablet = "30";
    return ReadLine(root / "sys/class/dmi/id/chassis_type") == Tablet;
  });
  // This machine shows no notifications while the game isn't running.
  Add("AreRemoteNotificationsEnabled", [] { return false; });
  add_text("AreNotificationsDisplayed", "False");

  add("ConnectionType", Hardware::ConnectionType);
  add("RemainingBatteryPercentage", Hardware::BatteryPercentage);
  add("ChargingMode", Hardware::ChargingMode);
  add("BatteryTemperatureInCelsius", Hardware::BatteryTemperature);
  add("IsPowerSaveMode", Hardware::PowerSaveMode);
  add("ThermalState", Hardware::ThermalState);
  add("GetDeviceStorageInfos", Hardware::StorageInfos);
}

void LocalDevice::AddMemory() {
  const auto add = [this](const char* name, const char* table, const char* line, double unit) {
    // `line` is kept as a bare pointer, so it has to be a literal or live as long as the fact.
    Add(name, [=, file = _system / table] { return Scaled(NumberIn(FindLine(file, line)), unit); });
  };
  // These files count in kilobytes: 16777216 of them are 16384 MB.
  constexpr double Megabytes = 1 / KilobytesPerMegabyte;
  add("DeviceMemoryMB", "proc/meminfo", "MemTotal", Megabytes);
  add("RemainingMemoryMB", "proc/meminfo", "MemAvailable", Megabytes);
  add("CurrentMemoryMB", "proc/self/status", "VmRSS", Megabytes);
  add("UsedMemory", "proc/self/status", "VmRSS", BytesPerKilobyte);
  add("ReservedMemory", "proc/self/status", "VmData", BytesPerKilobyte);
  Add("GPUMemorySize", [system = _system] {
    // This number comes in bytes, so it is divided by 1024 twice: 8589934592 becomes 8192.
    return Scaled(Hardware::GraphicsMemory(system, "total"), Megabytes / BytesPerKilobyte);
  });
  Add("GPUUsedMemory",
      [system = _system] { return Scaled(Hardware::GraphicsMemory(system, "used"), 1); });
}

void LocalDevice::AddSound() {
  const auto first = [this](const char* name, const char* use) {
    Add(name, [use, system = _system] {
      const auto names = Hardware::SoundDevices(system, use);
      return names.empty() ? DeviceFact() : DeviceFact(names.front());
    });
  };
  first("GetPrimaryAudioInputDevice", "capture");
  first("GetPrimaryAudioOutputDevice", "playback");
  Add("AudioDeviceNames",
      [system = _system] { return Text(Joined(Hardware::SoundDevices(system), ";")); });
  Add("GetPrimaryAudioOutputChannels", [system = _system] {
    // The kernel lists the channels only while this sound device is open, so the fact is missing
    // when nothing plays.
    return Text(FindLine(system / "proc/asound/card0/pcm0p/sub0/hw_params", "channels"));
  });
}

void LocalDevice::AddDisplay() {
  const auto screen = [this](const char* name, auto member) {
    // Keeps only which member to read, as the window may be opened, and the display filled in,
    // after this object is made.
    Add(name, [member] { return static_cast<double>(Display::Current().*member); });
  };
  screen("ScreenWidth", &Display::width);
  screen("ScreenHeight", &Display::height);
  screen("ScreenDpi", &Display::dpi);
  screen("DisplayCount", &Display::display_count);
  Add("MainDisplaySize", [] {
    const Display& main = Display::Current();
    return std::to_string(main.width) + ":" + std::to_string(main.height);
  });
}

DeviceFact LocalDevice::Get(std::string_view name) const {
  const auto found = _facts.find(name);
  // The function runs here, on the caller's thread, so facts about the display may be asked only
  // on the main thread.
  return found == _facts.end() ? DeviceFact() : found->second();
}

std::vector<InputDevice> LocalDevice::InputDevices() const {
  return Hardware::InputDevices(_system);
}

Task<std::optional<NativeDevice::AdvertisingId>> LocalDevice::RequestAdvertisingId() {
  // The task is done at once, without an id, so a caller never waits for one.
  return Task<std::optional<AdvertisingId>>::Done(std::nullopt);
}

Task<std::optional<std::string>> LocalDevice::RequestAppSetId() {
  return Task<std::optional<std::string>>::Done(std::nullopt);
}

}  // namespace Engine
