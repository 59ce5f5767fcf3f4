/*
 * Reads a message only as far as its code, by which callers choose its type.
 */
#include "game/protocol/messages/message_codec.h"

namespace Glintara::Network::Socket {

int ReadCommand(std::string_view bytes) {
  MessageReader reader(bytes);
  if (reader.ReadArrayStart() == 0) throw MessageError("message without a code");
  return reader.ReadInteger<int>();
}

}  // namespace Glintara::Network::Socket
