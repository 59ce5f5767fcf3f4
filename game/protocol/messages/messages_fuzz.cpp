// Reads any bytes as every message of both directions.

#include <cstdint>
#include <cstdlib>

#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/message_text.h"
#include "game/protocol/messages/messages.h"

using namespace Glintara::Network::Socket;

namespace {

/// Reads a message to its end, or gets the error that says what is wrong with it.
void Try(auto read) {
  try {
    read();
  } catch (const MessageError&) {
  }
}

/// Checks that a message that was read and written again is read as the same.
void CheckMessage(const auto& message) {
  Describe(message);
  const std::string bytes = WriteMessage(message);
  if (WriteMessage(ReadMessage<std::remove_cvref_t<decltype(message)>>(bytes)) != bytes) {
    std::abort();
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  const auto check = [](const auto& message) { CheckMessage(message); };
  Try([&] { ReadMessage(Responses(), ReadCommand(bytes), bytes, check); });
  Try([&] { ReadMessage(Requests(), ReadCommand(bytes), bytes, check); });
  Try([&] { ReadUnion(Responses(), bytes, check); });
  return 0;
}
