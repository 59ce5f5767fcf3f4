#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace Glintara::Network::Socket {

/// A message that can't be read: it ends early, or holds something else than its type.
class MessageError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

/// Reads MessagePack from front to back. The bytes have to live as long as the reader. It throws a
/// `MessageError` when the next element isn't of the type that is asked for.
class MessageReader {
 public:
  explicit MessageReader(std::string_view bytes) : _rest(bytes) {}

  /// Skips a nil. False when the next element is something else.
  bool ReadNil();
  bool ReadBool();
  std::string_view ReadText();
  std::string_view ReadBytes();
  /// The number of elements that follow: never more than there are bytes left.
  std::size_t ReadArrayStart();

  template <class T>
  T ReadInteger() {
    const std::int64_t value = ReadLong();
    if (!std::in_range<T>(value)) throw MessageError("integer out of range");
    return static_cast<T>(value);
  }

  /// Skips the next element with all that it holds, up to a depth of 64.
  void Skip() { Skip(64); }
  std::string_view Rest() const { return _rest; }

 private:
  std::int64_t ReadLong();
  std::uint8_t ReadByte();
  std::uint64_t ReadUnsigned(std::size_t size);
  std::string_view Take(std::size_t size);
  void Skip(int depth);

  std::string_view _rest;
};

}  // namespace Glintara::Network::Socket
