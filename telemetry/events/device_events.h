#pragma once

#include <array>

#include "telemetry/events/q_track_event.h"

/// What telemetry is told about the device and how it copes.
namespace Qorvel::Qdk::Services::Track {

struct QTrackDeviceId : QTrackEvent {
  static constexpr auto EventName = "count.device_id";
  EventText DeviceId{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_id");
    member("kingdom", r.DeviceId);
  }
};

struct QTrackDeviceLocale : QTrackEvent {
  static constexpr auto EventName = "count.device_locale";
  EventText DeviceLang{};

  static void Members(auto& r, auto&& member) {
    member("counter", "locale");
    member("phylum", "device_platform_lang");
    member("kingdom", r.DeviceLang);
  }
};

struct QTrackDeviceAudio : QTrackEvent {
  static constexpr auto EventName = "count.device_audio";
  EventText AudioChannel{};
  EventText DeviceList{};
  EventText PrimaryInputDevice{};
  EventText PrimaryOutputDevice{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_audio");
    member("class", r.AudioChannel);
    member("genus", r.DeviceList);
    member("phylum", r.PrimaryInputDevice);
    member("kingdom", r.PrimaryOutputDevice);
  }
};

struct QTrackDeviceController : QTrackEvent {
  static constexpr auto EventName = "count.device_controller";
  enum class EControllerCategory { Touch, Mouse, Keyboard, Controller, Other };
  friend constexpr auto EnumTexts(EControllerCategory) {
    return std::array{"touch", "mouse", "keyboard", "controller", "other"};
  }
  std::optional<EControllerCategory> ControllerCategory{};
  EventText ApiMethod{};
  EventText ControllerName{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_controller");
    member("attribute", r.ControllerCategory);
    member("phylum", r.ApiMethod);
    member("genus", r.ControllerName);
  }
};

struct QTrackDeviceCpuProfile : QTrackEvent {
  static constexpr auto EventName = "count.device_cpu_profile";
  EventText Architecture{};
  EventText Brand{};
  EventText MaxClockSpeedMegaHertz{};
  EventText Name{};
  EventNumber NumberLogicalProcessors{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_cpu_profile");
    member("kingdom", r.Architecture);
    member("attribute", r.Brand);
    member("class", r.MaxClockSpeedMegaHertz);
    member("genus", r.Name);
    member("value", r.NumberLogicalProcessors);
  }
};

struct QTrackDeviceDisplay : QTrackEvent {
  static constexpr auto EventName = "count.device_display";
  EventText DisplayCount{};
  EventText PixelsPrimaryDisplay{};
  EventNumber RefreshRateHertz{};
  EventText VirtualScreenDimensionsPixels{};
  EventText NotchSizePixels{};
  EventText ScreenDensityPPI{};
  EventText ScreenSizePixels{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_display");
    member("attribute", r.DisplayCount);
    member("kingdom", r.PixelsPrimaryDisplay);
    member("value", r.RefreshRateHertz);
    member("phylum", r.VirtualScreenDimensionsPixels);
    member("class", r.NotchSizePixels);
    member("genus", r.ScreenDensityPPI);
    member("family", r.ScreenSizePixels);
  }
};

struct QTrackDeviceGpuDriver : QTrackEvent {
  static constexpr auto EventName = "count.device_gpu_driver";
  EventText Brand{};
  EventText DisplayDrivers{};
  EventText DriverVersion{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_gpu_driver");
    member("attribute", r.Brand);
    member("genus", r.DisplayDrivers);
    member("kingdom", r.DriverVersion);
  }
};

struct QTrackDeviceGpuProfile : QTrackEvent {
  static constexpr auto EventName = "count.device_gpu_profile";
  enum class EArchitecture {
    Unknown,
    Cga,
    Ega,
    Vga,
    Svga,
    Mda,
    Hgc,
    Mcga,
    A8514,
    Xga,
    LinearFrameBuffer,
    Pc98
  };
  friend constexpr auto EnumTexts(EArchitecture) {
    return std::array{"unknown",
                      "cga",
                      "ega",
                      "vga",
                      "svga",
                      "mda",
                      "hgc",
                      "mcga",
                      "a_8514",
                      "xga",
                      "linear_frame_buffer",
                      "pc_98"};
  }
  enum class EVideoMemoryType {
    Unknown,
    Vram,
    Dram,
    Sram,
    Wram,
    EdoRam,
    BurstSynchronousDram,
    PipelinedBurstSram,
    Cdram,
    Ram3d,
    Sdram,
    Sgram
  };
  friend constexpr auto EnumTexts(EVideoMemoryType) {
    return std::array{"unknown",
                      "vram",
                      "dram",
                      "sram",
                      "wram",
                      "edo_ram",
                      "burst_synchronous_dram",
                      "pipelined_burst_sram",
                      "cdram",
                      "ram_3d",
                      "sdram",
                      "sgram"};
  }
  std::optional<EArchitecture> Architecture{};
  EventText Brand{};
  EventText Name{};
  std::optional<EVideoMemoryType> VideoMemoryType{};
  EventNumber VideoRamBytes{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_gpu_profile");
    member("kingdom", r.Architecture);
    member("attribute", r.Brand);
    member("genus", r.Name);
    member("class", r.VideoMemoryType);
    member("value", r.VideoRamBytes);
  }
};

struct QTrackDeviceGraphicsApi : QTrackEvent {
  static constexpr auto EventName = "count.device_graphics_api";
  EventText DriverVersionNumber{};
  EventText GraphicsApiName{};
  EventText FeatureLevel{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_graphics_api");
    member("kingdom", r.DriverVersionNumber);
    member("attribute", r.GraphicsApiName);
    member("genus", r.FeatureLevel);
  }
};

struct QTrackDeviceMemoryCapacityBytes : QTrackEvent {
  static constexpr auto EventName = "count.device_memory_capacity_bytes";
  EventText DeviceMemoryCapacityBytes{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_memory_capacity_bytes");
    member("kingdom", r.DeviceMemoryCapacityBytes);
  }
};

struct QTrackDeviceRamProfile : QTrackEvent {
  static constexpr auto EventName = "count.device_ram_profile";
  enum class EArchitecture {
    Ram3d,
    Cache,
    Cdram,
    Ddr,
    Ddr2,
    Ddr2FbDimm,
    Ddr3,
    Ddr4,
    Dram,
    Edo,
    Edram,
    Eeprom,
    Eprom,
    Fbd2,
    Feprom,
    Flash,
    Other,
    Ram,
    Rdram,
    Rom,
    Sdram,
    Sgram,
    Sram,
    Synchronous,
    Unknown,
    Vram
  };
  friend constexpr auto EnumTexts(EArchitecture) {
    return std::array{
        "ram_3d", "cache", "cdram",  "ddr",   "ddr2", "ddr2_fb_dimm", "ddr3",    "ddr4",  "dram",
        "edo",    "edram", "eeprom", "eprom", "fbd2", "feprom",       "flash",   "other", "ram",
        "rdram",  "rom",   "sdram",  "sgram", "sram", "synchronous",  "unknown", "vram"};
  }
  std::optional<EArchitecture> Architecture{};
  EventText Brand{};
  EventText CapacityBytes{};
  EventText Name{};
  EventNumber RelativePosition{};
  EventText Speed{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_ram_profile");
    member("kingdom", r.Architecture);
    member("attribute", r.Brand);
    member("class", r.CapacityBytes);
    member("genus", r.Name);
    member("value", r.RelativePosition);
    member("family", r.Speed);
  }
};

struct QTrackDeviceStorageProfile : QTrackEvent {
  static constexpr auto EventName = "count.device_storage_profile";
  enum class EInternalOrExternal { Internal, External };
  friend constexpr auto EnumTexts(EInternalOrExternal) {
    return std::array{"internal", "external"};
  }
  EventText Attribute{};
  std::optional<EInternalOrExternal> InternalOrExternal{};
  EventText RemainingSizeBytes{};
  EventText TotalSizeBytes{};
  EventNumber Value{};
  EventText Brand{};

