/*
 * Compares emitting a `Signal` to four listeners with calling four functions in a plain vector,
 * which serves as the baseline.
 */
#include <benchmark/benchmark.h>
#include <functional>
#include <vector>

#include "core/signals/signal.h"

namespace {

int sum = 0;

auto Listener(int factor) {
  return [factor](int value) { sum += factor * value; };
}

void VectorOfFunctions(benchmark::State& state) {
  std::vector<std::function<void(const int&)>> functions;
  for (int i = 0; i < 4; ++i) functions.emplace_back(Listener(i));
  for (auto _ : state) {
    for (const auto& function : functions) function(3);
  }
}
BENCHMARK(VectorOfFunctions);

void SignalWithFourListeners(benchmark::State& state) {
  Pennoro::Core::Signals::Signal<int> signal;
  Engine::Lifetime lifetime;
  // `lifetime` keeps the listeners connected during the loop. Factors 0 to 3 add 18 per emit, as
  // in the baseline.
  for (int i = 0; i < 4; ++i) lifetime += signal.AddListener(Listener(i));
  for (auto _ : state) signal.Emit(3);
}
BENCHMARK(SignalWithFourListeners);

}  // namespace
