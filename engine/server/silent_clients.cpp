/*
 * Keeps connections that haven't sent anything in one epoll set, together with the door through
 * which new ones come. Each client is noted with the time of its arrival. It leaves by speaking,
 * which hands its socket to the caller, or is closed here for its long silence, as the oldest, or
 * at the end.
 */
#include "engine/server/silent_clients.h"

#include <algorithm>
#include <array>
#include <sys/epoll.h>
#include <unistd.h>

namespace Engine {

namespace {

constexpr Seconds LongestSilence{30};

}  // namespace

SilentClients::SilentClients(int door, const Clock& clock)
    : _clock(clock), _watch(::epoll_create1(EPOLL_CLOEXEC)) {
  // The door is watched but not noted in `_since`, so it never grows too old and isn't closed
  // here.
  Watch(door);
}

SilentClients::~SilentClients() {
  for (const auto& [client, since] : _since) ::close(client);
  ::close(_watch);
}

void SilentClients::Watch(int socket) const {
  epoll_event news{.events = EPOLLIN, .data = {.fd = socket}};
  ::epoll_ctl(_watch, EPOLL_CTL_ADD, socket, &news);
}

void SilentClients::Add(int client) {
  _since[client] = _clock.RealTime();
  Watch(client);
}

void SilentClients::CloseOldest() {
  const auto oldest = std::ranges::min_element(_since, {}, &std::pair<const int, Seconds>::second);
  if (oldest == _since.end()) return;
  ::close(oldest->first);
  // The number must go as well: the system may give it to a new connection, which would then be
  // closed by mistake.
  _since.erase(oldest);
}

std::vector<int> SilentClients::WaitForSpeakers() {
  constexpr int MostMilliseconds = 1000;
  std::array<epoll_event, 64> news;
  // At most 64 sockets are reported at once, and the next call gives the others. A failure gives
  // -1, which skips the loop.
  const int count = ::epoll_wait(_watch, news.data(), news.size(), MostMilliseconds);
  std::vector<int> speakers;
  for (int i = 0; i < count; ++i) {
    const int socket = news[i].data.fd;
    // For the door nothing is erased, so it stays watched.
    if (_since.erase(socket) > 0) ::epoll_ctl(_watch, EPOLL_CTL_DEL, socket, nullptr);
    speakers.push_back(socket);
  }
  const Seconds now = _clock.RealTime();
  std::erase_if(_since, [&](const auto& client) {
    const bool is_over = now - client.second > LongestSilence;
    if (is_over) ::close(client.first);
    return is_over;
  });
  return speakers;
}

}  // namespace Engine
