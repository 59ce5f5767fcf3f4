/*
 * Measures how fast a stream is cut into messages, once with many small frames in large pieces,
 * and once with a single frame that comes byte by byte.
 */
#include <algorithm>
#include <benchmark/benchmark.h>

#include "game/protocol/connection/msg_pack_parser.h"

namespace Qtr::Network {
namespace {

/// All messages of `stream`, which arrives in pieces.
void Read(benchmark::State& state, const std::string& stream, std::size_t piece) {
  for (auto _ : state) {
    MsgPackParser parser;
    for (std::size_t i = 0; i < stream.size(); i += piece) {
      parser.Add(std::string_view(stream).substr(i, piece));
      while (auto message = parser.GetMessage()) benchmark::DoNotOptimize(message);
    }
  }
  state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(stream.size()));
}

void SmallFrames(benchmark::State& state) {
  std::string stream;
  while (stream.size() < 64 << 20) stream += MsgPackParser::Frame(std::string(16, 'x'));
  // A frame has 20 bytes and 65536 is no multiple of that, so pieces also end inside a frame.
  Read(state, stream, 65536);
}
BENCHMARK(SmallFrames)->Unit(benchmark::kMillisecond);

void OneFrameInSingleBytes(benchmark::State& state) {
  const auto size = static_cast<std::size_t>(state.range());
  // The largest size takes 1,048,580 calls of `Add`, and only the last completes the message.
  Read(state, MsgPackParser::Frame(std::string(size, 'x')), 1);
}
BENCHMARK(OneFrameInSingleBytes)->Range(1 << 16, 1 << 20);

}  // namespace
}  // namespace Qtr::Network
