#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/logging/log_appender.h"
#include "engine/runtime/lifetime.h"

namespace Qorvel::Core::QLogger {

/// A rule: which loggers write to which appenders, or no longer do.
struct LogConfig {
  /// A rule that matches no logger.
  LogConfig() = default;
  /// `pattern` is a regular expression over the loggers' names. A malformed one makes the rule
  /// match none, and is reported on the console; without `safe_mode`, it throws.
  LogConfig(bool enable, LogLevel level, std::string_view pattern,
            const std::set<std::string>& appenders, std::set<std::string> player_ids = {},
            bool safe_mode = true);

  bool Enable = false;
  LogLevel Level = LogLevel::Trace;
  std::string Pattern = R"([^\s\S])";
  std::set<std::string> Appenders;
  std::set<std::string> PlayerIds;  // empty for all players
};

/// Which appenders there are, and the rules in force. For any thread.
class Config {
 public:
  using Rule = std::shared_ptr<const LogConfig>;
  using Appender = std::shared_ptr<AppenderBase>;

  static constexpr std::size_t MaxAppenders = 31;

  /// Keys are compared without case and outer blanks. Replaces an earlier appender of the key, in
  /// its place. A `ConsoleAppender` is replaced by the engine's console. False when there is no
  /// room.
  static bool RegisterAppender(std::string_view key, Appender appender);
  static bool UnRegisterAppender(std::string_view key);
  static void ClearAppenders();
  /// In the order of their first registration.
  static std::vector<Appender> Appenders();

  /// Until one is set: everything from `Info` on, to the console.
  static std::shared_ptr<Config> Current();
  static void SetCurrent(std::shared_ptr<Config> config);

  static std::optional<std::string> PlayerId();
  static void SetPlayerId(std::optional<std::string> player_id);

  /// The listener hears of new and removed appenders and rules, another configuration, another
  /// player.
  static Engine::Handle OnConfigChanged(std::function<void()> listener);

  explicit Config(std::vector<Rule> rules) : _rules(std::move(rules)) {}

  std::vector<Rule> LogConfigs() const;
  /// False for one that is there already.
  bool AddLogConfig(Rule rule);
  bool RemoveLogConfig(const Rule& rule);

 private:
  std::vector<Rule> _rules;
};

}  // namespace Qorvel::Core::QLogger
