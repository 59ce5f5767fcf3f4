#include "core/logging/log_config.h"

#include <algorithm>
#include <mutex>
#include <re2/re2.h>
#include <stdexcept>
#include <utility>

#include "core/logging/console_appender.h"
#include "core/text/text.h"
#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::QLogger {

namespace {

using KeyedAppender = std::pair<std::string, Config::Appender>;

struct Registry {
  std::mutex mutex;
  std::vector<KeyedAppender> appenders;
  std::shared_ptr<Config> current;
  std::optional<std::string> player_id;
  Engine::SharedListeners<> changed;
};

Registry& TheRegistry() {
  static auto& registry = *new Registry;  // never destroyed: others may log while the program ends
  return registry;
}

void RaiseConfigChanged() {
  TheRegistry().changed.Call();
}

std::string Normalized(std::string_view key) {
  return Engine::InLowerCase(Engine::Trimmed(key));
}

void RegisterDefaultAppender() {
  Config::RegisterAppender("console", std::make_shared<EngineConsoleAppender>());
}

}  // namespace

LogConfig::LogConfig(bool enable, LogLevel level, std::string_view pattern,
                     const std::set<std::string>& appenders, std::set<std::string> player_ids,
                     bool safe_mode) {
  if (const RE2 expression(pattern, RE2::Quiet); !expression.ok()) {
    if (!safe_mode) throw std::invalid_argument(expression.error());
    Engine::Console::Error(
        Format("Error while creating LogConfig instance: {0} Default empty log config was created.",
               expression.error()));
    return;
  }
  Enable = enable;
  Level = level;
  Pattern = pattern;
  for (const auto& key : appenders) Appenders.insert(Normalized(key));
  PlayerIds = std::move(player_ids);
}

bool Config::RegisterAppender(std::string_view key, Appender appender) {
  if (!appender) return false;
  if (std::dynamic_pointer_cast<ConsoleAppender>(appender)) {
    appender = std::make_shared<EngineConsoleAppender>();
  }
  {
    auto& registry = TheRegistry();
    const std::scoped_lock lock(registry.mutex);
    auto& appenders = registry.appenders;
    if (appenders.size() >= MaxAppenders) return false;
    const auto known = std::ranges::find(appenders, Normalized(key), &KeyedAppender::first);
    if (known != appenders.end()) {
      std::swap(known->second, appender);  // destroyed after the lock: the old one may call us
      return true;
    }
    appenders.emplace_back(Normalized(key), std::move(appender));
  }
  RaiseConfigChanged();
  return true;
}

bool Config::UnRegisterAppender(std::string_view key) {
  Appender removed;
  {
    auto& registry = TheRegistry();
    const std::scoped_lock lock(registry.mutex);
    const auto known =
        std::ranges::find(registry.appenders, Normalized(key), &KeyedAppender::first);
    if (known == registry.appenders.end()) return false;
    removed = std::move(known->second);
    registry.appenders.erase(known);
  }
  RaiseConfigChanged();
  return true;
}

void Config::ClearAppenders() {
  std::vector<KeyedAppender> removed;
  auto& registry = TheRegistry();
  const std::scoped_lock lock(registry.mutex);
  removed.swap(registry.appenders);
}

std::vector<Config::Appender> Config::Appenders() {
  auto& registry = TheRegistry();
  const std::scoped_lock lock(registry.mutex);
  std::vector<Appender> appenders;
  for (const auto& [key, appender] : registry.appenders) appenders.push_back(appender);
  return appenders;
}

std::shared_ptr<Config> Config::Current() {
  auto& registry = TheRegistry();
  {
    const std::scoped_lock lock(registry.mutex);
    if (registry.current) return registry.current;
    registry.current = std::make_shared<Config>(std::vector{std::make_shared<const LogConfig>(
        true, LogLevel::Info, ".*", std::set<std::string>{"console"})});
  }
  RegisterDefaultAppender();
  return Current();
}

void Config::SetCurrent(std::shared_ptr<Config> config) {
  {
    auto& registry = TheRegistry();
    const std::scoped_lock lock(registry.mutex);
    registry.current = std::move(config);
  }
  if (Appenders().empty()) RegisterDefaultAppender();
  RaiseConfigChanged();
}

std::optional<std::string> Config::PlayerId() {
  auto& registry = TheRegistry();
  const std::scoped_lock lock(registry.mutex);
  return registry.player_id;
}

void Config::SetPlayerId(std::optional<std::string> player_id) {
  {
    auto& registry = TheRegistry();
    const std::scoped_lock lock(registry.mutex);
    registry.player_id = std::move(player_id);
  }
  RaiseConfigChanged();
}

Engine::Handle Config::OnConfigChanged(std::function<void()> listener) {
  return TheRegistry().changed.Add(std::move(listener));
}

std::vector<Config::Rule> Config::LogConfigs() const {
  const std::scoped_lock lock(TheRegistry().mutex);
  return _rules;
}

bool Config::AddLogConfig(Rule rule) {
  {
    const std::scoped_lock lock(TheRegistry().mutex);
    if (!rule || std::ranges::find(_rules, rule) != _rules.end()) return false;
    _rules.push_back(std::move(rule));
  }
  RaiseConfigChanged();
  return true;
}

bool Config::RemoveLogConfig(const Rule& rule) {
  {
    const std::scoped_lock lock(TheRegistry().mutex);
    if (std::erase(_rules, rule) == 0) return false;
  }
  RaiseConfigChanged();
  return true;
}

}  // namespace Qorvel::Core::QLogger
