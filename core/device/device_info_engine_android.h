#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/device/device_info_base.h"
#include "core/files/preferences.h"
#include "engine/device/native_device.h"

namespace Qorvel::Core::Platform {

/// An Android phone or tablet, or what stands in its place. The device is asked once for what can't
/// change while the program runs.
class DeviceInfoEngineAndroid final : public DeviceInfoBase {
 public:
  /// The user agent names `product`, "Glintara/1.0".
  DeviceInfoEngineAndroid(std::shared_ptr<Engine::NativeDevice> device,
                          std::shared_ptr<Util::Preferences> preferences, std::string product);

  /// The program's data folder. If that can't be written to, the folder that the device keeps for
  /// this program alone.
  std::string PersistentDataPath() const override { return _persistent_data_path; }
  std::string DeviceUniqueIdentifier() const override { return _unique_identifier; }

  Core::Platform::Platform Platform() const override;
  Util::ClientId ClientId() const override;
  Core::Platform::FormFactor FormFactor() const override;
  std::string Manufacturer() const override { return Text("Manufacturer"); }
  std::string DeviceModel() const override { return Text("DeviceModel"); }
  std::string DeviceName() const override { return Text("DeviceName"); }
  std::string OperatingSystem() const override { return Text("OperatingSystem"); }
  std::optional<Version> OperatingSystemVersion() const override;
  std::string UserAgent() const override;

  std::string LocaleCode() const override { return Text("LocaleCode"); }
  std::string TimeZone() const override { return Text("TimeZone"); }
  std::string CarrierName() const override { return Text("CarrierName"); }
  std::string ConnectionType() const override { return Text("ConnectionType"); }

  TriState AreRemoteNotificationsEnabled() const override;
  TriState AreNotificationsDisplayed() const override;
  TriState IsAdTrackingEnabled() const override;
  std::string AndroidId() const override { return Text("AndroidId"); }
  std::string GoogleAdvertisingId() const override;
  std::string GoogleAppSetId() const override;

  double DeviceMemoryMB() const override { return Number("DeviceMemoryMB"); }
  double CurrentMemoryMB() const override { return Number("CurrentMemoryMB"); }
  double RemainingMemoryMB() const override { return Number("RemainingMemoryMB"); }
  Core::Platform::MemoryUtilizationInfo MemoryUtilizationInfo() const override;
  std::vector<DeviceStorageInfo> DeviceStorageInfos() const override;

  std::string CPUManufacturerName() const override { return Text("CPUManufacturerName"); }
  std::string CPUArchitectureName() const override { return Text("CPUArchitectureName"); }
  std::string CPUProcessorName() const override { return Text("CPUProcessorName"); }
  int CPUMaxClockSpeedInMhz() const override { return Integer("CPUMaxClockSpeedInMhz"); }
  int CPUNumberOfLogicalCores() const override { return Integer("CPUNumberOfLogicalCores"); }

  std::string GPUManufacturer() const override { return Text("GPUManufacturer"); }
  std::string GPUName() const override { return Text("GPUName"); }
  int GPUMemorySize() const override { return Integer("GPUMemorySize"); }
  std::string GPUDriverVersion() const override { return Text("GPUDriverVersion"); }
  std::string GPUDriverList() const override { return Text("GPUDriverList"); }
  std::string GraphicsApiName() const override { return Text("GraphicsApiName"); }
  std::string GraphicsApiVersion() const override { return Text("GraphicsApiVersion"); }
  std::string GraphicsApiFeatureLevel() const override { return Text("GraphicsApiFeatureLevel"); }

  int DisplayCount() const override;
  int ScreenWidth() const override { return Integer("ScreenWidth"); }
  int ScreenHeight() const override { return Integer("ScreenHeight"); }
  double ScreenDpi() const override { return Number("ScreenDpi"); }
  Size VirtualScreenSize() const override { return MainDisplaySize(); }
  Size MainDisplaySize() const override;
  Size MainDisplayPhysicalSize() const override;
  Rect MainDisplayNotchFrame() const override;
  float MainDisplayDpi() const override;
  int MainDisplayRefreshRate() const override;

  std::vector<std::string> AudioDevices() const override;
  std::string AudioPrimaryInputDevice() const override {
    return Text("GetPrimaryAudioInputDevice");
  }
  std::string AudioPrimaryOutputDevice() const override {
    return Text("GetPrimaryAudioOutputDevice");
  }
  std::string AudioPrimaryOutputChannels() const override {
    return Text("GetPrimaryAudioOutputChannels");
  }
  std::vector<DeviceControllerInfo> DeviceControllerInfos() const override;

  int DeviceBatteryLevelPercentage() const override {
    return Integer("RemainingBatteryPercentage");
  }
  PowerMode DevicePowerMode() const override;
  BatteryChargingStatus DeviceBatteryChargingStatus() const override;
  float TemperatureInCelsius() const override {
    return static_cast<float>(Number("BatteryTemperatureInCelsius"));
  }
  Core::Platform::ThermalState ThermalState() const override;

 private:
  std::string FindDataFolder() const;
  Engine::DeviceFact Ask(std::string_view name) const;
  // The fact that the device has under this name. "Unknown" or 0 when it is missing.
  std::string Text(std::string_view name) const;
  double Number(std::string_view name, double missing = 0) const;
  int Integer(std::string_view name, int missing = 0) const;

  bool IsAmazon() const;
  /// None on an Amazon device, and until the system has answered.
  const Engine::NativeDevice::AdvertisingId* KnownAdvertisingId() const;

  const std::shared_ptr<Engine::NativeDevice> _device;
  mutable std::map<std::string, Engine::DeviceFact, std::less<>> _lasting;
  const std::string _product;
  const std::string _persistent_data_path;
  const std::string _unique_identifier;
  const Engine::Task<std::optional<Engine::NativeDevice::AdvertisingId>> _advertising_id;
  const Engine::Task<std::optional<std::string>> _app_set_id;
};

}  // namespace Qorvel::Core::Platform
