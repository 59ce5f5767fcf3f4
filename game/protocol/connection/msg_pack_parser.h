#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace Qtr::Network {

/// Cuts the stream of a connection into messages. Each stands behind its length: four bytes, the
/// most significant first.
class MsgPackParser {
 public:
  /// The largest message, in bytes. A greater length means that the stream is broken.
  static constexpr std::size_t MaxSize = 1 << 20;

  MsgPackParser() = default;
  explicit MsgPackParser(std::size_t max_size) : _max_size(max_size) {}

  /// Puts the length in front of a message, as it is sent.
  static std::string Frame(std::string_view message);

  /// Takes the next bytes of the stream.
  void Add(std::string_view bytes);

  /// The next message; none until all of it has come.
  std::optional<std::string> GetMessage();

  /// Whether a message has begun that isn't complete yet.
  bool HasPart() const { return _begin < _buffer.size(); }

  /// True after a wrong length. There are no more messages then, as nobody knows where the next
  /// begins.
  bool IsBroken() const { return _is_broken; }

 private:
  std::size_t _max_size = MaxSize;
  std::string _buffer;
  std::size_t _begin = 0;  // where the bytes begin that weren't read yet
  bool _is_broken = false;
};

}  // namespace Qtr::Network
