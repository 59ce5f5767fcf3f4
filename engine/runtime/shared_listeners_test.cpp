/*
 * Lets three threads call the listeners without pause while the test adds and ends one a hundred
 * times, destroying what it writes to each time.
 */
#include "engine/runtime/shared_listeners.h"

#include <atomic>
#include <gtest/gtest.h>
#include <optional>
#include <thread>
#include <vector>

namespace Engine {
namespace {

TEST(SharedListeners, AnEndedOneIsNeverInsideACallOfAnotherThread) {
  SharedListeners<> listeners;
  std::atomic<bool> stop = false;
  std::vector<std::jthread> calling;
  for (int i = 0; i < 3; ++i) {
    calling.emplace_back([&] {
      while (!stop) listeners.Call();
    });
  }
  for (int round = 0; round < 100; ++round) {
    auto heard = std::make_optional<std::atomic<int>>(0);
    auto listening = listeners.Add([&heard] { ++*heard; });
    while (*heard < 3) std::this_thread::yield();
    // Has to wait for a call in progress, which still writes to `heard`.
    listening.End();
    heard.reset();  // a late call would be a use after its end
  }
  // The threads are joined when `calling` is destroyed, which would never finish while they loop.
  stop = true;
}

}  // namespace
}  // namespace Engine
