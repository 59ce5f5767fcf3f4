#pragma once

#include <stop_token>
#include <type_traits>
#include <utility>

#include "core/tasks/retry_helper.h"

namespace Qorvel::Payments {

/// Tries until `operation` succeeds or has been tried often enough, but not after `end`.
template <class Operation>
auto RetryUntil(std::stop_token end, const Core::Tasks::RetrySettings& settings,
                Operation operation) {
  using Attempt = std::invoke_result_t<Operation>;
  using Outcome = std::remove_cvref_t<decltype(std::declval<Attempt>().Result())>;
  return Core::Tasks::RetryHelper<Outcome>(
             [end = std::move(end), operation = std::move(operation)] {
               return end.stop_requested() ? Attempt::Cancelled() : operation();
             },
             settings)
      .RunTask();
}

}  // namespace Qorvel::Payments
