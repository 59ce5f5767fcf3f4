/*
 * Keeps one league period at a time: its row and places live in the database, and `_period`
 * mirrors the row. Begin gives each player who has a league a place and fills free ones with
 * rivals, AddBatteries raises the count in a player's place, and EndPeriod ranks the places, moves
 * the players and begins the next period. The moves have to come before Begin, because it copies
 * each player's league as it then stands.
 */
#include "backend/duels/leagues.h"

#include <algorithm>
#include <string>
#include <vector>

namespace Glintara::Servers {

namespace {

constexpr std::array Names{"Junior", "Senior", "Genius"};
// Stays below the 420 batteries that user 103 gets in the very first period, so no rival starts
// ahead of that player.
constexpr int MostBatteriesOfRivals = 400;

/// How many periods are remembered. Until then, players can come back for their chests.
constexpr int RememberedPeriods = 52;

}  // namespace

Leagues::Leagues(World& world) : _world(world) {
  const auto periods = world.database.Read<LeaguePeriod>("league_period ORDER BY id DESC LIMIT 1");
  if (!periods.empty()) {
    _period = periods.front();
    return;
  }
  _period = {.Id = 1, .OpensAt = world.Now(), .EndsAt = world.Now() + Duration};
  world.database.Book([&] {
    Begin(_period);
    // Noah leads his league.
    world.database.Run("UPDATE league_place SET batteries = 420 WHERE user_id = 103");
  });
}

const char* Leagues::NameOf(int league) {
  return Names.at(league - 1);
}

// Apart from the place, this changes only the given object: the caller has to save the player
// afterwards, as BookResult does.
void Leagues::Join(Player& player) {
  player.League = 1;
  player.MultiplierIndex = 0;
  TakePlace(
      _world.database,
      {.Period = _period.Id, .League = player.League, .UserId = player.Id, .Name = player.Name});
}

void Leagues::AddBatteries(const Player& player, int count) {
  _world.database.Run(
      "UPDATE league_place SET batteries = batteries + ? "
      "WHERE period = ? AND league = ? AND user_id = ?",
      count, _period.Id, player.League, player.Id);
}

void Leagues::EndPeriod(std::int64_t break_time) {
  const std::int64_t now = _world.Now();
  // The next period begins where this one has ended, even if that was long ago.
  const std::int64_t weeks = std::max<std::int64_t>(0, (now - _period.EndsAt) / Duration);
  // A period that ended 16 days ago gives 2 whole weeks, so without a break the next one opened 2
  // days ago and has 5 days left. One that is ended ahead of time gives 0 weeks, and `now` is the
  // smaller value.
  const std::int64_t opens_at = std::min(now, _period.EndsAt + weeks * Duration) + break_time;
  const LeaguePeriod next{.Id = _period.Id + 1, .OpensAt = opens_at, .EndsAt = opens_at + Duration};
  _world.database.Book([&] {
    for (int league = 1; league <= LastLeague; ++league) Move(league);
    Begin(next);
    for (const char* old : {"league_place WHERE period <= ?", "league_period WHERE id <= ?"}) {
      // With 60 as the next id, those up to 8 go and 9 to 60 stay: 52 periods, the new one
      // included.
      _world.database.Run(std::string("DELETE FROM ") + old, next.Id - RememberedPeriods);
    }
  });
  _period = next;
  _break_ends_at = _world.clock.RealTime() + Engine::Seconds(break_time);
}

void Leagues::Open() {
  if (AreOpen()) return;
  // The id stays the same, so the places that Begin made for this period still count. Only the
  // week starts afresh.
  const LeaguePeriod open{
      .Id = _period.Id, .OpensAt = _world.Now(), .EndsAt = _world.Now() + Duration};
  _world.database.Write("league_period", open);
  _period = open;
}

void Leagues::Begin(const LeaguePeriod& period) {
  _world.database.Write("league_period", period);
  _world.database.Run(
      "INSERT INTO league_place SELECT ?, league, user_uid, name, 0, 0 FROM player "
      "WHERE league > 0",
      period.Id);
  for (int league = 1; league <= LastLeague; ++league) FillUp(period, league);
}

void Leagues::FillUp(const LeaguePeriod& period, int league) {
  constexpr std::array Rivals{"Alba",  "Boris", "Carla", "Dan",  "Edda", "Felix", "Gita",
                              "Henri", "Ida",   "Jonas", "Kira", "Leo",  "Mona",  "Nils",
                              "Olga",  "Paul",  "Quinn", "Rosa", "Sven", "Tara"};
  static_assert(Rivals.size() == LeaguePlaces);
  const int count = *_world.database.Get<int>(
      "SELECT count(*) FROM league_place WHERE period = ? AND league = ?", period.Id, league);
  // With 17 places taken, 3 rivals get the ids -1 to -3. A league that is full already gets none.
  for (int free = 0; free < LeaguePlaces - count; ++free) {
    _world.database.Write("league_place", LeaguePlace{.Period = period.Id,
                                                      .League = league,
                                                      .UserId = -1 - free,
                                                      .Name = Rivals[free],
                                                      .Batteries = _world.random.Range(
                                                          0, MostBatteriesOfRivals + 1)});
  }
}

/// Moves the best players of a league up and the last ones down, after a period.
void Leagues::Move(int league) {
  const auto places = RankedPlaces(_world.database, _period.Id, league);
  for (int place = 0; place < std::ssize(places); ++place) {
    int next = league;
    if (place < RisingPlaces(league)) ++next;
    // A place that is within both ranges stays in its league. Nothing here clamps `next`, so its
    // limits rest on RisingPlaces and FallingPlaces.
    if (place >= std::ssize(places) - FallingPlaces(league)) --next;
    // The places are those of the old period, so nobody is moved twice.
    _world.database.Run("UPDATE player SET league = ? WHERE user_uid = ?", next,
                        places[place].UserId);
  }
}

}  // namespace Glintara::Servers