  static void Members(auto& r, auto&& member) {
    member("counter", "device_storage_profile");
    member("attribute", r.Attribute);
    member("kingdom", r.InternalOrExternal);
    member("phylum", r.RemainingSizeBytes);
    member("class", r.TotalSizeBytes);
    member("value", r.Value);
    member("genus", r.Brand);
  }
};

struct QTrackPerformanceBattery : QTrackEvent {
  static constexpr auto EventName = "countdetail.performance_battery";
  enum class EPowerSetting { PowerSaver, Balanced, HighPerformance, Unknown };
  friend constexpr auto EnumTexts(EPowerSetting) {
    return std::array{"power_saver", "balanced", "high_performance", "unknown"};
  }
  EventNumber BatteryRemainingPercent{};
  EventText BatteryStatus{};
  std::optional<EPowerSetting> PowerSetting{};

  static void Members(auto& r, auto&& member) {
    member("string1", "performance_battery");
    member("number1", r.BatteryRemainingPercent);
    member("string2", UnlessEmpty(r.BatteryStatus));
    member("string3", r.PowerSetting);
  }
};

struct QTrackPerformanceCpuUtilization : QTrackEvent {
  static constexpr auto EventName = "countdetail.performance_cpu_utilization";
  EventText TotalNumberOfCores{};
  EventText TotalSpeedMegaHertz{};
  EventText TotalUtilizationPercent{};
  EventNumber PercentLoad1p{};
  EventNumber PercentLoad5p{};
  EventNumber PercentLoad25p{};
  EventNumber PercentLoad50p{};
  EventNumber PercentLoad75p{};
  EventNumber PercentLoad95p{};
  EventNumber PercentLoad99p{};

