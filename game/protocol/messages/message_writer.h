#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>

namespace Glintara::Network::Socket {

/// Writes MessagePack, everything in its shortest form.
class MessageWriter {
 public:
  void WriteNil() { _bytes += '\xC0'; }
  void WriteBool(bool value) { _bytes += value ? '\xC3' : '\xC2'; }
  void WriteInteger(std::int64_t value);
  void WriteText(std::string_view text);
  void WriteBytes(std::span<const std::uint8_t> bytes);
  void WriteArrayStart(std::size_t count);
  /// Writes the code of a union. It is the only integer that always has its full length.
  void WriteUnionKey(std::int32_t key);

  std::string TakeBytes() { return std::move(_bytes); }

 private:
  void Write(std::uint8_t kind, std::uint64_t value, std::size_t size);

  std::string _bytes;
};

}  // namespace Glintara::Network::Socket
