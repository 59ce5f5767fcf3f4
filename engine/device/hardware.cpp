/*
 * Answers questions about battery, heat, network, disks, graphics, sound and input from the text
 * files that Linux keeps under /proc and /sys. Nothing is kept between calls, so each answer is
 * read anew. The paths start at `system`, but the space on disks is asked of the running machine.
 * A battery or heat value that can't be read becomes an empty fact, not an error.
 */
#include "engine/device/hardware.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "engine/runtime/plain_text.h"
#include "engine/storage/folders.h"

namespace Engine::Hardware {

using namespace SystemFiles;

namespace {

// Keeps a missing number missing instead of making it 0. With a unit of 0.1, as for tenths of a
// degree, 315 becomes 31.5.
DeviceFact Known(std::optional<double> number, double unit = 1) {
  return number ? DeviceFact(*number * unit) : DeviceFact();
}

/// The folder of the device's own battery, not of a mouse's. Without a battery, this folder doesn't
/// exist.
Path Battery(const Path& system) {
  for (const Path& supply : Parts(system / "sys/class/power_supply")) {
    if (ReadLine(supply / "type") == "Battery" && ReadLine(supply / "scope") != "Device") {
      return supply;
    }
  }
  return system / "sys/class/power_supply/none";
}

/// How hot a zone is when it reaches a trip point of this type, where the fan turns on, work slows
/// down, and so on.
double StateAt(std::string_view trip) {
  if (trip == "active") return 1;
  if (trip == "passive") return 2;
  if (trip == "hot") return 3;
  // Other types, "critical" among them, count as the worst.
  return 4;
}

/// The network device of the default route with the lowest metric.
std::string DefaultRoute(const Path& system) {
  std::ifstream routes(system / "proc/net/route");
  std::string line;
  std::getline(routes, line);
  std::string best;
  for (int lowest = 0; std::getline(routes, line);) {
    std::istringstream columns(line);
    std::string device, destination, skipped;
    int metric = 0;
    // The metric is the seventh column, after four that don't matter here.
    columns >> device >> destination >> skipped >> skipped >> skipped >> skipped >> metric;
    // The first default route is taken whatever its metric, since `lowest` means nothing until
    // `best` is set. With eth0 at 100 and wlan0 at 600, eth0 wins; of equals, the earlier one
    // does.
    if (destination != "00000000" || (!best.empty() && metric >= lowest)) continue;
    best = device;
    lowest = metric;
  }
  return best;
}

std::string StorageInfo(const Path& folder, bool is_external) {
  std::error_code error;
  const auto space = std::filesystem::space(folder, error);
  // The empty text tells StorageInfos to leave this folder out.
  if (error) return {};
  return std::string(R"({"IsExternal":)") + (is_external ? "true" : "false") +
         R"(,"TotalSizeInBytes":)" + std::to_string(space.capacity) + R"(,"FreeSizeInBytes":)" +
         std::to_string(space.available) + "}";
}

InputDevice::Kind KindOf(std::string_view handlers, std::string_view properties, bool has_repeat) {
  using enum InputDevice::Kind;
  constexpr std::string_view IsTouchedDirectly = "2";
  // Asked first, as a touch screen can have a mouse handler as well.
  if (properties == IsTouchedDirectly) return Touch;
  if (handlers.find("js") != std::string_view::npos) return GameController;
  if (handlers.find("mouse") != std::string_view::npos) return Mouse;
  return has_repeat ? Keyboard : Other;  // power buttons have keys, too
}

}  // namespace

DeviceFact BatteryPercentage(const Path& system) {
  return Known(ReadNumber(Battery(system) / "capacity"));
}

DeviceFact ChargingMode(const Path& system) {
  const std::string status = ReadLine(Battery(system) / "status");
  if (status.empty() || status == "Unknown") return {};
  // Whatever isn't "Discharging" gives 1, so "Full" and "Not charging" do, too.
  return status == "Discharging" ? 0.0 : 1.0;
}

DeviceFact BatteryTemperature(const Path& system) {
  return Known(ReadNumber(Battery(system) / "temp"), 0.1);
}

DeviceFact PowerSaveMode(const Path& system) {
  const std::string profile = ReadLine(system / "sys/firmware/acpi/platform_profile");
  if (profile.empty()) return {};
  return profile == "low-power" || profile == "quiet" ? 1.0 : 0.0;
}

DeviceFact ThermalState(const Path& system) {
  DeviceFact state;
  for (const Path& zone : Parts(system / "sys/class/thermal", "thermal_zone")) {
    const auto temperature = ReadNumber(zone / "temp");
    if (!temperature) continue;
    // One readable zone is enough to turn the missing answer into 0, and `std::get` below relies
    // on a number being there.
    if (state.index() == 0) state = 0.0;
    for (int i = 0;; ++i) {
      const std::string trip = "trip_point_" + std::to_string(i);
      const auto limit = ReadNumber(zone / (trip + "_temp"));
      // Trip points are numbered from 0, so the first missing one ends the zone.
      if (!limit) break;
      // A limit of 0 or less isn't taken as a threshold. At 85000, with a passive point at 80000
      // and a critical one at 100000, only the first is reached and the state is 2.
      if (*limit <= 0 || *temperature < *limit) continue;
      state = std::max(std::get<double>(state), StateAt(ReadLine(zone / (trip + "_type"))));
    }
  }
  return state;
}

DeviceFact ConnectionType(const Path& system) {
  const std::string device = DefaultRoute(system);
  if (device.empty()) return "none";
  const Path folder = system / "sys/class/net" / device;
  std::error_code error;
  if (std::filesystem::exists(folder / "wireless", error)) return "wifi";
  // Modems have names like wwan0 or ppp0; what is neither that nor wireless, even a tunnel, counts
  // as ethernet.
  return device.starts_with("ww") || device.starts_with("ppp") ? "mobile" : "ethernet";
}

DeviceFact StorageInfos(const Path& system) {
  std::string infos = StorageInfo(DataFolder(), false);
  std::ifstream mounts(system / "proc/mounts");
  for (std::string line; std::getline(mounts, line);) {
    std::string_view rest = line;
    TakeUntil(rest, " ");
    const std::string_view folder = TakeUntil(rest, " ");
    if (!folder.starts_with("/media/") && !folder.starts_with("/run/media/")) continue;
    const std::string info = StorageInfo(folder, true);
    // The comma depends on `infos`, as the data folder may have given nothing.
    if (!info.empty()) infos += (infos.empty() ? "" : ",") + info;
  }
  return '[' + infos + ']';
}

std::optional<double> GraphicsMemory(const Path& system, const std::string& which) {
  for (const Path& card : Parts(system / "sys/class/drm", "card")) {
    const auto bytes = ReadNumber(card / "device" / ("mem_info_vram_" + which));
    if (bytes) return bytes;
  }
  return {};
}

/// A line is "00-00: ALC257 Analog : ALC257 Analog : playback 1 : capture 1".
std::vector<std::string> SoundDevices(const Path& system, std::string_view use) {
  std::vector<std::string> names;
  std::ifstream devices(system / "proc/asound/pcm");
  for (std::string line; std::getline(devices, line);) {
    std::string_view rest = line;
    TakeUntil(rest, ":");
    const std::string_view name = Trimmed(TakeUntil(rest, ":"));
    // An empty `use` is found in any text, so it keeps all devices.
    if (rest.find(use) == std::string_view::npos) continue;
    names.emplace_back(name);
  }
  return names;
}

/// A device is a few lines such as `N: Name="Power Button"`, then an empty one.
std::vector<InputDevice> InputDevices(const Path& system) {
  std::vector<InputDevice> devices;
  std::ifstream table(system / "proc/bus/input/devices");
  std::string name, handlers, properties;
  bool has_repeat = false;
  const auto value_of = [](std::string_view line) {
    TakeUntil(line, "=");
    return std::string(Trimmed(line));
  };
  for (std::string line; std::getline(table, line);) {
    if (line.starts_with("N: Name=")) {
      name = value_of(line);
      std::erase(name, '"');
    }
    if (line.starts_with("H: Handlers=")) handlers = value_of(line);
    if (line.starts_with("B: PROP=")) properties = value_of(line);
    // The bits are written in hexadecimal: "120013" has six digits, so a bit from the 21st on is
    // set, while "3" has one digit.
    if (line.starts_with("B: EV=")) has_repeat = value_of(line).size() > 5;  // the 21st bit
    // The empty line ends a device, and only then are all its lines read.
    if (!line.empty()) continue;
    devices.push_back({KindOf(handlers, properties, has_repeat), name, "evdev"});
  }
  return devices;
}

}  // namespace Engine::Hardware
