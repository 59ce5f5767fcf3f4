/*
 * Frames outgoing messages, splits incoming bytes into messages, and keeps the times that decide
 * whether a client is silent or floods the server. Messages go through `Send` to `SendBytes`,
 * which writes them at once or queues them for `Update`. The player's `Trouble` can lose, repeat,
 * cut or delay them on the way. A closed connection has no line, and sends nothing more.
 */
#include "backend/duels/connection.h"

#include <algorithm>
#include <utility>

namespace Glintara::Servers {

using Qtr::Network::MsgPackParser;

Connection::Connection(std::unique_ptr<Line> line, Engine::Clock& clock, const Traffic& traffic)
    : _line(std::move(line)), _clock(clock), _traffic(traffic), _last_message(clock.RealTime()) {}

void Connection::SendBytes(std::string bytes) {
  if (IsClosed() || _trouble->IsMute) return;
  // While older bytes wait, new ones queue behind them even if the delay is back to 0, because
  // writing directly would overtake them.
  if (_trouble->Delay > Engine::Seconds(0) || !_delayed.empty()) {
    _delayed.push_back({_clock.RealTime() + _trouble->Delay, std::move(bytes)});
  } else {
    _line->Write(std::move(bytes));
  }
}

void Connection::Send(int command, const std::string& message) {
  _last_message = _clock.RealTime();
  // Each of these troubles is reset once it strikes, so it hits a single message.
  if (_trouble->Lose == command) return _trouble->Lose.reset();
  std::string frame = MsgPackParser::Frame(message);
  if (_trouble->CutWithin == command) {
    _trouble->CutWithin.reset();
    frame.resize(frame.size() / 2);
    SendBytes(std::move(frame));
    return Close();
  }
  if (_trouble->Repeat == command) {
    _trouble->Repeat.reset();
    SendBytes(frame);
  }
  SendBytes(std::move(frame));
  if (_trouble->CutAfter == command) {
    _trouble->CutAfter.reset();
    Close();
  }
}

void Connection::Receive(std::string_view bytes) {
  _last_message = _clock.RealTime();
  if (!_trouble->IsDeaf) _received.Add(bytes);
}

std::optional<std::string> Connection::TakeMessage() {
  if (IsUnreadable()) return {};
  auto message = _received.GetMessage();
  if (message) {
    // Each message moves this end 10 ms further, starting from now if it has passed. A burst of
    // 100 puts it one second ahead, which `IsUnreadable` still accepts, and further messages at
    // once go beyond that.
    _flood_ends_at =
        std::max(_flood_ends_at, _clock.RealTime()) + Engine::Seconds(1.0 / MostMessagesPerSecond);
  }
  return message;
}

bool Connection::IsUnreadable() const {
  return _received.IsBroken() || _flood_ends_at > _clock.RealTime() + Engine::Seconds(1);
}

void Connection::Update() {
  const auto now = _clock.RealTime();
  while (!IsClosed() && !_delayed.empty() && now >= _delayed.front().due) {
    _line->Write(std::move(_delayed.front().bytes));
    _delayed.pop_front();
  }
}

bool Connection::IsSilent() const {
  return _clock.RealTime() >= _last_message + LongestSilence;
}

void Connection::Close() {
  if (IsClosed()) return;
  _line->Close();
  _line.reset();
}

void Connection::Close(EndReason reason) {
  Network::Socket::Response::SocketDisconnectedResponse end;
  end.Reason = static_cast<int>(reason);
  // Has to come before `Close`, since `SendBytes` drops everything once the line is gone.
  Send(end);
  Close();
}

}  // namespace Glintara::Servers
