#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "backend/duels/duel_server.h"
#include "backend/duels/random_player_fixture.h"

namespace Glintara::Servers {

/// Many players at once, in stepped time.
class RandomDuels {
 public:
  struct Options {
    int players = 2;
    int seed = 1;
    /// 0: no player ever lies.
    int honest_requests_for_each_lie = 0;
    /// 0: nobody loses the connection.
    int steps_for_each_lost_connection = 0;
    /// The longest time before a lost player is back, in whole seconds.
    int longest_absence = 0;
    /// The longest time from one thing that a player does to the next, in whole seconds: the player
    /// thinks, and the line is slow.
    int longest_pause = 0;
    /// For how long, in whole seconds, the line may hold back what the player does, and then bring
    /// it all at once.
    int longest_hold = 0;
    Engine::Seconds bot_after{1e9};
  };

  explicit RandomDuels(const Options& options)
      : _options(options), _random(options.seed), _server(_world, options.bot_after) {
    _seats.reserve(options.players);
    for (int i = 0; i < options.players; ++i) {
      const int id = _world.players.AddGuest(_world.Now()).Id;
      const std::string token = _world.tokens.Give(TokenKind::Game, id, _world.Now());
      _seats.emplace_back().player = std::make_unique<RandomPlayer>(
          id, token, _clock, _player_random, options.honest_requests_for_each_lie);
    }
    for (Seat& seat : _seats) Connect(seat);
  }

  /// Plays until so many matches have ended. No other begins after that.
  void Run(int matches) {
    while (Matches() < matches) Step();
    for (Seat& seat : _seats) seat.player->Stop();
    const auto is_playing = [](const Seat& seat) { return seat.player->IsPlaying(); };
    while (std::ranges::any_of(_seats, is_playing)) Step();
  }

  /// All players end their connections.
  void HangUp() {
    for (Seat& seat : _seats) _server.Lose(seat.connection);
    _server.Update();
  }

  int Matches() const { return Sum(&RandomPlayer::Wins); }
  int Sum(int (RandomPlayer::*count)() const) const {
    int sum = 0;
    for (const Seat& seat : _seats) sum += (*seat.player.*count)();
    return sum;
  }
  std::vector<std::string> Complaints() const {
    std::vector<std::string> all;
    for (const Seat& seat : _seats) {
      all.insert(all.end(), seat.player->Complaints().begin(), seat.player->Complaints().end());
    }
    return all;
  }
  /// A hash of all bytes that the server has sent.
  std::size_t Fingerprint() const { return _fingerprint; }

  World& TheWorld() { return _world; }
  DuelServer& Server() { return _server; }

 private:
  struct Mail {
    std::string bytes;
    bool is_open = true;
  };
  struct Seat {
    std::unique_ptr<RandomPlayer> player;
    int connection = 0;
    std::shared_ptr<Mail> mail;
    std::string sent;  // and still on its way
    Engine::Seconds returns_at{0};
    Engine::Seconds listens_at{0};
    Engine::Seconds is_heard_at{0};
  };

  class MailLine final : public Line {
   public:
    explicit MailLine(std::shared_ptr<Mail> mail) : _mail(std::move(mail)) {}
    void Write(std::string bytes) override { _mail->bytes += bytes; }
    void Close() override { _mail->is_open = false; }

   private:
    const std::shared_ptr<Mail> _mail;
  };

  void Connect(Seat& seat) {
    seat.mail = std::make_shared<Mail>();
    seat.connection = _server.Open(std::make_unique<MailLine>(seat.mail));
    seat.sent.clear();
    seat.player->Connect([&seat](const std::string& frame) { seat.sent += frame; });
  }

  void Step() {
    bool has_news = false;
    for (Seat& seat : _seats) {
      const int loss = _options.steps_for_each_lost_connection;
      if (loss > 0 && _player_random.Range(0, loss) == 0) {
        _server.Lose(seat.connection);
        *seat.mail = {.is_open = false};  // what was on its way is lost, too
        seat.returns_at = _clock.RealTime() +
                          Engine::Seconds(_player_random.Range(0, 1 + _options.longest_absence));
      }
      const Engine::Seconds now = _clock.RealTime();
      const std::string bytes =
          now < seat.listens_at ? std::string() : std::exchange(seat.mail->bytes, {});
      if (!bytes.empty()) {
        has_news = true;
        seat.listens_at =
            now + Engine::Seconds(_player_random.Range(0, 1 + _options.longest_pause));
        _fingerprint = _fingerprint * 31 + std::hash<std::string>()(bytes);
        seat.player->Receive(bytes);
      }
      seat.player->Update();
      if (!seat.sent.empty() && now >= seat.is_heard_at) {
        has_news = true;
        if (_player_random.Range(0, 20) == 0) {
          seat.is_heard_at =
              now + Engine::Seconds(_player_random.Range(0, 1 + _options.longest_hold));
        }
        _server.Receive(seat.connection, std::exchange(seat.sent, {}));
      }
      if (!seat.mail->is_open && _clock.RealTime() >= seat.returns_at) Connect(seat);
    }
    // Even the quickest players need time: without it, they would flood the server.
    _clock.Advance(Engine::Seconds(has_news ? 0.05 : 1));
    _server.Update();
    if (has_news) return;
    // Real clients ping.
    for (Seat& seat : _seats) seat.player->Ping();
  }

  const Options _options;
  Engine::SteppedClock _clock;
  Engine::Random _random;
  Engine::Random _player_random{99};
  World _world{_clock, _random, {}};
  DuelServer _server;
  std::vector<Seat> _seats;
  std::size_t _fingerprint = 0;
};

}  // namespace Glintara::Servers
