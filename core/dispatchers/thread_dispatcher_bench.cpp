#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <asio/strand.hpp>
#include <asio/thread_pool.hpp>
#include <benchmark/benchmark.h>
#include <latch>
#include <thread>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/single_thread_dispatcher.h"
#include "engine/runtime/workers.h"
#include "testing/stepped_loop.h"

// Ten thousand actions that come from one thread and run on another, in their order.

namespace {

constexpr int Actions = 10'000;
constexpr int Threads = 4;

void OneByOneOnWorkers(benchmark::State& state) {
  Engine::Workers workers(Threads);
  Qorvel::Core::Util::SingleThreadDispatcher dispatcher(Actions);
  int sum = 0;
  for (auto _ : state) {
    for (int i = 0; i < Actions; ++i) dispatcher.Invoke([&sum, i] { sum += i; });
    dispatcher.WaitToFinish();
  }
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(OneByOneOnWorkers)->UseRealTime()->Unit(benchmark::kMicrosecond);

void OneByOneOnAsioStrand(benchmark::State& state) {
  asio::thread_pool pool(Threads);
  auto strand = asio::make_strand(pool);
  int sum = 0;
  for (auto _ : state) {
    std::latch finished(1);
    for (int i = 0; i < Actions; ++i) asio::post(strand, [&sum, i] { sum += i; });
    asio::post(strand, [&] { finished.count_down(); });
    finished.wait();
  }
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(OneByOneOnAsioStrand)->UseRealTime()->Unit(benchmark::kMicrosecond);

void InTheNextFrame(benchmark::State& state) {
  Testing::SteppedLoop main;
  Qorvel::Core::EngineUtil::EngineThreadDispatcher dispatcher;
  int sum = 0;
  for (auto _ : state) {
    std::jthread([&] {
      for (int i = 0; i < Actions; ++i) dispatcher.Invoke([&sum, i] { sum += i; });
    }).join();
    main.loop.RunFrame();
  }
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(InTheNextFrame)->UseRealTime()->Unit(benchmark::kMicrosecond);

void InTheNextAsioPoll(benchmark::State& state) {
  asio::io_context context;
  int sum = 0;
  for (auto _ : state) {
    std::jthread([&] {
      for (int i = 0; i < Actions; ++i) asio::post(context, [&sum, i] { sum += i; });
    }).join();
    context.restart();
    context.poll();
  }
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(InTheNextAsioPoll)->UseRealTime()->Unit(benchmark::kMicrosecond);

}  // namespace
