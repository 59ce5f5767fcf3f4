#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "core/text/enum_name.h"

/// The kinds of facts that are known about a device.
namespace Qorvel::Core::Platform {

namespace DeviceInfoConstants {
/// The value of a text that the device doesn't know.
inline constexpr auto UnknownValue = "Unknown";
inline constexpr auto ZeroedIDFA = "00000000-0000-0000-0000-000000000000";
}  // namespace DeviceInfoConstants

enum class TriState { False, True, Unknown };
enum class FormFactor { Unknown, Tablet, Phone, Desktop, NoValue };
enum class Platform { iOS, Android, Amazon, Windows, macOS, Web, Editor, Unknown, NoValue };
enum class PowerMode { NoValue = -1, Unknown, PowerSaver, Balanced, HighPerformance };
enum class BatteryChargingStatus { NoValue = -1, Unknown, Charging, Discharging };

enum class ThermalState {
  Unknown = -200,
  Other = -100,
  NoValue = -1,
  AndroidNone = 101,
  AndroidLight = 201,
  AndroidModerate = 301,
  AndroidSevere = 601,
  AndroidCritical = 800,
  AndroidEmergency = 901,
  AndroidShutdown = 1001,
  iOSNominal = 102,
  iOSFair = 202,
  iOSSerious = 602,
  iOSCritical = 802,
  MacOSNominal = 103,
  MacOSFair = 203,
  MacOSSerious = 603,
  MacOSCritical = 803,
  WindowsSafe = 104,
  WindowsWarning = 404,
  WindowsCritical = 804,
  WindowsNonRecoverable = 1004
};

// Numbers that are passed on as the device gives them.
enum class GPUArchitecture { NoValue = -1, Unknown };
enum class GPUMemoryType { NoValue = -1, Unknown };

enum class MemoryType {
  Unknown,
  Other,
  DRAM,
  SynchronousDRAM,
  CacheDRAM,
  EDO,
  EDRAM,
  VRAM,
  SRAM,
  RAM,
  ROM,
  Flash,
  EEPROM,
  FEPROM,
  EPROM,
  CDRAM,
  RAM3D,
  SDRAM,
  SGRAM,
  RDRAM,
  DDR,
  DDR2,
  DDR2FBDIMM,
  DDR3 = 24,
  FBD2,
  DDR4
};

enum class DeviceControllerType { Unknown, Touch, Mouse, Keyboard, GameController };

struct Size {
  float Width = 0;
  float Height = 0;
};

struct Rect {
  float X = 0;
  float Y = 0;
  float Width = 0;
  float Height = 0;
};

struct DeviceStorageInfo {
  bool IsExternalStorage = false;
  std::string TotalSizeInBytes;
  std::string RemainingSizeInBytes;
};

struct PhysicalMemoryInfo {
  std::string RamManufacturerName;
  MemoryType RamType = MemoryType::Unknown;
  std::string RamName;
  std::int64_t RamSize = 0;
  std::int64_t RamSpeed = 0;
};

struct MemoryUtilizationInfo {
  std::int64_t ProfilerUsedMemory = 0;
  std::int64_t ProfilerReservedMemory = 0;
  std::int64_t PerformanceProfile = 0;
  std::int64_t GfxUsedMemory = 0;
};

struct DeviceControllerInfo {
  DeviceControllerType Type = DeviceControllerType::Unknown;
  std::string DeviceControllerName;
  std::string ApiMethod;
};

}  // namespace Qorvel::Core::Platform

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Core::Platform::ThermalState> = [] {
  using enum Platform::ThermalState;
  return std::array{Unknown,          Other,
                    NoValue,          AndroidNone,
                    AndroidLight,     AndroidModerate,
                    AndroidSevere,    AndroidCritical,
                    AndroidEmergency, AndroidShutdown,
                    iOSNominal,       iOSFair,
                    iOSSerious,       iOSCritical,
                    MacOSNominal,     MacOSFair,
                    MacOSSerious,     MacOSCritical,
                    WindowsSafe,      WindowsWarning,
                    WindowsCritical,  WindowsNonRecoverable};
}();
