/*
 * Describes one cold launch as a run of telemetry events. LogColdStartProfile takes its facts from
 * the ColdStart record and from the device, converts each event with ToTrackEvent and hands it to
 * the callback, so the order of the statements is the order of the events. The helpers before it
 * turn sizes and frames into short texts, or gather a vector of events for parts that a device may
 * have several of, such as memory and storage. No state is kept between calls, and some events are
 * left out when their fact is missing.
 */
#include "telemetry/cold_start_profile.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "telemetry/events/attribution_events.h"
#include "telemetry/events/client_events.h"
#include "telemetry/events/device_events.h"
#include "telemetry/events/game_events.h"

namespace Qorvel::Qdk::Services::Track {

using Core::Format;
using Core::ToText;
using Core::Platform::DeviceControllerType;
using Core::Platform::DeviceInfoBase;
using Core::Platform::MemoryType;
using Core::Platform::Size;
using Engine::InLowerCase;
using Engine::Joined;

namespace {

// The text that stands for a fact the device could not give. ArchitectureOf and Controllers bring
// in enumerators of the same name, which hide this one inside those functions.
constexpr auto Unknown = Core::Platform::DeviceInfoConstants::UnknownValue;

// An empty text and the placeholder both count as missing, so callers need one test before they
// log a fact.
bool IsKnown(const std::string& fact) {
  return !fact.empty() && fact != Unknown;
}

std::string Pixels(const Size& size) {
  return Format("{0}x{1}", size.Width, size.Height);
}

/// "6.1"
std::string Diagonal(const Size& inches) {
  // Rounding to whole tenths comes before the split, so a carry reaches the inches. A size of 5.4
  // by 2.8 has a diagonal of about 6.08, which gives 61 tenths and "6.1", while 5.96 gives 60
  // tenths and "6.0".
  const auto tenths = std::lround(std::hypot(inches.Width, inches.Height) * 10);
  return Format("{0}.{1}", tenths / 10, tenths % 10);
}

std::string Notch(const Core::Platform::Rect& frame) {
  // A frame without area means that the display has no notch, whatever its X and Y are.
  if (frame.Width <= 0 || frame.Height <= 0) return "no_notch";
  // The casts drop fractions instead of rounding. A frame at 390.7, 0 that measures 300 by 89.9
  // becomes "390_0_300_89".
  return Format("{0}_{1}_{2}_{3}", static_cast<int>(frame.X), static_cast<int>(frame.Y),
                static_cast<int>(frame.Width), static_cast<int>(frame.Height));
}

// Translates by position: the numeric value of the memory type is the index into the table.
QTrackDeviceRamProfile::EArchitecture ArchitectureOf(MemoryType type) {
  using enum QTrackDeviceRamProfile::EArchitecture;
  // The order has to follow the numbering of MemoryType. The second Unknown, at index 23, fills a
  // place so that Ddr3 stays at 24 and Ddr4 at 26; removing it would shift the entries after it.
  constexpr std::array Architectures{
      Unknown, Other, Dram,  Synchronous, Cache,      Edo,     Edram, Vram,  Sram,
      Ram,     Rom,   Flash, Eeprom,      Feprom,     Eprom,   Cdram, Ram3d, Sdram,
      Sgram,   Rdram, Ddr,   Ddr2,        Ddr2FbDimm, Unknown, Ddr3,  Fbd2,  Ddr4};
  // A negative value would become a very large index here, so the single comparison below covers
  // both ends of the table.
  const auto index = static_cast<std::size_t>(type);
  return index < Architectures.size() ? Architectures[index] : Unknown;
}

std::vector<QTrackDeviceRamProfile> RamProfiles(const DeviceInfoBase& device) {
  std::vector<QTrackDeviceRamProfile> profiles;
  for (const auto& memory : device.PhysicalMemoryInfos()) {
    // The position is worked out before the vector grows, so the first module gets 1, the second
    // 2.
    profiles.push_back({.Architecture = ArchitectureOf(memory.RamType),
                        .Brand = memory.RamManufacturerName,
                        .CapacityBytes = ToText(memory.RamSize),
                        .Name = memory.RamName,
                        .RelativePosition = std::ssize(profiles) + 1,
                        .Speed = ToText(memory.RamSpeed)});
  }
  return profiles;
}

/// One event for each kind of controller.
std::vector<QTrackDeviceController> Controllers(const DeviceInfoBase& device) {
  using enum DeviceControllerType;
  using Category = QTrackDeviceController::EControllerCategory;
  // This order decides the order of the events, whatever order the device lists its controllers
  // in. A type that is missing from the table gets no event.
  constexpr std::array Categories{
      std::pair(DeviceControllerType::Unknown, Category::Other), std::pair(Touch, Category::Touch),
      std::pair(Mouse, Category::Mouse), std::pair(Keyboard, Category::Keyboard),
      std::pair(GameController, Category::Controller)};
  const auto infos = device.DeviceControllerInfos();
  std::vector<QTrackDeviceController> controllers;
  for (const auto& [type, category] : Categories) {
    std::vector<std::string> names;
    std::vector<std::string> methods;
    for (const auto& info : infos) {
      if (info.Type != type) continue;
      names.push_back(info.DeviceControllerName);
      // Names keep their duplicates but methods do not. Two controllers called "Pad" that share
      // the method "usb" give the name "Pad_Pad" and the method "usb". The linear search keeps the
      // methods in the order in which they first appear.
      if (std::ranges::find(methods, info.ApiMethod) == methods.end()) {
        methods.push_back(info.ApiMethod);
      }
    }
    // A kind with no controller attached is left out instead of being reported with an empty name.
    if (names.empty()) continue;
    const std::string method = Joined(methods, "_");
    // If the joined methods come out empty, a default EventText is passed in place of an empty
    // string.
    controllers.push_back({.ControllerCategory = category,
                           .ApiMethod = method.empty() ? EventText() : method,
                           .ControllerName = Joined(names, "_")});
  }
  return controllers;
}

std::vector<QTrackDeviceStorageProfile> StorageProfiles(const DeviceInfoBase& device) {
  using Place = QTrackDeviceStorageProfile::EInternalOrExternal;
  // Kept in a local because every event carries the size of the whole list as well as its own
  // place in it. With two storages both have the Attribute "2", and their Values are 1 and 2.
  const auto infos = device.DeviceStorageInfos();
  std::vector<QTrackDeviceStorageProfile> profiles;
  for (const auto& storage : infos) {
    profiles.push_back(
        {.Attribute = ToText(infos.size()),
         .InternalOrExternal = storage.IsExternalStorage ? Place::External : Place::Internal,
         .RemainingSizeBytes = storage.RemainingSizeInBytes,
         .TotalSizeBytes = storage.TotalSizeInBytes,
         .Value = std::ssize(profiles) + 1});
  }
  return profiles;
}

}  // namespace

void LogColdStartProfile(const ColdStart& start, const DeviceInfoBase& device,
                         const std::function<void(TrackEvent)>& log_event) {
  // Both lambdas capture by reference, which works because they are used up before this function
  // returns. An exception from the callback would end the run and leave the later events unsent.
  const auto log = [&](const auto& event) { log_event(ToTrackEvent(event)); };
  const auto log_all = [&](const auto& events) { std::ranges::for_each(events, log); };

  // IsAnalyticsTriggered is not sent as a member of its own; it picks the member name under which
  // Action travels.
  log(QTrackColdAppLoadId{.ColdAppLoadId = start.LastColdId,
                          .Action = start.Action,
                          .IsAnalyticsTriggered = start.IsAnalyticsTriggered});
  log(QTrackServerLoadId{.ServerLoadId = start.ServerLoadId});
  log(QTrackPackageVersion{.PackageName = "track",
                           .PackageVersion = "9.0.0",
                           .SdkType = QTrackPackageVersion::ESdkType::Qdk,
                           .Language = "csharp"});
  log(QTrackClientBuildVersion{.ClientBuildVersion = start.AppVersion});
  // The name of the operating system shares this event, so without a version neither of them is
  // reported.
  if (const auto version = device.OperatingSystemVersion()) {
    log(QTrackClientOsVersion{.ClientOsVersion = InLowerCase(version->ToString()),
                              .ClientOs = device.OperatingSystem()});
  }
  log(QTrackClientPlatform{.ClientPlatform = InLowerCase(ToText(device.Platform()))});
  log(QTrackDeviceId{.DeviceId = device.DeviceUniqueIdentifier()});
  log(QTrackClientMake{.ClientMake = InLowerCase(device.Manufacturer())});
  log(QTrackClientModelVersion{.ClientModelVersion = device.DeviceModel()});
  log(QTrackClientNetworkCarrier{.ClientNetworkCarrier = device.CarrierName()});
  log(QTrackClientNetworkConnection{.ClientNetworkConnection = device.ConnectionType()});
  log(QTrackColdAppLoadCounter{.ColdAppLoadCounter = start.ColdStarts});
  // Sent on the first launch of a new version and skipped on later launches of that same version.
  if (start.IsNewVersion) {
    // In megabytes, whatever the name says.
    log(QTrackDeviceMemoryCapacityBytes{.DeviceMemoryCapacityBytes =
                                            ToText(device.DeviceMemoryMB())});
  }
  if (IsKnown(device.TimeZone())) log(QTrackTimeZone{.TimeZone = device.TimeZone()});
  // The copy is changed in place before it is logged, so "en-US" goes out as "en_US".
  if (std::string language = device.PreferredLanguage(); IsKnown(language)) {
    std::ranges::replace(language, '-', '_');
    log(QTrackDeviceLocale{.DeviceLang = language});
  }
  log(QTrackDeviceCpuProfile{.Architecture = device.CPUArchitectureName(),
                             .Brand = device.CPUManufacturerName(),
                             .MaxClockSpeedMegaHertz = ToText(device.CPUMaxClockSpeedInMhz()),
                             .Name = device.CPUProcessorName(),
                             .NumberLogicalProcessors = device.CPUNumberOfLogicalCores()});
  log_all(RamProfiles(device));
  // The density loses its fraction in the cast, so 459.9 becomes "459". The screen size is the
  // diagonal with one decimal, while the two Pixels members are width by height.
  log(QTrackDeviceDisplay{.DisplayCount = ToText(device.DisplayCount()),
                          .PixelsPrimaryDisplay = Pixels(device.MainDisplaySize()),
                          .RefreshRateHertz = device.MainDisplayRefreshRate(),
                          .VirtualScreenDimensionsPixels = Pixels(device.VirtualScreenSize()),
                          .NotchSizePixels = Notch(device.MainDisplayNotchFrame()),
                          .ScreenDensityPPI = ToText(static_cast<int>(device.MainDisplayDpi())),
                          .ScreenSizePixels = Diagonal(device.MainDisplayPhysicalSize())});
  log(QTrackClientMemory{.ClientMemory = ToText(device.RemainingMemoryMB())});
  // An empty model is replaced by the placeholder here, whereas the model version event above
  // passes the same text on unchanged.
  log(QTrackClientModel{.Model = device.DeviceModel().empty() ? Unknown : device.DeviceModel()});
  // The casts carry bare numbers from one enum to another, so both sides must number their members
  // alike. There is no table in between as there is in ArchitectureOf.
  log(QTrackDeviceGpuProfile{
      .Architecture = static_cast<QTrackDeviceGpuProfile::EArchitecture>(device.GPUArchitecture()),
      .Brand = device.GPUManufacturer(),
      .Name = device.GPUName(),
      .VideoMemoryType =
          static_cast<QTrackDeviceGpuProfile::EVideoMemoryType>(device.GPUMemoryType()),
      .VideoRamBytes = device.GPUMemorySize()});
  log(QTrackDeviceGpuDriver{.Brand = device.GPUManufacturer(),
                            .DisplayDrivers = device.GPUDriverList(),
                            .DriverVersion = device.GPUDriverVersion()});
  log(QTrackDeviceGraphicsApi{.DriverVersionNumber = device.GraphicsApiVersion(),
                              .GraphicsApiName = device.GraphicsApiName(),
                              .FeatureLevel = device.GraphicsApiFeatureLevel()});
  log_all(Controllers(device));
  log(QTrackDeviceAudio{.AudioChannel = device.AudioPrimaryOutputChannels(),
                        .DeviceList = Joined(device.AudioDevices(), ", "),
                        .PrimaryInputDevice = device.AudioPrimaryInputDevice(),
                        .PrimaryOutputDevice = device.AudioPrimaryOutputDevice()});
  log_all(StorageProfiles(device));
  log(QTrackGoogleAid{.GoogleAid = device.GoogleAdvertisingId()});
  log(QTrackPlayerDemographics{.SourceAppId = start.AppId,
                               .SurfaceLocation = "appLoadId-metadata"});
}

}  // namespace Qorvel::Qdk::Services::Track
