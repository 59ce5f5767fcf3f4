// Cuts any bytes into messages, as they would come from a server, in pieces of any size.

#include <cstdint>
#include <cstdlib>

#include "game/protocol/connection/msg_pack_parser.h"

using Qtr::Network::MsgPackParser;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  const std::string_view stream(reinterpret_cast<const char*>(bytes), size);
  MsgPackParser parser;
  std::string taken;
  for (std::size_t i = 0, piece = 1; i < size; i += piece, piece = piece * 5 % 17) {
    parser.Add(stream.substr(i, piece));
    while (const auto message = parser.GetMessage()) taken += MsgPackParser::Frame(*message);
  }
  if (!stream.starts_with(taken)) std::abort();
  return 0;
}
