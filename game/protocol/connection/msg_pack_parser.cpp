/*
 * Bytes gather in one buffer, and `_begin` moves past each message taken from it, so a message may
 * be spread over many calls of `Add`.
 */
#include "game/protocol/connection/msg_pack_parser.h"

#include <cstdint>

namespace Qtr::Network {

namespace {

constexpr std::size_t LengthSize = 4;

std::uint32_t ReadLength(std::string_view bytes) {
  std::uint32_t length = 0;
  for (const char byte : bytes.substr(0, LengthSize)) {
    // Without the cast, a byte such as ff could count as -1 and set all the higher bits.
    length = length << 8 | static_cast<unsigned char>(byte);
  }
  return length;
}

}  // namespace

std::string MsgPackParser::Frame(std::string_view message) {
  std::string frame;
  frame.reserve(LengthSize + message.size());
  for (int shift = 24; shift >= 0; shift -= 8) {
    // A size of 300 gives the bytes 0, 0, 1 and 44.
    frame += static_cast<char>(message.size() >> shift & 0xff);
  }
  return frame.append(message);
}

void MsgPackParser::Add(std::string_view bytes) {
  // Bytes that were read are removed once they fill most of the buffer. So each byte moves at most
  // once.
  if (_begin > _buffer.size() / 2) {
    _buffer.erase(0, _begin);
    _begin = 0;
  }
  _buffer += bytes;
}

std::optional<std::string> MsgPackParser::GetMessage() {
  const std::string_view rest = std::string_view(_buffer).substr(_begin);
  if (_is_broken || rest.size() < LengthSize) return std::nullopt;
  const std::size_t length = ReadLength(rest);
  _is_broken = length > _max_size;
  // `rest` has at least four bytes here, so the subtraction can't wrap round.
  if (_is_broken || rest.size() - LengthSize < length) return std::nullopt;
  _begin += LengthSize + length;
  return std::string(rest.substr(LengthSize, length));
}

}  // namespace Qtr::Network
