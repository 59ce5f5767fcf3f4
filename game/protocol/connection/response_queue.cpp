/*
 * Holds responses in a queue and lets one loop, `Deliver`, hand them out. When a response gets its
 * turn, its listeners are copied into its own waiting list, and the loop takes them from there one
 * by one. Pausing, ending and adding listeners therefore work even in the middle of a response.
 */
#include "game/protocol/connection/response_queue.h"

#include <algorithm>
#include <iterator>

#include "engine/runtime/console.h"

namespace Qtr::Network {

void ResponseQueue::Resume() {
  _is_paused = false;
  Deliver();
}

void ResponseQueue::Clear() {
  _is_paused = false;
  _responses.clear();
}

void ResponseQueue::ClearUnheard() {
  std::erase_if(_responses, [](const Response& response) { return !response.waiting; });
}

Engine::Handle ResponseQueue::Add(std::type_index type, std::function<void(const void*)> hear,
                                  std::size_t position) {
  const auto id = ++_last_id;
  const auto listener = std::make_shared<const Listener>(Listener{id, type, std::move(hear)});
  // `position` counts down only at listeners of this type. With 1, the first of them is passed and
  // the new one stands before the second.
  const auto place = std::ranges::find_if(
      _listeners, [&](const auto& other) { return other->type == type && position-- == 0; });
  _listeners.insert(place, listener);
  Response* current = Current();
  if (_is_paused && current && current->type == type) {
    current->waiting->push_back(listener);
  }
  // The queue must belong to a `shared_ptr`, or `shared_from_this` throws.
  return Engine::Handle(shared_from_this(), id);
}

void ResponseQueue::CatchUp() {
  const auto kept = std::exchange(_kept, {});
  // Kept responses go behind the one that is being heard, but before those that still wait.
  _responses.insert(_responses.begin() + (Current() ? 1 : 0), kept.begin(), kept.end());
  Deliver();
}

void ResponseQueue::EndHandle(std::uint64_t id) {
  const auto is_ended = [id](const auto& listener) { return listener->id == id; };
  std::erase_if(_listeners, is_ended);
  if (Response* current = Current()) std::erase_if(*current->waiting, is_ended);
}

void ResponseQueue::Deliver() {
  if (std::exchange(_is_delivering, true)) return;  // called by a listener: the loop goes on
  while (!_is_paused && !_responses.empty()) {
    Response& response = _responses.front();
    if (std::exchange(response.is_kept, false)) {
      _kept.push_back(response);
      // If the last id is 3, `CatchUp` will later reach only listeners from 4 on.
      _kept.back().known_until = _last_id;
    }
    auto& waiting = response.waiting;
    if (!waiting) waiting = ListenersFor(response);
    if (waiting->empty()) {
      _responses.pop_front();
    } else {
      // The listener may end itself or clear the queue while it runs. This copy and that of the
      // content keep both alive, and `response` must not be used after the call.
      const auto next = waiting->front();
      waiting->erase(waiting->begin());
      Call(*next, std::shared_ptr(response.content));
    }
  }
  _is_delivering = false;
}

void ResponseQueue::Call(const Listener& listener, const std::shared_ptr<const void>& response) {
  try {
    listener.hear(response.get());
  } catch (...) {
    Engine::Console::Exception(std::current_exception());
    // The listener may have cleared the queue before it threw; then another response could be at
    // the front, and its listeners must stay.
    if (Response* current = Current(); current && current->content == response) {
      current->waiting->clear();
    }
  }
}

ResponseQueue::Listeners ResponseQueue::ListenersFor(const Response& response) const {
  Listeners found;
  std::ranges::copy_if(_listeners, std::back_inserter(found), [&](const auto& listener) {
    return listener->type == response.type && listener->id > response.known_until;
  });
  return found;
}

ResponseQueue::Response* ResponseQueue::Current() {
  return !_responses.empty() && _responses.front().waiting ? &_responses.front() : nullptr;
}

}  // namespace Qtr::Network
