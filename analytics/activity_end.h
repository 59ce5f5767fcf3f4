#pragma once

#include <compare>
#include <concepts>
#include <string>

#include "analytics/activity.h"
#include "core/results/result.h"
#include "core/text/text.h"
#include "engine/runtime/task.h"

namespace Qorvel::Metrics::Analytics {

/// How an activity has ended, and why.
struct ActivityEnd {
  CodeFlow::EState State{};
  std::string Info;

  auto operator<=>(const ActivityEnd&) const = default;
};

/// The error of a failed result as a text.
template <std::derived_from<Core::Util::Result<>> Result>
std::string ErrorText(Result result) {  // looking at a copy leaves the outcome unchecked
  const auto error = result.ErrorInfo();
  std::string text;
  if constexpr (requires { error->Error(); }) {
    text = Core::ToText(error->Error());
  } else {
    text = error->Message();
  }
  return text.empty() ? "unknown" : text;
}

template <class T>
ActivityEnd EndOf(const Engine::Task<T>& task) {
  using enum CodeFlow::EState;
  if (task.IsFailed()) return {Failure, "TaskFaulted"};
  if (task.IsCancelled()) return {Failure, "TaskCanceled"};
  if constexpr (std::derived_from<T, Core::Util::Result<>>) {
    if (!task.Result().PeekSuccessful()) return {Failure, ErrorText(task.Result())};
  }
  return {Success, "success"};
}

}  // namespace Qorvel::Metrics::Analytics