  static void Members(auto& r, auto&& member) {
    member("string1", "performance_cpu_utilization");
    member("string2", UnlessEmpty(r.TotalNumberOfCores));
    member("string3", UnlessEmpty(r.TotalSpeedMegaHertz));
    member("string4", UnlessEmpty(r.TotalUtilizationPercent));
    member("number1", r.PercentLoad1p);
    member("number2", r.PercentLoad5p);
    member("number3", r.PercentLoad25p);
    member("number4", r.PercentLoad50p);
    member("number5", r.PercentLoad75p);
    member("number6", r.PercentLoad95p);
    member("number7", r.PercentLoad99p);
  }
};

struct QTrackPerformanceMemoryUtilization : QTrackEvent {
  static constexpr auto EventName = "countdetail.performance_memory_utilization";
  EventNumber AudioReservedMemory{};
  EventNumber AudioUsedMemory{};
  EventNumber GCReservedMemory{};
  EventNumber GCUsedMemory{};
  EventNumber GfxReservedMemory{};
  EventNumber GfxUsedMemory{};
  EventNumber ProfilerReservedMemory{};
  EventNumber ProfilerUsedMemory{};
  EventText TotalReservedMemory{};
  EventText TotalUsedMemory{};
  EventText SystemUsedMemory{};
  EventText VideoReservedMemory{};
  EventText VideoUsedMemory{};
  EventText PerformanceProfile{};

  static void Members(auto& r, auto&& member) {
    member("string1", "performance_memory_utilization");
    member("number1", r.AudioReservedMemory);
    member("number2", r.AudioUsedMemory);
    member("number3", r.GCReservedMemory);
    member("number4", r.GCUsedMemory);
    member("number5", r.GfxReservedMemory);
    member("number6", r.GfxUsedMemory);
    member("number7", r.ProfilerReservedMemory);
    member("number8", r.ProfilerUsedMemory);
    member("string2", UnlessEmpty(r.TotalReservedMemory));
    member("string3", UnlessEmpty(r.TotalUsedMemory));
    member("string4", UnlessEmpty(r.SystemUsedMemory));
    member("string5", UnlessEmpty(r.VideoReservedMemory));
    member("string6", UnlessEmpty(r.VideoUsedMemory));
    member("string7", UnlessEmpty(r.PerformanceProfile));
  }
};

struct QTrackPerformanceThermal : QTrackEvent {
  static constexpr auto EventName = "countdetail.performance_thermal";
  enum class EThermalState {
    Other,
    Unknown,
    AndroidShutdown,
    AndroidEmergency,
    AndroidCritical,
    AndroidSevere,
    AndroidModerate,
    AndroidNone,
    AndroidLight,
    IOSCritical,
    IOSSerious,
    IOSFair,
    IOSNominal,
    MacOSCritical,
    MacOSSerious,
    MacOSFair,
    MacOSNominal,
    WindowsNonRecoverable,
    WindowsCritical,
    WindowsWarning,
    WindowsSafe
  };
  friend constexpr auto EnumTexts(EThermalState) {
    return std::array{"Other",           "Unknown",
                      "AndroidShutdown", "AndroidEmergency",
                      "AndroidCritical", "AndroidSevere",
                      "AndroidModerate", "AndroidNone",
                      "AndroidLight",    "iOSCritical",
                      "iOSSerious",      "iOSFair",
                      "iOSNominal",      "MacOSCritical",
                      "MacOSSerious",    "MacOSFair",
                      "MacOSNominal",    "WindowsNonRecoverable",
                      "WindowsCritical", "WindowsWarning",
                      "WindowsSafe"};
  }
  EventText TemperatureCelsius{};
  std::optional<EThermalState> ThermalState{};
  EventNumber ThermalStateNumber{};

  static void Members(auto& r, auto&& member) {
    member("string1", "performance_thermal");
    member("string2", UnlessEmpty(r.TemperatureCelsius));
    member("string3", r.ThermalState);
    member("number1", r.ThermalStateNumber);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
