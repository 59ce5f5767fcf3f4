#pragma once

#include <array>
#include <cstdint>

#include "backend/world/league.h"
#include "backend/world/player.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// The leagues, from Junior to Genius. Players collect batteries for a week; then the first ones of
/// a league go up, and the last ones go down. Made-up rivals fill the places that are free.
class Leagues {
 public:
  /// By the player's `MultiplierIndex`: how many times the batteries of a win count.
  static constexpr std::array Multipliers{1, 2, 3, 4, 5};
  static constexpr std::int64_t Duration = 7 * 24 * 60 * 60;

  explicit Leagues(World& world);

  static const char* NameOf(int league);
  const LeaguePeriod& Current() const { return _period; }
  bool AreOpen() const { return _world.Now() >= _period.OpensAt; }
  std::int64_t RemainingTime() const { return _period.EndsAt - _world.Now(); }
  std::int64_t RemainingBreak() const { return _period.OpensAt - _world.Now(); }

  // To be called within a booking, see `Database::Book`.

  void Join(Player& player);
  void AddBatteries(const Player& player, int count);

  /// Ends the period, and the next one begins after a break.
  void EndPeriod(std::int64_t break_time = 0);
  /// Ends the break before a period, which begins now.
  void Open();
  /// Nobody has ordered a break, so the clock was ahead when the period began.
  bool AreClosedByMistake() const {
    return !AreOpen() && _world.clock.RealTime() >= _break_ends_at;
  }

 private:
  void Begin(const LeaguePeriod& period);
  void FillUp(const LeaguePeriod& period, int league);
  void Move(int league);

  World& _world;
  LeaguePeriod _period;
  Engine::Seconds _break_ends_at{0};  // in real time
};

}  // namespace Glintara::Servers
