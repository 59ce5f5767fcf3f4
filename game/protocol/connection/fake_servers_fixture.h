/*
 * Stands in for the network with transports that live in memory. A transport shares a line with
 * the servers: Send puts bytes on it, Read takes them off, and Close ends a read that is still
 * open. Writes go straight to the listener. Transports refer to the servers, which must therefore
 * outlive them.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <utility>
#include <vector>

#include "core/web/transport_base.h"

namespace Qtr::Network {

/// Game servers without a network, for tests in stepped time.
class FakeServers final : public Qorvel::Core::Net::TransportFactoryBase {
 public:
  // Silence leaves Connect open until the transport is disposed of, which ends it as refused.
  enum class Answer { Accept, Refuse, Silence };

  /// How the server treats clients that connect from now on.
  void SetAnswer(Answer answer) { _answer = answer; }
  /// The listener gets all bytes at once, and may answer at once.
  void OnBytes(std::function<void(const std::string&)> listener) {
    _listener = std::move(listener);
  }

  // Sends bytes to the client that has connected last.
  void Send(const std::string& bytes) {
    // Needs a transport that has been created before. Bytes that nobody reads yet pile up: "ab"
    // and then "c" reach the next read as "abc".
    _line->waiting += bytes;
    _line->EndRead();
  }
  void Cut() { _line->Close(); }

  /// The hosts to which clients have tried to connect, in this order.
  const std::vector<std::string>& Attempts() const { return _attempts; }
  /// All bytes that the servers have received.
  const std::string& Received() const { return _received; }

  std::unique_ptr<Qorvel::Core::Net::TransportBase> CreateTransport() override {
    _line = std::make_shared<Line>();
    return std::make_unique<Transport>(*this, _line);
  }

 private:
  using Result = Qorvel::Core::Util::Result<>;
  using ReadResult = Qorvel::Core::Net::TransportReadResult;

  struct Line {
    void EndRead() {
      // On an open line a read waits for bytes. On a closed one it ends at once, first with what
      // is left and after that with nothing, which tells the client that the line has ended.
      if (!reading || (is_open && waiting.empty())) return;
      // Both fields are emptied before the result is set, so a client that reads again at once
      // starts afresh.
      std::exchange(reading, {})->SetResult(std::exchange(waiting, {}));
    }
    void Close() {
      is_open = false;
      EndRead();
    }

    bool is_open = true;
    std::string waiting;
    std::optional<Engine::TaskCompletionSource<ReadResult>> reading;
  };

  class Transport final : public Qorvel::Core::Net::TransportBase {
   public:
    Transport(FakeServers& servers, std::shared_ptr<Line> line)
        : _servers(servers), _line(std::move(line)) {}
    ~Transport() override { Dispose(); }

    Engine::Task<Result> Connect(std::string host, int) override {
      _servers._attempts.push_back(std::move(host));
      if (_servers._answer == Answer::Accept) _connecting.SetResult(Result::Success());
      if (_servers._answer == Answer::Refuse) Refuse();
      return _connecting.Task();
    }
    Engine::Task<ReadResult> Read(std::size_t) override {
      // The task is taken first, because EndRead drops its source if bytes are already there.
      // There is room for one read at a time, and the size asked for doesn't limit it.
      const auto reading = _line->reading.emplace().Task();
      _line->EndRead();
      return reading;
    }
    Engine::Task<Result> Write(std::string bytes) override {
      _servers._received += bytes;
      // An answer that the listener sends from here is on the line before the write has ended.
      if (_servers._listener) _servers._listener(bytes);
      return Engine::Task<Result>::Done(Result::Success());
    }
    bool Connected() const override { return _line->is_open; }
    void Dispose() final {
      // Ends an open read and an open Connect, so that no client waits for a transport that is
      // gone.
      _line->Close();
      Refuse();
    }
    bool IsDisposed() const override { return !_line->is_open; }

   private:
    void Refuse() {
      const std::system_error refused(std::make_error_code(std::errc::connection_refused));
      _connecting.SetResult(
          Result(Qorvel::Core::Util::Fail("Refused", {}, {}, std::make_exception_ptr(refused))));
    }

    FakeServers& _servers;
    const std::shared_ptr<Line> _line;
    const Engine::TaskCompletionSource<Result> _connecting;
  };

  Answer _answer = Answer::Accept;
  std::function<void(const std::string&)> _listener;
  std::shared_ptr<Line> _line;
  std::vector<std::string> _attempts;
  std::string _received;
};

}  // namespace Qtr::Network
