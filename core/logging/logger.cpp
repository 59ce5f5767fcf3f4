#include "core/logging/logger.h"

#include <mutex>
#include <utility>

namespace Qorvel::Core::QLogger {

namespace {

class SilentLogger final : public LoggerBase {
 public:
  bool IsEnabled(LogLevel) const override { return false; }

 private:
  void Write(LogLevel, const std::exception_ptr&, std::string) override {}
};

class SilentFactory final : public LoggerFactoryBase {
 public:
  std::shared_ptr<LoggerBase> ForName(std::string) override {
    return std::make_shared<SilentLogger>();
  }
};

std::mutex factory_mutex;
std::shared_ptr<LoggerFactoryBase> current_factory;

}  // namespace

std::shared_ptr<LoggerFactoryBase> LoggerFactory::Instance() {
  const std::scoped_lock lock(factory_mutex);
  if (!current_factory) current_factory = std::make_shared<SilentFactory>();
  return current_factory;
}

void LoggerFactory::SetInstance(std::shared_ptr<LoggerFactoryBase> factory) {
  const std::scoped_lock lock(factory_mutex);
  std::swap(current_factory, factory);
}

}  // namespace Qorvel::Core::QLogger
