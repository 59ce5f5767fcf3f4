#pragma once

#include <cstdint>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"

namespace Glintara::Data {

/// How many matches the player has won in a row, up to 3. Then rewards are doubled, and after that
/// for as long as streak time is left.
class StreakModel {
 public:
  static constexpr int MaxStreakCount = 3;

  static StreakModel& Current() { return *Engine::current<StreakModel>; }

  /// Takes the answer to a login, or other news about the player. Tells of it with the
  /// `StreakModeUpdateSignal`.
  void Update(const auto& response) {
    Update(response.StreakModeProgress, response.RemainingSecondsForEndOfStreak);
  }

  int CurrentStreakProgress() const { return _current_streak_progress; }
  float CurrentStreakProgressRatio() const {
    return static_cast<float>(_current_streak_progress) / MaxStreakCount;
  }
  bool IsStreakModeOn() const { return _current_streak_progress == MaxStreakCount; }
  bool IsStreakActive() const {
    return IsStreakModeOn() || RemainingSecondsForEndOfStreak() > Engine::Seconds(0);
  }

  /// 0 when there is no streak time, or no more.
  Engine::Seconds RemainingSecondsForEndOfStreak() const;

 private:
  void Update(int progress, std::int64_t remaining_seconds);

  int _current_streak_progress = 0;
  Engine::UtcTime _streak_ends_at;

  Engine::MakeCurrent<StreakModel> _current{*this};
};

}  // namespace Glintara::Data
