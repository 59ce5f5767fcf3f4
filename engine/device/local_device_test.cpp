#include "engine/device/local_device.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

#include "engine/device/display.h"
#include "engine/storage/temporary_folder.h"

namespace Engine {
namespace {

TEST(LocalDevice, KnowsThisMachine) {
  const LocalDevice device;
  const auto number = [&](const char* name) { return std::get<double>(device.Get(name)); };
  EXPECT_GT(number("DeviceMemoryMB"), number("CurrentMemoryMB"));
  EXPECT_GT(number("DeviceMemoryMB"), number("RemainingMemoryMB"));
  EXPECT_GT(number("CurrentMemoryMB"), 1);
  EXPECT_GE(number("CPUNumberOfLogicalCores"), 1);
  EXPECT_FALSE(std::get<std::string>(device.Get("CPUArchitectureName")).empty());
  EXPECT_EQ(device.Get("CarrierName"), DeviceFact());
  for (const char* name : {"OperatingSystem", "DeviceModel", "DeviceName", "ConnectionType"}) {
    EXPECT_FALSE(std::get<std::string>(device.Get(name)).empty()) << name;
  }

  Display::Current() = {.width = 1080, .height = 1920};
  EXPECT_EQ(device.Get("MainDisplaySize"), DeviceFact("1080:1920"));
  EXPECT_EQ(number("ScreenHeight"), 1920);
  Display::Current() = {};
}

/// The folders of a notebook.
class Notebook : public TemporaryFolder {
 public:
  Notebook() {
    Write("sys/class/dmi/id/product_name", "Lantern 14\n");
    Write("sys/class/power_supply/AC/type", "Mains");
    Write("sys/class/power_supply/BAT0/type", "Battery");
    Write("sys/class/power_supply/BAT0/capacity", "83\n");
    Write("sys/class/power_supply/BAT0/status", "Discharging");
    Write("sys/class/thermal/thermal_zone0/temp", "96000");
    Write("sys/class/thermal/thermal_zone0/trip_point_0_temp", "105000");
    Write("sys/class/thermal/thermal_zone0/trip_point_0_type", "critical");
    Write("sys/class/thermal/thermal_zone0/trip_point_1_temp", "95000");
    Write("sys/class/thermal/thermal_zone0/trip_point_1_type", "passive");
    Write("sys/class/net/wlp3s0/wireless/status", "0");
    Write("proc/net/route",
          "Iface Destination Gateway Flags RefCnt Use Metric Mask\n"
          "wwan0 00000000 0100000A 0003 0 0 700 00000000\n"
          "wlp3s0 00000000 0100000A 0003 0 0 600 00000000\n");
    Write("proc/meminfo", "MemTotal: 16384 kB\nMemFree: 1024 kB\nMemAvailable: 8192 kB\n");
    Write("proc/self/status", "VmSize: 9000 kB\nVmRSS: 3072 kB\nVmData: 5 kB\n");
    Write("sys/class/drm/card0/device/mem_info_vram_total", "4194304");
    Write("sys/class/drm/card0/device/mem_info_vram_used", "1000");
    Write("proc/asound/pcm",
          "00-00: Speaker : Speaker : playback 1\n00-01: Mic : Mic : capture 1\n");
    Write(
        "proc/bus/input/devices",
        "I: Bus=0019\nN: Name=\"Power Button\"\nH: Handlers=kbd event0 \nB: PROP=0\nB: EV=3\n\n"
        "I: Bus=0011\nN: Name=\"Keys\"\nH: Handlers=sysrq kbd event1 \nB: PROP=0\nB: EV=120013\n\n"
        "I: Bus=0003\nN: Name=\"Pad\"\nH: Handlers=event2 js0 \nB: PROP=0\nB: EV=20000b\n\n");
  }

  void Write(const std::filesystem::path& name, std::string_view text) const {
    std::filesystem::create_directories((Path() / name).parent_path());
    std::ofstream(Path() / name) << text;
  }
};

TEST(LocalDevice, ReadsWhatLinuxTellsOfTheHardware) {
  const Notebook notebook;
  const LocalDevice device(notebook.Path());
  EXPECT_EQ(device.Get("DeviceModel"), DeviceFact("Lantern 14"));
  EXPECT_EQ(device.Get("RemainingBatteryPercentage"), DeviceFact(83.0));
  EXPECT_EQ(device.Get("ChargingMode"), DeviceFact(0.0));
  EXPECT_EQ(device.Get("ThermalState"), DeviceFact(2.0));
  EXPECT_EQ(device.Get("ConnectionType"), DeviceFact("wifi"));
  EXPECT_EQ(device.Get("GetPrimaryAudioInputDevice"), DeviceFact("Mic"));
  EXPECT_EQ(device.Get("AudioDeviceNames"), DeviceFact("Speaker;Mic"));

  std::vector<InputDevice::Kind> kinds;
  for (const auto& input : device.InputDevices()) kinds.push_back(input.kind);
  using enum InputDevice::Kind;
  EXPECT_EQ(kinds, (std::vector{Other, Keyboard, GameController}));
}

TEST(LocalDevice, TellsHowMuchMemoryThereIsAndIsUsed) {
  const Notebook notebook;
  const LocalDevice device(notebook.Path());
  const std::pair<const char*, double> facts[] = {
      {"DeviceMemoryMB", 16},  {"RemainingMemoryMB", 8}, {"CurrentMemoryMB", 3},
      {"UsedMemory", 3145728}, {"ReservedMemory", 5120}, {"GPUMemorySize", 4},
      {"GPUUsedMemory", 1000}};
  for (const auto& [name, value] : facts) EXPECT_EQ(device.Get(name), DeviceFact(value)) << name;
}

TEST(LocalDevice, OnlyABatteryThatRunsDownIsNotCharged) {
  const Notebook notebook;
  const LocalDevice device(notebook.Path());
  const std::pair<const char*, DeviceFact> modes[] = {{"Discharging", 0.0},
                                                      {"Charging", 1.0},
                                                      {"Full", 1.0},
                                                      {"Not charging", 1.0},
                                                      {"Unknown", {}}};
  for (const auto& [status, mode] : modes) {
    notebook.Write("sys/class/power_supply/BAT0/status", status);
    EXPECT_EQ(device.Get("ChargingMode"), mode) << status;
  }
}

TEST(LocalDevice, TakesLanguageAndTimeZoneFromTheSystem) {
  const char* const names[] = {"LC_ALL", "TZ"};
  std::optional<std::string> before[2];
  for (int i = 0; i < 2; ++i) {
    if (const char* value = std::getenv(names[i])) before[i] = value;
  }
  ::setenv("LC_ALL", "de_AT.UTF-8", 1);
  ::setenv("TZ", "Europe/Vienna", 1);
  EXPECT_EQ(LocalDevice().Get("LocaleCode"), DeviceFact("de-AT"));
  EXPECT_EQ(LocalDevice().Get("TimeZone"), DeviceFact("Europe/Vienna"));
  ::setenv("LC_ALL", "C.UTF-8", 1);
  EXPECT_EQ(LocalDevice().Get("LocaleCode"), DeviceFact("en-US"));
  for (int i = 0; i < 2; ++i) {
    before[i] ? ::setenv(names[i], before[i]->c_str(), 1) : ::unsetenv(names[i]);
  }
}

}  // namespace
}  // namespace Engine
