#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/device/device_facts.h"
#include "core/device/version.h"
#include "core/values/client_id.h"
#include "engine/device/region.h"
#include "engine/runtime/task.h"

namespace Qorvel::Core::Platform {

/// What the program knows about the device it runs on. This base class knows nothing, and returns
/// "Unknown", 0 or none, but for the user's region. For the main thread.
class DeviceInfoBase {
 public:
  virtual ~DeviceInfoBase() = default;

  virtual std::string PersistentDataPath() const;
  /// Unique to this installation, and the same until the game is removed.
  virtual std::string DeviceUniqueIdentifier() const;

  virtual Core::Platform::Platform Platform() const { return Core::Platform::Platform::Unknown; }
  virtual Util::ClientId ClientId() const { return Util::ClientId::Unknown; }
  virtual Core::Platform::FormFactor FormFactor() const { return {}; }
  virtual std::string Manufacturer() const { return Unknown; }
  virtual std::string DeviceModel() const { return Unknown; }
  virtual std::string DeviceName() const { return Unknown; }
  virtual std::string OperatingSystem() const { return Unknown; }
  virtual std::optional<Version> OperatingSystemVersion() const { return std::nullopt; }
  virtual std::string UserAgent() const { return Unknown; }

  virtual std::string LocaleCode() const { return Engine::SystemLocale(); }
  virtual std::string PreferredLanguage() const { return LocaleCode(); }
  virtual std::string TimeZone() const { return Engine::SystemTimeZone(); }
  virtual std::string CarrierName() const { return Unknown; }
  virtual std::string ConnectionType() const { return Unknown; }

  virtual TriState AreRemoteNotificationsEnabled() const { return TriState::Unknown; }
  virtual TriState AreNotificationsDisplayed() const { return TriState::Unknown; }
  virtual TriState IsAdTrackingEnabled() const { return TriState::Unknown; }
  virtual std::string AndroidId() const { return Unknown; }
  virtual std::string GoogleAdvertisingId() const { return Unknown; }
  virtual std::string GoogleAppSetId() const { return Unknown; }

  virtual double DeviceMemoryMB() const { return 0; }
  /// The memory that the program uses.
  virtual double CurrentMemoryMB() const { return 0; }
  virtual double RemainingMemoryMB() const { return -1; }
  virtual std::vector<PhysicalMemoryInfo> PhysicalMemoryInfos() const { return {}; }
  virtual Core::Platform::MemoryUtilizationInfo MemoryUtilizationInfo() const { return {}; }
  virtual std::vector<DeviceStorageInfo> DeviceStorageInfos() const { return {}; }

  virtual std::string CPUManufacturerName() const { return Unknown; }
  virtual std::string CPUArchitectureName() const { return Unknown; }
  virtual std::string CPUProcessorName() const { return Unknown; }
  virtual int CPUMaxClockSpeedInMhz() const { return 0; }
  virtual int CPUNumberOfPhysicalCores() const { return 0; }
  virtual int CPUNumberOfLogicalCores() const { return 0; }
  virtual Engine::Task<int> CPULoadPercentage() { return Engine::Task<int>::Done(-1); }

  virtual std::string GPUManufacturer() const { return Unknown; }
  virtual std::string GPUName() const { return Unknown; }
  virtual Core::Platform::GPUArchitecture GPUArchitecture() const { return {}; }
  virtual Core::Platform::GPUMemoryType GPUMemoryType() const { return {}; }
  virtual int GPUMemorySize() const { return 0; }
  virtual std::string GPUDriverVersion() const { return Unknown; }
  virtual std::string GPUDriverList() const { return Unknown; }
  virtual std::string GraphicsApiName() const { return Unknown; }
  virtual std::string GraphicsApiVersion() const { return Unknown; }
  virtual std::string GraphicsApiFeatureLevel() const { return Unknown; }

  // In pixels; the physical size is in inches.
  virtual int DisplayCount() const { return 0; }
  virtual int ScreenWidth() const { return 0; }
  virtual int ScreenHeight() const { return 0; }
  virtual double ScreenDpi() const { return 0; }
  virtual Size VirtualScreenSize() const { return {}; }
  virtual Size MainDisplaySize() const { return {}; }
  virtual Size MainDisplayPhysicalSize() const { return {}; }
  virtual Rect MainDisplayNotchFrame() const { return {}; }
  virtual float MainDisplayDpi() const { return 0; }
  virtual int MainDisplayRefreshRate() const { return 0; }

  virtual std::vector<std::string> AudioDevices() const { return {}; }
  virtual std::string AudioPrimaryInputDevice() const { return Unknown; }
  virtual std::string AudioPrimaryOutputDevice() const { return Unknown; }
  virtual std::string AudioPrimaryOutputChannels() const { return Unknown; }
  virtual std::vector<DeviceControllerInfo> DeviceControllerInfos() const { return {}; }

  virtual int DeviceBatteryLevelPercentage() const { return 0; }
  virtual PowerMode DevicePowerMode() const { return PowerMode::Unknown; }
  virtual BatteryChargingStatus DeviceBatteryChargingStatus() const {
    return BatteryChargingStatus::Unknown;
  }
  virtual float TemperatureInCelsius() const { return 0; }
  virtual Core::Platform::ThermalState ThermalState() const {
    return Core::Platform::ThermalState::Unknown;
  }

 protected:
  static constexpr auto Unknown = DeviceInfoConstants::UnknownValue;
};

}  // namespace Qorvel::Core::Platform
