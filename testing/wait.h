#pragma once

#include <chrono>
#include <future>
#include <memory>
#include <stdexcept>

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

}  // namespace Testing
