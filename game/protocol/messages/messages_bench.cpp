// Measures the message at the start of a match, from its bytes to its listener and its text for the
// log. A library that reads the same bytes is measured for comparison.

#define MSGPACK_NO_BOOST

#include <benchmark/benchmark.h>
#include <msgpack.hpp>

#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/message_text.h"
#include "game/protocol/messages/messages.h"

namespace Glintara::Network::Socket {
namespace {

using Core::Match3::EBoosterType;

// The bytes are made in the first call and kept, so later calls inside the measured loops only
// return them.
const std::string& Start() {
  static const std::string bytes = [] {
    const std::vector boosters = {EBoosterType::Ice, EBoosterType::Hammer, EBoosterType::Shield};
    const std::vector costs = {3, 3, 4};
    // `Error` isn't named and stays `NoError`, as in a successful answer.
    return WriteMessage(Response::StartGameResponse{.Board = std::vector(64, 30'000'011),
                                                    .Weights = std::vector(6, 20),
                                                    .TotalTurnCount = 10,
                                                    .TurnsPerUser = 2,
                                                    .ScoreMultiplier = 10,
                                                    .SelectedBoosters = std::vector(2, boosters),
                                                    .TurnTime = 30,
                                                    .AttackTurnTime = 15,
                                                    .ActivationCosts = std::vector(2, costs),
                                                    .GameId = 1'767'225'600'000});
  }();
  return bytes;
}

// Goes the way of a received message: the code is read first, then the union picks the type and
// reads the array again from its start.
void Read(benchmark::State& state) {
  for (auto _ : state) {
    ReadMessage(Responses(), ReadCommand(Start()), Start(),
                [](const auto& message) { benchmark::DoNotOptimize(message); });
  }
}
BENCHMARK(Read);

// Does the same as `Read` and also makes the text, so the difference between the two is the price
// of `Describe`.
void ReadAndDescribe(benchmark::State& state) {
  for (auto _ : state) {
    ReadMessage(Responses(), ReadCommand(Start()), Start(), [](const auto& message) {
      benchmark::DoNotOptimize(Describe(message));
      benchmark::DoNotOptimize(message);
    });
  }
}
BENCHMARK(ReadAndDescribe);

// Unpacks into the library's general objects without picking a type or filling members, so it
// doesn't do quite the same work as `Read`.
void ReadWithMsgpackCxx(benchmark::State& state) {
  for (auto _ : state) {
    benchmark::DoNotOptimize(msgpack::unpack(Start().data(), Start().size()));
  }
}
BENCHMARK(ReadWithMsgpackCxx);

void Write(benchmark::State& state) {
  // Read once outside the loop, so that only writing is measured.
  const auto message = ReadMessage<Response::StartGameResponse>(Start());
  for (auto _ : state) benchmark::DoNotOptimize(WriteMessage(message));
}
BENCHMARK(Write);

}  // namespace
}  // namespace Glintara::Network::Socket
