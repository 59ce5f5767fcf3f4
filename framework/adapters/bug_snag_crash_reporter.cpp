/*
 * Starts the crash-report service once, with the settings and a description of the device, and
 * then passes on the player's id, breadcrumbs and errors. `_is_initialized` gates these later
 * calls: what arrives before `Init` is dropped, not kept for later. An exception becomes a name
 * and a message and takes the same way as other errors, through `Notify`.
 */
#include "framework/adapters/bug_snag_crash_reporter.h"

#include <typeinfo>
#include <utility>

#include "core/device/release_info.h"
#include "core/text/text.h"
#include "core/text/type_name.h"
#include "framework/adapters/engine_version.h"

namespace Qtr::Monitoring::BugSnag {

using Engine::MessageKind;
using Qorvel::Core::ToText;
using Utils::EngineVersion;
using Details = Engine::CrashReports::Details;

namespace {

// Called once, from `Init`, so values that change, such as the free memory or the connection, are
// those of that moment and not of a later error.
Details DescribeDevice(const Qorvel::Core::Platform::DeviceInfoBase& device) {
  return {{"AreRemoteNotificationsEnabled", ToText(device.AreRemoteNotificationsEnabled())},
          {"AreNotificationsDisplayed", ToText(device.AreNotificationsDisplayed())},
          {"IsAdTrackingEnabled", ToText(device.IsAdTrackingEnabled())},
          {"CarrierName", device.CarrierName()},
          {"ConnectionType", device.ConnectionType()},
          {"LocaleCode", device.LocaleCode()},
          {"TimeZone", device.TimeZone()},
          {"FormFactor", ToText(device.FormFactor())},
          {"ClientId", ToText(device.ClientId())},
          {"OperatingSystem", device.OperatingSystem()},
          {"Platform", ToText(device.Platform())},
          {"Manufacturer", device.Manufacturer()},
          {"DeviceModel", device.DeviceModel()},
          {"DeviceUniqueIdentifier", device.DeviceUniqueIdentifier()},
          {"DeviceName", device.DeviceName()},
          {"DeviceMemoryMB", ToText(device.DeviceMemoryMB())},
          {"CurrentMemoryMB", ToText(device.CurrentMemoryMB())},
          {"RemainingMemoryMB", ToText(device.RemainingMemoryMB())},
          {"ScreenHeight", ToText(device.ScreenHeight())},
          {"ScreenWidth", ToText(device.ScreenWidth())},
          {"ScreenDpi", ToText(device.ScreenDpi())}};
}

}  // namespace

void BugSnagCrashReporter::Init(const BugsnagSettings& settings,
                                const Qorvel::Core::Platform::DeviceInfoBase& device_info) {
  if (_is_initialized) return;
  // `IsDebug` alone picks the release stage and the notify level: "development" with errors, or
  // "production" with exceptions. `IapEnvironment` has no part in that and is merely listed under
  // "Game".
  _service->Start(
      {.api_key = settings.ApiKey,
       .app_version = settings.Version,
       .build_number = settings.BuildNumber,
       .release_stage = settings.IsDebug ? "development" : "production",
       .notify_level = settings.IsDebug ? MessageKind::Error : MessageKind::Exception,
       .runtime = {{"language", "C++20"}, {"compiler", __VERSION__}, {"engine", EngineVersion()}},
       .metadata = {{"DeviceInfo", DescribeDevice(device_info)},
                    {"Game",
                     {{"EngineVersion", EngineVersion()},
                      {"AppVersion", settings.Version},
                      {"BuildInfo.Id", settings.BuildNumber},
                      {"IapEnvironment", settings.IapEnvironment},
                      {"QdkVersion", ToText(Qorvel::Core::ReleaseInfo().QdkVersion())}}}}});
  // Set after `Start` has returned, so that an exception from there leaves the reporter
  // uninitialized and `Init` can be called again.
  _is_initialized = true;
}

void BugSnagCrashReporter::SetUserData(std::string user_id) {
  // The two other fields get the text "null", not an empty one.
  if (_is_initialized) _service->SetUser({std::move(user_id), "null", "null"});
}

void BugSnagCrashReporter::Trace(std::string identifier, Details data) {
  if (_is_initialized) _service->LeaveBreadcrumb(std::move(identifier), std::move(data));
}

void BugSnagCrashReporter::LogException(const std::exception& exception) {
  // `typeid` of a reference to a polymorphic class gives the type of the object itself, so a
  // `std::out_of_range` is reported as "out_of_range" and not as "exception".
  Notify(Qorvel::Core::ShortName(typeid(exception)), exception.what());
}

void BugSnagCrashReporter::Notify(std::string name, std::string message) {
  if (_is_initialized) _service->Report({.name = std::move(name), .message = std::move(message)});
}

}  // namespace Qtr::Monitoring::BugSnag
