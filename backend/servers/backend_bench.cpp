/*
 * Measures how many duels one processor core can carry and how long a move takes to come back,
 * over real sockets. A thousand guests share one io_context on the benchmark's thread and play
 * against a Backend in the same process. Each frame from a guest's player waits a second in Think
 * before it's sent, and Read takes the time when a move returns. Ten seconds of warm-up come
 * first, then ten that count.
 */
#include <algorithm>
#include <array>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <asio/write.hpp>
#include <benchmark/benchmark.h>
#include <ctime>
#include <memory>
#include <string>
#include <vector>

#include "backend/duels/random_player_fixture.h"
#include "backend/servers/backend.h"
#include "engine/storage/temporary_folder.h"

namespace Glintara::Servers {
namespace {

using namespace std::chrono_literals;
using asio::ip::tcp;
using Time = std::chrono::steady_clock::time_point;

constexpr int Duels = 500;
constexpr auto ThinkingTime = 1s;

double CpuSeconds(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

/// A player on a real socket, who thinks before each request.
class Guest {
 public:
  Guest(asio::io_context& context, int port, int id, const std::string& token, Engine::Clock& clock,
        Engine::Random& random, std::vector<double>& answer_times)
      : _socket(context),
        _timer(context),
        _player(id, token, clock, random),
        _answer_times(answer_times) {
    _socket.connect({asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(port)});
    // Small frames leave at once. Otherwise the system could hold them back to join them, and that
    // wait would count as the server's.
    _socket.set_option(tcp::no_delay(true));
    _player.Connect([this](const std::string& frame) { Think(frame); });
    Read();
  }

 private:
  static constexpr std::size_t CommandPlace = 5;

  static bool IsMove(std::string_view frame) {
    return frame[CommandPlace] == Network::Socket::Request::MoveRequest::Command;
  }

  void Think(const std::string& frame) {
    // A new frame ends the wait of an earlier one. The handler ignores the error it then gets, so
    // the earlier frame is sent at once and not lost.
    _timer.expires_after(ThinkingTime);
    _timer.async_wait([this, frame](const std::error_code&) {
      // Taken after the thinking, so that only the way to the server and back is measured.
      if (IsMove(frame)) _moved_at = std::chrono::steady_clock::now();
      asio::write(_socket, asio::buffer(frame));
    });
  }

  /// Measures the time until a move comes back. The server has sent it to the rival before.
  void Read() {
    _socket.async_read_some(asio::buffer(_buffer),
                            [this](const std::error_code& error, std::size_t size) {
                              if (error) return;
                              const std::string_view bytes(_buffer.data(), size);
                              // The rival's moves arrive here as well. Only a move that comes
                              // while one of our own is under way counts, and the exchange makes
                              // sure that it counts once.
                              if (_moved_at != Time() && IsMove(bytes)) {
                                const std::chrono::duration<double> time =
                                    std::chrono::steady_clock::now() - std::exchange(_moved_at, {});
                                _answer_times.push_back(time.count());
                              }
                              _player.Receive(bytes);
                              // Only now may the buffer be filled again, as the bytes handed to
                              // the player are a view of it.
                              Read();
                            });
  }

  tcp::socket _socket;
  asio::steady_timer _timer;
  RandomPlayer _player;
  std::vector<double>& _answer_times;
  std::array<char, 4096> _buffer;
  Time _moved_at;
};

/// The players run on a thread of their own. The rest of the processor's time is the server's.
void BM_DuelsOverSockets(benchmark::State& state) {
  const Engine::TemporaryFolder folder;
  Engine::SystemClock clock;
  Engine::Random random(1);
  Backend backend(clock, random);
  backend.Listen();

  asio::io_context context;
  std::vector<double> answer_times;
  std::vector<std::unique_ptr<Guest>> guests;
  for (int i = 0; i < 2 * Duels; ++i) {
    const int id = backend.Shared().players.AddGuest(0).Id;
    // The handlers keep a pointer to their guest, so guests must not move when the vector grows.
    guests.push_back(std::make_unique<Guest>(context, backend.GamePort(), id, backend.GameToken(id),
                                             clock, random, answer_times));
  }
  context.run_for(10s);  // everybody has begun
  answer_times.clear();

  double wall = 0;
  double server = 0;
  for (auto _ : state) {
    const double players_before = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
    const double all_before = CpuSeconds(CLOCK_PROCESS_CPUTIME_ID);
    const auto start = std::chrono::steady_clock::now();
    context.run_for(10s);
    wall += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    // What the whole process used, less what this thread used for the players: 9 s and 5 s leave 4
    // s for the server.
    server += CpuSeconds(CLOCK_PROCESS_CPUTIME_ID) - all_before -
              (CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - players_before);
  }
  std::ranges::sort(answer_times);
  const auto within = [&](double share) {
    // Picks from the sorted times: of 101, a share of 0.5 takes the one at index 50. The factor
    // turns seconds into milliseconds.
    return 1000 * answer_times[static_cast<std::size_t>(share * (answer_times.size() - 1))];
  };
  state.counters["moves"] = static_cast<double>(answer_times.size());
  state.counters["half_within_ms"] = within(0.5);
  state.counters["99%_within_ms"] = within(0.99);
  // With 10 s of wall time and 4 s of server time, 500 duels give 1250 per core.
  state.counters["duels_per_core"] = Duels * wall / server;
}
BENCHMARK(BM_DuelsOverSockets)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Glintara::Servers
