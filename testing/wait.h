#pragma once

#include <chrono>
#include <future>
#include <memory>
#include <stdexcept>
#include <thread>

#include "engine/runtime/frame_loop.h"
#include "engine/runtime/task.h"

namespace Testing {

/// Blocks until a task that other threads end has ended, and gives its result.
template <class T>
T Wait(const Engine::Task<T>& task) {
  const auto ended = std::make_shared<std::promise<void>>();
  const auto waiting = ended->get_future();
  task.Then([ended](const Engine::Task<T>&) { ended->set_value(); });
  if (waiting.wait_for(std::chrono::seconds(60)) != std::future_status::ready) {
    throw std::runtime_error("The task has not ended.");
  }
  return task.Result();
}

/// The same for a task that needs the frames of this thread, too. The clock stands still.
template <class T>
T Wait(const Engine::Task<T>& task, Engine::FrameLoop& loop) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  while (!task.IsCompleted()) {
    if (std::chrono::steady_clock::now() > end) throw std::runtime_error("The task has not ended.");
    loop.RunFrame();
    std::this_thread::yield();
  }
  return task.Result();
}

}  // namespace Testing
