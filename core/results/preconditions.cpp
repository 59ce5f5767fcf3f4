/*
 * Builds the text of a failed check and reports it to a single callback shared by the whole
 * process. The mutex guards just the pointer to it, not the call.
 */
#include "core/results/preconditions.h"

#include <memory>
#include <mutex>
#include <utility>

namespace Qorvel::Core::ErrorHandling {

namespace {

using FailCallback = std::function<void(const std::string&)>;

std::mutex callback_mutex;
std::shared_ptr<const FailCallback> fail_callback;

void SetCallback(std::shared_ptr<const FailCallback> callback) {
  const std::scoped_lock lock(callback_mutex);
  // The old callback moves into the parameter, which outlives the lock, so it isn't destroyed
  // under the mutex.
  std::swap(fail_callback, callback);
}

std::shared_ptr<const FailCallback> Callback() {
  const std::scoped_lock lock(callback_mutex);
  return fail_callback;
}

}  // namespace

void Preconditions::EnablePreconditionFailCallback(FailCallback callback) {
  SetCallback(std::make_shared<const FailCallback>(std::move(callback)));
}

void Preconditions::DisablePreconditionFailCallback() {
  SetCallback(nullptr);
}

PreconditionsResult Preconditions::Fail(std::string_view default_message, std::string_view message,
                                        std::span<const TextArgument> arguments) {
  auto text = Format("Precondition Failed! {0}", default_message);
  if (!message.empty()) text += ' ' + FormatArguments(message, arguments);
  // Holds its own reference and no lock, so the callback may replace or remove itself while it
  // runs.
  if (const auto callback = Callback()) (*callback)(text);
  return {std::move(text)};
}

}  // namespace Qorvel::Core::ErrorHandling
