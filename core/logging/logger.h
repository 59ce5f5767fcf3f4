#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "core/logging/log_appender.h"
#include "core/text/text.h"
#include "core/text/type_name.h"

namespace Qorvel::Core::QLogger {

/// Where a package says what it does: `Log<Shop>().Info("{0} coins", price);`
///
/// The loggers that come with this library are silent, and a silent logger costs next to nothing:
/// the text isn't even put together. A game that wants to read it sets a factory of its own.
class LoggerBase {
 public:
  virtual ~LoggerBase() = default;

  virtual bool IsEnabled(LogLevel level) const = 0;

  void Trace(std::string_view format, const auto&... arguments) {
    Log(LogLevel::Trace, nullptr, format, arguments...);
  }
  void Debug(std::string_view format, const auto&... arguments) {
    Log(LogLevel::Debug, nullptr, format, arguments...);
  }
  void Info(std::string_view format, const auto&... arguments) {
    Log(LogLevel::Info, nullptr, format, arguments...);
  }
  void Warn(std::string_view format, const auto&... arguments) {
    Log(LogLevel::Warn, nullptr, format, arguments...);
  }
  void Error(std::string_view format, const auto&... arguments) {
    Log(LogLevel::Error, nullptr, format, arguments...);
  }
  void Log(LogLevel level, const std::exception_ptr& exception, std::string_view format,
           const auto&... arguments) {
    if (IsEnabled(level)) Write(level, exception, Format(format, arguments...));
  }

 private:
  virtual void Write(LogLevel level, const std::exception_ptr& exception, std::string text) = 0;
};

/// Makes the loggers. For any thread.
class LoggerFactoryBase {
 public:
  virtual ~LoggerFactoryBase() = default;

  /// By the full name of a class.
  virtual std::shared_ptr<LoggerBase> ForName(std::string name) = 0;
};

namespace LoggerFactory {

/// The one that all packages use.
std::shared_ptr<LoggerFactoryBase> Instance();
/// Loggers that are in use already stay. Without a factory, new ones are silent again.
void SetInstance(std::shared_ptr<LoggerFactoryBase> factory);

}  // namespace LoggerFactory

/// The logger of a class, made when it is first used.
template <class T>
LoggerBase& Log() {
  static const auto logger = LoggerFactory::Instance()->ForName(FullName(typeid(T)));
  return *logger;
}

}  // namespace Qorvel::Core::QLogger
