#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/runtime/random.h"

namespace Qorvel::Core::QLogger {

/// Decides which lines are worth sending: a share of them all, or all of a share of the players.
/// For the main thread.
class LogSampler {
 public:
  LogSampler(double sample_rate, bool sample_by_user)
      : _sample_rate(sample_rate), _sample_by_user(sample_by_user) {}

  /// When sampling by user, a line without a user is treated like the line before it.
  bool IsSampled(const std::optional<std::string>& user_id) {
    if (!_sample_by_user) return Engine::Random::Current().Unit() <= _sample_rate;
    if (user_id && user_id != _user_id) {
      _user_id = user_id;
      _is_user_sampled = Engine::Random(std::hash<std::string>()(*user_id)).Unit() <= _sample_rate;
    }
    return _is_user_sampled;
  }

 private:
  double _sample_rate;
  bool _sample_by_user;
  std::optional<std::string> _user_id;
  bool _is_user_sampled = false;
};

}  // namespace Qorvel::Core::QLogger
