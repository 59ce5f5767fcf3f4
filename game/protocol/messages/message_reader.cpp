/*
 * Takes MessagePack apart from the front. The first byte of an element is its kind, which holds a
 * small value or length itself or says how long the number behind it is. Bytes are taken off by
 * `Take`, which checks that they are there, except in `ReadNil`, which leaves `_rest` untouched
 * when no nil comes next. The other reads have consumed the kind by the time they refuse it, so a
 * reader can't be asked for another type after an error.
 */
#include "game/protocol/messages/message_reader.h"

namespace Glintara::Network::Socket {

namespace {

/// How many bytes the number after this kind has. Kinds of one family follow each other, and each
/// has a number twice as long as the one before.
constexpr std::size_t SizeIn(std::uint8_t first_of_family, std::uint8_t kind) {
  // In the text family from 0xD9, the kind 0xDA gives 1 << 1, a length of 2 bytes.
  return std::size_t{1} << (kind - first_of_family);
}

}  // namespace

bool MessageReader::ReadNil() {
  if (!_rest.starts_with('\xC0')) return false;
  _rest.remove_prefix(1);
  return true;
}

bool MessageReader::ReadBool() {
  const std::uint8_t kind = ReadByte();
  if (kind != 0xC2 && kind != 0xC3) throw MessageError("no boolean");
  return kind == 0xC3;
}

std::string_view MessageReader::ReadText() {
  const std::uint8_t kind = ReadByte();
  if ((kind & 0xE0) == 0xA0) return Take(kind & 0x1F);
  if (kind < 0xD9 || kind > 0xDB) throw MessageError("no text");
  return Take(ReadUnsigned(SizeIn(0xD9, kind)));
}

std::string_view MessageReader::ReadBytes() {
  const std::uint8_t kind = ReadByte();
  if (kind < 0xC4 || kind > 0xC6) throw MessageError("no bytes");
  return Take(ReadUnsigned(SizeIn(0xC4, kind)));
}

std::size_t MessageReader::ReadArrayStart() {
  const std::uint8_t kind = ReadByte();
  std::size_t count = kind & 0x0F;
  if (kind == 0xDC || kind == 0xDD) {
    // Arrays have no kind with a 1-byte length, so counting starts one below: 0xDC gives 2 bytes,
    // 0xDD gives 4.
    count = ReadUnsigned(SizeIn(0xDB, kind));
  } else if ((kind & 0xF0) != 0x90) {
    throw MessageError("no array");
  }
  // An element takes at least one byte. Without this check, a few bytes could make `ReadValue`
  // resize a list to billions of entries.
  if (count > _rest.size()) throw MessageError("array ends early");
  return count;
}

std::int64_t MessageReader::ReadLong() {
  const std::uint8_t kind = ReadByte();
  // 0xE0 to 0xFF are -32 to -1.
  if (kind < 0x80 || kind >= 0xE0) return static_cast<std::int8_t>(kind);
  if (kind >= 0xCC && kind <= 0xCF) {
    const std::uint64_t value = ReadUnsigned(SizeIn(0xCC, kind));
    if (!std::in_range<std::int64_t>(value)) throw MessageError("integer out of range");
    return static_cast<std::int64_t>(value);
  }
  if (kind < 0xD0 || kind > 0xD3) throw MessageError("no integer");
  const std::size_t size = SizeIn(0xD0, kind);
  const std::size_t unused_bits = 64 - 8 * size;
  // Shifting up and back down fills the upper bits with the sign: 0xDF in 1 byte moves by 56 bits
  // and returns as -33.
  return static_cast<std::int64_t>(ReadUnsigned(size) << unused_bits) >> unused_bits;
}

std::uint8_t MessageReader::ReadByte() {
  return static_cast<std::uint8_t>(Take(1)[0]);
}

std::uint64_t MessageReader::ReadUnsigned(std::size_t size) {
  std::uint64_t value = 0;
  for (const char byte : Take(size)) value = value << 8 | static_cast<std::uint8_t>(byte);
  return value;
}

std::string_view MessageReader::Take(std::size_t size) {
  if (size > _rest.size()) throw MessageError("message ends early");
  const std::string_view taken = _rest.substr(0, size);
  _rest.remove_prefix(size);
  return taken;
}

void MessageReader::Skip(int depth) {
  if (depth == 0) throw MessageError("nested too deeply");
  std::uint64_t inside = 0;
  const std::uint8_t kind = ReadByte();
  if (kind < 0x80 || kind >= 0xE0) {  // an integer
  } else if (kind < 0x90) {           // a map
    inside = 2 * (kind & 0x0F);
  } else if (kind < 0xA0) {  // an array
    inside = kind & 0x0F;
  } else if (kind < 0xC0) {  // a text
    Take(kind & 0x1F);
  } else if (kind == 0xC1) {
    throw MessageError("unknown type");
  } else if (kind < 0xC4) {  // nil or a boolean
  } else if (kind < 0xC7) {  // bytes
    Take(ReadUnsigned(SizeIn(0xC4, kind)));
  } else if (kind < 0xCA) {  // bytes with a type
    Take(ReadUnsigned(SizeIn(0xC7, kind)) + 1);
  } else if (kind < 0xCC) {  // a floating number
    Take(SizeIn(0xC8, kind));
  } else if (kind < 0xD0) {  // an integer
    Take(SizeIn(0xCC, kind));
  } else if (kind < 0xD4) {
    Take(SizeIn(0xD0, kind));
  } else if (kind < 0xD9) {  // a few bytes with a type
    Take(SizeIn(0xD4, kind) + 1);
  } else if (kind < 0xDC) {  // a text
    Take(ReadUnsigned(SizeIn(0xD9, kind)));
  } else if (kind < 0xDE) {  // an array
    inside = ReadUnsigned(SizeIn(0xDB, kind));
  } else {  // a map
    inside = 2 * ReadUnsigned(SizeIn(0xDD, kind));
  }
  // A count that is too high ends in an error from `Take` once the bytes run out.
  for (; inside > 0; --inside) Skip(depth - 1);
}

}  // namespace Glintara::Network::Socket
