#include "core/device/device_info_engine_android.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>
#include <utility>

#include "core/json/json.h"
#include "core/text/text.h"
#include "core/values/guid.h"
#include "core/values/string_util.h"
#include "engine/device/display.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/folders.h"

namespace Qorvel::Core::Platform {

using AdvertisingId = Engine::NativeDevice::AdvertisingId;
using Util::ClientId;
using Util::StringUtil::TryParseInvariant;

namespace {

/// The facts that can't change while the program runs.
constexpr std::array<std::string_view, 24> LastingFacts{"AndroidId",
                                                        "CPUArchitectureName",
                                                        "CPUManufacturerName",
                                                        "CPUMaxClockSpeedInMhz",
                                                        "CPUNumberOfLogicalCores",
                                                        "CPUProcessorName",
                                                        "CarrierName",
                                                        "DeviceMemoryMB",
                                                        "DeviceModel",
                                                        "FilesFolder",
                                                        "GPUDriverList",
                                                        "GPUDriverVersion",
                                                        "GPUManufacturer",
                                                        "GPUMemorySize",
                                                        "GPUName",
                                                        "GraphicsApiFeatureLevel",
                                                        "GraphicsApiName",
                                                        "GraphicsApiVersion",
                                                        "IsTablet",
                                                        "Manufacturer",
                                                        "OperatingSystem",
                                                        "ScreenDpi",
                                                        "ScreenHeight",
                                                        "ScreenWidth"};

bool IsKnown(const Engine::DeviceFact& fact) {
  const auto* text = std::get_if<std::string>(&fact);
  const auto* number = std::get_if<double>(&fact);
  return fact.index() > 0 && !(text && text->empty()) && !(number && *number <= 0);
}

bool IsWritable(const std::filesystem::path& folder) {
  const auto file = folder / "ec4b297d59178d25616a06de5d8aa5ed.txt";
  const bool is_written = static_cast<bool>(std::ofstream(file) << "test" << std::flush);
  std::error_code error;
  return std::filesystem::remove(file, error) && is_written;
}

std::string LastingIdentifier(Util::Preferences& preferences) {
  constexpr auto Key = "Qorvel_Core_EngineUtil_DeviceInfo_DeviceUniqueIdentifierKey";
  std::string identifier = preferences.GetString(Key);
  if (identifier.empty()) {
    identifier = Util::NewGuid();
    preferences.SetString(Key, identifier);
    preferences.Save();
  }
  return identifier;
}

TriState Known(std::optional<bool> flag) {
  if (!flag) return TriState::Unknown;
  return *flag ? TriState::True : TriState::False;
}

std::vector<std::string> Split(const std::string& text, char separator) {
  std::vector<std::string> parts;
  for (std::size_t start = 0; start <= text.size();) {
    const std::size_t end = std::min(text.find(separator, start), text.size());
    parts.push_back(text.substr(start, end - start));
    start = end + 1;
  }
  return parts;
}

/// Numbers with ":" between them; none unless there are exactly `count`.
template <class Number>
std::vector<Number> NumbersIn(const std::string& text, std::size_t count) {
  const auto parts = Split(text, ':');
  std::vector<Number> numbers;
  for (const std::string& part : parts) {
    if (const auto number = TryParseInvariant<Number>(part)) numbers.push_back(*number);
  }
  if (parts.size() != count || numbers.size() != count) numbers.clear();
  return numbers;
}

}  // namespace

DeviceInfoEngineAndroid::DeviceInfoEngineAndroid(std::shared_ptr<Engine::NativeDevice> device,
                                                 std::shared_ptr<Util::Preferences> preferences,
                                                 std::string product)
    : _device(std::move(device)),
      _product(std::move(product)),
      _persistent_data_path(FindDataFolder()),
      _unique_identifier(LastingIdentifier(*preferences)),
      _advertising_id(_device->RequestAdvertisingId()),
      _app_set_id(_device->RequestAppSetId()) {}

std::string DeviceInfoEngineAndroid::FindDataFolder() const {
  const auto folder = Engine::DataFolder();
  const std::string other = IsWritable(folder) ? Unknown : Text("FilesFolder");
  return other == Unknown ? folder.string() : other;
}

Engine::DeviceFact DeviceInfoEngineAndroid::Ask(std::string_view name) const {
  if (!std::ranges::binary_search(LastingFacts, name)) return _device->Get(name);
  const auto known = _lasting.find(name);
  if (known != _lasting.end()) return known->second;
  auto fact = _device->Get(name);
  if (IsKnown(fact)) _lasting.emplace(name, fact);
  return fact;
}

std::string DeviceInfoEngineAndroid::Text(std::string_view name) const {
  const auto fact = Ask(name);
  const auto* text = std::get_if<std::string>(&fact);
  return text && !text->empty() ? *text : Unknown;
}

double DeviceInfoEngineAndroid::Number(std::string_view name, double missing) const {
  const auto fact = Ask(name);
  const auto* number = std::get_if<double>(&fact);
  return number && std::isfinite(*number) ? *number : missing;
}

int DeviceInfoEngineAndroid::Integer(std::string_view name, int missing) const {
  constexpr double Smallest = std::numeric_limits<int>::min();
  constexpr double Largest = std::numeric_limits<int>::max();
  return static_cast<int>(std::clamp(Number(name, missing), Smallest, Largest));
}

bool DeviceInfoEngineAndroid::IsAmazon() const {
  return Engine::InLowerCase(Manufacturer()).find("amazon") != std::string::npos;
}

Platform DeviceInfoEngineAndroid::Platform() const {
  return IsAmazon() ? Core::Platform::Platform::Amazon : Core::Platform::Platform::Android;
}

ClientId DeviceInfoEngineAndroid::ClientId() const {
  if (IsAmazon()) return Util::ClientId::Kindle;
  const bool is_tablet = FormFactor() == Core::Platform::FormFactor::Tablet;
  return is_tablet ? Util::ClientId::AndroidTablet : Util::ClientId::AndroidPhone;
}

FormFactor DeviceInfoEngineAndroid::FormFactor() const {
  const bool is_tablet = Ask("IsTablet") == Engine::DeviceFact(true);
  return is_tablet ? Core::Platform::FormFactor::Tablet : Core::Platform::FormFactor::Phone;
}

/// "Android OS 14" is 14.0.
std::optional<Version> DeviceInfoEngineAndroid::OperatingSystemVersion() const {
  const std::string system = OperatingSystem();
  std::string version;
  for (const std::string_view name : {"Android OS ", "Linux "}) {
    if (system.starts_with(name)) version = system.substr(name.size());
  }
  std::replace(version.begin(), version.end(), ',', '.');
  if (TryParseInvariant<int>(version)) version += ".0";
  return Version::Parse(version);
}

std::string DeviceInfoEngineAndroid::UserAgent() const {
  return Format("{0} @Android; U; {1}; {2}_", _product, OperatingSystem(), DeviceModel());
}

TriState DeviceInfoEngineAndroid::AreRemoteNotificationsEnabled() const {
  const auto fact = _device->Get("AreRemoteNotificationsEnabled");
  const auto* is_enabled = std::get_if<bool>(&fact);
  return is_enabled ? Known(*is_enabled) : TriState::Unknown;
}

TriState DeviceInfoEngineAndroid::AreNotificationsDisplayed() const {
  return Known(TryParseInvariant<bool>(Text("AreNotificationsDisplayed")));
}

const AdvertisingId* DeviceInfoEngineAndroid::KnownAdvertisingId() const {
  const bool is_known = !IsAmazon() && _advertising_id.IsDone() && _advertising_id.Result();
  return is_known ? &*_advertising_id.Result() : nullptr;
}

TriState DeviceInfoEngineAndroid::IsAdTrackingEnabled() const {
  const auto* known = KnownAdvertisingId();
  return known && !known->is_tracking_limited ? TriState::True : TriState::False;
}

std::string DeviceInfoEngineAndroid::GoogleAdvertisingId() const {
  const auto* known = KnownAdvertisingId();
  return known && !known->id.empty() ? known->id : Unknown;
}

std::string DeviceInfoEngineAndroid::GoogleAppSetId() const {
  const bool has_id = !IsAmazon() && _app_set_id.IsDone() && _app_set_id.Result();
  return has_id ? *_app_set_id.Result() : Unknown;
}

MemoryUtilizationInfo DeviceInfoEngineAndroid::MemoryUtilizationInfo() const {
  const auto bytes = [this](const char* name) { return static_cast<std::int64_t>(Number(name)); };
  return {.ProfilerUsedMemory = bytes("UsedMemory"),
          .ProfilerReservedMemory = bytes("ReservedMemory"),
          .GfxUsedMemory = bytes("GPUUsedMemory")};
}

std::vector<DeviceStorageInfo> DeviceInfoEngineAndroid::DeviceStorageInfos() const {
  std::vector<DeviceStorageInfo> infos;
  const auto value = JsonUtil::Json::Deserialize(Text("GetDeviceStorageInfos"));
  const auto* list = value.As<JsonUtil::JsonArray>();
  if (!list) return infos;
  for (const auto& element : *list) {
    const auto* storage = element.As<JsonUtil::JsonObject>();
    if (!storage) continue;
    infos.push_back({.IsExternalStorage = storage->GetBool("IsExternal"),
                     .TotalSizeInBytes = std::to_string(storage->GetLong("TotalSizeInBytes")),
                     .RemainingSizeInBytes = std::to_string(storage->GetLong("FreeSizeInBytes"))});
  }
  return infos;
}

int DeviceInfoEngineAndroid::DisplayCount() const {
  const int count = Integer("DisplayCount");
  return count > 0 ? count : Engine::Display::Current().display_count;
}

Size DeviceInfoEngineAndroid::MainDisplaySize() const {
  const auto numbers = NumbersIn<int>(Text("MainDisplaySize"), 2);
  if (numbers.empty()) return {};
  return {static_cast<float>(numbers[0]), static_cast<float>(numbers[1])};
}

Size DeviceInfoEngineAndroid::MainDisplayPhysicalSize() const {
  const auto& [width, height, dpi, refresh_rate, count] = Engine::Display::Current();
  if (dpi <= 0) return {};
  return {static_cast<float>(width) / dpi, static_cast<float>(height) / dpi};
}

Rect DeviceInfoEngineAndroid::MainDisplayNotchFrame() const {
  const auto numbers = NumbersIn<float>(Text("MainDisplayNotchFrame"), 4);
  return numbers.empty() ? Rect() : Rect{numbers[0], numbers[1], numbers[2], numbers[3]};
}

float DeviceInfoEngineAndroid::MainDisplayDpi() const {
  return Engine::Display::Current().dpi;
}

int DeviceInfoEngineAndroid::MainDisplayRefreshRate() const {
  return Engine::Display::Current().refresh_rate;
}

std::vector<std::string> DeviceInfoEngineAndroid::AudioDevices() const {
  const std::string names = Text("AudioDeviceNames");
  return names == Unknown ? std::vector<std::string>() : Split(names, ';');
}

std::vector<DeviceControllerInfo> DeviceInfoEngineAndroid::DeviceControllerInfos() const {
  std::vector<DeviceControllerInfo> infos;
  for (const auto& [kind, name, interface] : _device->InputDevices()) {
    infos.push_back({static_cast<DeviceControllerType>(kind), name, interface});
  }
  return infos;
}

PowerMode DeviceInfoEngineAndroid::DevicePowerMode() const {
  switch (Integer("IsPowerSaveMode", -1)) {
    case -1:
      return PowerMode::Unknown;
    case 1:
      return PowerMode::PowerSaver;
    default:
      return PowerMode::Balanced;
  }
}

BatteryChargingStatus DeviceInfoEngineAndroid::DeviceBatteryChargingStatus() const {
  const int mode = Integer("ChargingMode", -1);
  if (mode < 0) return BatteryChargingStatus::Unknown;
  return mode > 0 ? BatteryChargingStatus::Charging : BatteryChargingStatus::Discharging;
}

ThermalState DeviceInfoEngineAndroid::ThermalState() const {
  using enum Core::Platform::ThermalState;
  switch (Integer("ThermalState", -1)) {
    case -1:
      return Core::Platform::ThermalState::Unknown;
    case 0:
      return AndroidNone;
    case 1:
      return AndroidLight;
    case 2:
      return AndroidModerate;
    case 3:
      return AndroidSevere;
    case 4:
      return AndroidCritical;
    case 5:
      return AndroidEmergency;
    case 6:
      return AndroidShutdown;
    default:
      return Other;
  }
}

}  // namespace Qorvel::Core::Platform
