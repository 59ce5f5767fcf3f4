/*
 * Turns log lines of the program into entries for the remote log. WriteMessage only passes a copy
 * of the line to the main thread. There Send decides whether the line goes out, builds the entry,
 * lets the modifiers change it and logs it. The description of the device is made once, in the
 * constructor, and accompanies each entry.
 */
#include "services/log/log_service_appender.h"

#include <algorithm>

#include "core/device/release_info.h"
#include "core/logging/log_config.h"
#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/readable_name.h"

namespace Qorvel::Qdk::Services::Log {

using Core::ToText;
using Core::JsonUtil::JsonObject;
using Core::QLogger::LogMessage;

namespace {

constexpr std::size_t StackTraceMaxLength = 5000;

JsonObject Describe(const Core::Platform::DeviceInfoBase& device,
                    const std::string& engine_version) {
  JsonObject known{{"DeviceOS", device.OperatingSystem()}};
  // A device that does not tell its version gets no such field, rather than an empty one.
  if (const auto version = device.OperatingSystemVersion()) {
    known["DeviceOSVersion"] = ToText(*version);
  }
  known["DeviceId"] = device.DeviceUniqueIdentifier();
  known["DeviceCarrier"] = device.CarrierName();
  known["DeviceLocale"] = device.LocaleCode();
  known["DeviceTimeZone"] = device.TimeZone();
  known["DeviceFormFactor"] = device.FormFactor();
  known["DeviceManufacturer"] = device.Manufacturer();
  known["DeviceModel"] = device.DeviceModel();
  known["DeviceClientId"] = ToText(device.ClientId());
  known["DevicePlatform"] = device.Platform();
  known["EngineVersion"] = engine_version;
  return known;
}

/// A package's loggers have its name before their own.
void AddPackage(JsonObject& entry, const std::string& logger) {
  // Cuts at the last dot: "Qorvel.Core.Net.WebClient" gives "Qorvel.Core.Net". A name without a
  // dot is compared whole.
  const std::string_view name = std::string_view(logger).substr(0, logger.rfind('.'));
  const auto packages = Core::Packages();
  const auto package = std::ranges::find(packages, name, &Core::PackageInfo::PackageName);
  if (package == packages.end()) return;
  entry["PackageName"] = std::string(package->PackageName);
  entry["PackageVersion"] = std::string(package->PackageVersion);
}

/// Whether the line is about the remote log itself. To send such a line would cause the next one,
/// without end.
bool IsAboutItself(const LogMessage& message) {
  return message.Message.find("log/v1") != std::string::npos ||
         message.Message.find("Dropping log messages") != std::string::npos ||
         message.Name.find("Qorvel.Qdk.Services.Log") != std::string::npos;
}

/// The types of an exception and of those that it wraps, and the text of the innermost one.
void AddException(JsonObject& entry, const std::exception_ptr& exception) {
  // An exception_ptr can only be examined by throwing it again.
  try {
    std::rethrow_exception(exception);
  } catch (const std::exception& error) {
    const std::string type = Engine::ReadableName(typeid(error).name());
    // Each level of the recursion finds the types of the outer levels in the entry and adds its
    // own after a hyphen. The message is simply overwritten, so the last and innermost one
    // remains.
    const std::string outer = entry.GetString("exceptionType");
    entry["exceptionType"] = outer.empty() ? type : outer + '-' + type;
    entry["exceptionMessage"] = error.what();
    try {
      // Returns if nothing is wrapped, which ends the recursion. Otherwise it throws the wrapped
      // exception, and the catch below goes one level deeper.
      std::rethrow_if_nested(error);
    } catch (...) {
      AddException(entry, std::current_exception());
    }
  } catch (...) {
    // Something that is not a std::exception has no what(). Its type is not added, so
    // "exceptionType" stays as the outer levels left it.
    entry["exceptionMessage"] = Engine::ExceptionText(exception);
  }
}

}  // namespace

// The device is read only here, so the reference need not outlive the constructor.
LogServiceAppender::LogServiceAppender(
    std::shared_ptr<LogServiceBase> service, const Core::Platform::DeviceInfoBase& device_info,
    std::shared_ptr<Core::Util::ThreadDispatcherBase> main_thread,
    std::optional<Core::QLogger::LogSampler> sampler, const std::string& engine_version)
    : _service(std::move(service)),
      _main_thread(std::move(main_thread)),
      _sampler(std::move(sampler)),
      _device(Describe(device_info, engine_version)) {}

void LogServiceAppender::WriteMessage(const LogMessage& message) {
  // The task holds copies of the listeners and the message, and no pointer to the appender. The
  // appender's handle ends with it, so a line that comes later finds nobody listening.
  _main_thread->Invoke([arrived = _arrived, message] { arrived.Call(message); });
}

void LogServiceAppender::Send(const LogMessage& message) {
  if (_sampler && !_sampler->IsSampled(Core::QLogger::Config::PlayerId())) return;
  if (_service->IsDisposed() || IsAboutItself(message)) return;
  const std::string level = Engine::InLowerCase(ToText(message.Level));
  JsonObject entry{
      {"logName", message.Name},
      {"logLevel", level},
      {"message", message.Message},
      {"occurredAtTime", Engine::TimeText(message.TimeOccurred, "%Y-%m-%d %H:%M:%S+00:00")}};
  if (message.Exception) AddException(entry, message.Exception);
  if (message.Exception || message.StackTrace) {
    // A line with an exception but no trace gets the text "null".
    entry["stackTrace"] = message.StackTrace.value_or("null").substr(0, StackTraceMaxLength);
  }
  AddPackage(entry, message.Name);
  // The modifiers come last, so they see the finished entry and can replace any of its fields.
  for (const auto& modifier : _modifiers) modifier(entry);
  // A list of one entry selects the batch call, which is the one that takes modifiers. The device
  // goes along as these.
  _service->Log({LogEntry{.Level = level, .Entry = std::move(entry)}}, _device);
}

}  // namespace Qorvel::Qdk::Services::Log
