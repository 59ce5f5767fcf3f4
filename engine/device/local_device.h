#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>

#include "engine/device/native_device.h"

namespace Engine {

/// This machine in the place of a phone: it tells what Linux knows of itself and its hardware. It
/// has no phone network, and no advertising services.
class LocalDevice final : public NativeDevice {
 public:
  /// `system` is the folder with /proc and /sys.
  explicit LocalDevice(const std::filesystem::path& system = "/");

  /// Adds a fact that another part of the program finds out: see `AddGraphicsFacts`.
  void Add(std::string name, std::function<DeviceFact()> fact) {
    _facts[std::move(name)] = std::move(fact);
  }

  DeviceFact Get(std::string_view name) const override;
  std::vector<InputDevice> InputDevices() const override;
  Task<std::optional<AdvertisingId>> RequestAdvertisingId() override;
  Task<std::optional<std::string>> RequestAppSetId() override;

 private:
  void AddMachine();
  void AddMemory();
  void AddSound();
  void AddDisplay();

  const std::filesystem::path _system;
  std::map<std::string, std::function<DeviceFact()>, std::less<>> _facts;
};

}  // namespace Engine
