/*
 * Appends each element to `_bytes` as its kind and, where the kind doesn't hold it, a number with
 * the highest byte first. The smallest form that fits is chosen, except for union keys. A caller
 * that starts an array has to write exactly as many elements after it, since nothing here counts
 * them.
 */
#include "game/protocol/messages/message_writer.h"

#include <array>

namespace Glintara::Network::Socket {

void MessageWriter::WriteInteger(std::int64_t value) {
  const auto bits = static_cast<std::uint64_t>(value);
  if (value >= -32 && value < 128) {
    // Kind and value are one byte here: 127 is 7F, -32 is E0.
    _bytes += static_cast<char>(value);
  } else if (value >= 0) {
    if (value <= 0xFF) return Write(0xCC, bits, 1);
    if (value <= 0xFFFF) return Write(0xCD, bits, 2);
    if (value <= 0xFFFF'FFFF) return Write(0xCE, bits, 4);
    Write(0xCF, bits, 8);
  } else {
    // `Write` keeps only the low bytes of `bits`, which are the two's complement: -33 becomes D0
    // DF.
    if (std::in_range<std::int8_t>(value)) return Write(0xD0, bits, 1);
    if (std::in_range<std::int16_t>(value)) return Write(0xD1, bits, 2);
    if (std::in_range<std::int32_t>(value)) return Write(0xD2, bits, 4);
    Write(0xD3, bits, 8);
  }
}

void MessageWriter::WriteText(std::string_view text) {
  if (text.size() < 32) {
    _bytes += static_cast<char>(0xA0 | text.size());
  } else if (text.size() <= 0xFF) {
    Write(0xD9, text.size(), 1);
  } else if (text.size() <= 0xFFFF) {
    Write(0xDA, text.size(), 2);
  } else {
    Write(0xDB, text.size(), 4);
  }
  _bytes += text;
}

void MessageWriter::WriteBytes(std::span<const std::uint8_t> bytes) {
  if (bytes.size() <= 0xFF) {
    Write(0xC4, bytes.size(), 1);
  } else if (bytes.size() <= 0xFFFF) {
    Write(0xC5, bytes.size(), 2);
  } else {
    Write(0xC6, bytes.size(), 4);
  }
  _bytes.append(bytes.begin(), bytes.end());
}

void MessageWriter::WriteArrayStart(std::size_t count) {
  if (count < 16) {
    _bytes += static_cast<char>(0x90 | count);
  } else if (count <= 0xFFFF) {
    Write(0xDC, count, 2);
  } else {
    Write(0xDD, count, 4);
  }
}

void MessageWriter::WriteUnionKey(std::int32_t key) {
  Write(0xD2, static_cast<std::uint32_t>(key), 4);
}

/// Appends all bytes at once, which is faster than one after the other.
void MessageWriter::Write(std::uint8_t kind, std::uint64_t value, std::size_t size) {
  std::array<char, 9> piece{static_cast<char>(kind)};
  // Filled from the back, so that 256 in 2 bytes becomes 01 00 behind the kind. `size` may be 8 at
  // most.
  for (std::size_t i = size; i > 0; --i, value >>= 8) piece[i] = static_cast<char>(value);
  _bytes.append(piece.data(), size + 1);
}

}  // namespace Glintara::Network::Socket
