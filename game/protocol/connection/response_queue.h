#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <typeindex>
#include <utility>
#include <vector>

#include "engine/runtime/lifetime.h"

namespace Qtr::Network {

/// Gives each response to those who listen for exactly its type. It does so one response after the
/// other, and one listener after the other, in the order in which they began to listen, unless they
/// ask for a position. A listener that throws stops those after it. For the main thread.
class ResponseQueue final : public Engine::HandleOwner,
                            public std::enable_shared_from_this<ResponseQueue> {
 public:
  static constexpr std::size_t Last = std::numeric_limits<std::size_t>::max();

  /// `position` is the listener's place among those for this type; past their end, it is the last.
  template <class T>
  Engine::Handle Listen(std::function<void(const T&)> listener, std::size_t position = Last) {
    const auto hear = [listener = std::move(listener)](const void* response) {
      listener(*static_cast<const T*>(response));
    };
    return Add(typeid(T), hear, position);
  }

  /// `is_kept`: for those who begin to listen later, too. See `CatchUp`.
  template <class T>
  void Push(T response, bool is_kept = false) {
    _responses.push_back({.type = typeid(T),
                          .content = std::make_shared<T>(std::move(response)),
                          .is_kept = is_kept});
    Deliver();
  }
  /// Gives the kept responses to those who have begun to listen since, and forgets them.
  void CatchUp();
  void ForgetKept() { _kept.clear(); }

  /// Holds all responses back, even from listeners that haven't heard the current one yet.
  void Pause() { _is_paused = true; }
  /// Goes on where it has paused. Those who began to listen meanwhile hear the current response,
  /// too.
  void Resume();
  /// Ends the pause, and forgets all waiting responses.
  void Clear();
  /// Forgets the responses that nobody has heard yet.
  void ClearUnheard();

  void EndHandle(std::uint64_t id) override;

 private:
  struct Listener {
    std::uint64_t id;
    std::type_index type;
    std::function<void(const void*)> hear;
  };
  using Listeners = std::vector<std::shared_ptr<const Listener>>;

  struct Response {
    std::type_index type;
    std::shared_ptr<const void> content;
    bool is_kept = false;
    std::uint64_t known_until = 0;  // listeners with an id up to this one have heard it before
    /// The listeners that haven't heard the response yet. None until it is the response's turn.
    std::optional<Listeners> waiting = {};
  };

  Engine::Handle Add(std::type_index type, std::function<void(const void*)> hear,
                     std::size_t position);
  void Deliver();
  void Call(const Listener& listener, const std::shared_ptr<const void>& response);
  Listeners ListenersFor(const Response& response) const;
  /// The response that some have heard already; null when there is none.
  Response* Current();

  Listeners _listeners;
  std::deque<Response> _responses;
  std::vector<Response> _kept;
  std::uint64_t _last_id = 0;
  bool _is_paused = false;
  bool _is_delivering = false;
};

}  // namespace Qtr::Network
