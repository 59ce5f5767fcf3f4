#pragma once

#include "engine/device/native_device.h"
#include "engine/device/system_files.h"

/// What Linux tells of the hardware, in the forms in which a `NativeDevice` answers. `system` is
/// the folder with /proc and /sys.
namespace Engine::Hardware {

using SystemFiles::Path;

// These facts are missing on a device without a battery.
DeviceFact BatteryPercentage(const Path& system);
/// 1 while it is charged, 0 while it is used.
DeviceFact ChargingMode(const Path& system);
DeviceFact BatteryTemperature(const Path& system);

/// 1 while the user saves power, otherwise 0.
DeviceFact PowerSaveMode(const Path& system);
/// From 0, all is well, to 4: too hot to go on like that.
DeviceFact ThermalState(const Path& system);

/// What leads to the internet: "wifi", "mobile" or "ethernet"; "none" when nothing does.
DeviceFact ConnectionType(const Path& system);

/// The disk with the program's data, and those that the user has plugged in, as JSON.
DeviceFact StorageInfos(const Path& system);

/// The "total" or "used" bytes of the first graphics card that has memory of its own, and tells.
std::optional<double> GraphicsMemory(const Path& system, const std::string& which);

/// The names of the devices for `use`, "playback" or "capture"; of all when it is empty.
std::vector<std::string> SoundDevices(const Path& system, std::string_view use = {});

std::vector<InputDevice> InputDevices(const Path& system);

}  // namespace Engine::Hardware
