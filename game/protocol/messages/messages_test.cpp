#include "game/protocol/messages/messages.h"

#include <gtest/gtest.h>

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket {
namespace {

using namespace Request;
using namespace Response;

std::string FromHex(std::string_view hex) {
  std::string bytes;
  for (std::size_t i = 0; i + 1 < hex.size(); i += 3) {
    bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  }
  return bytes;
}

std::string ToHex(std::string_view bytes) {
  std::string hex;
  for (const unsigned char byte : bytes) {
    if (!hex.empty()) hex += ' ';
    hex += "0123456789ABCDEF"[byte / 16];
    hex += "0123456789ABCDEF"[byte % 16];
  }
  return hex;
}

struct Example {
  const char* Hex;
  const char* Text;
};

/// Each is read, described, and written as it was.
template <class Messages>
void ExpectAll(Messages messages, std::initializer_list<Example> examples) {
  for (const auto& [hex, text] : examples) {
    const std::string bytes = FromHex(hex);
    bool is_known = false;
    const auto check = [&](const auto& message) {
      is_known = true;
      EXPECT_EQ(Describe(message), text);
      EXPECT_EQ(ToHex(WriteMessage(message)), hex);
    };
    EXPECT_TRUE(ReadMessage(messages, ReadCommand(bytes), bytes, check)) << hex;
    EXPECT_TRUE(is_known);
  }
}

TEST(Messages, RequestsAreReadDescribedAndWrittenAsTheyWere) {
  ExpectAll(Requests(),
            {
                {"92 01 00", "[PingRequest Command: 1, TimeStamp: 0]"},
                {"92 02 A6 73 33 63 72 65 74", "[AuthenticateRequest Command: 2, Token: ***]"},
                {"94 03 02 0F 01",
                 "[MatchMakeRequest Command: 3, SelectedAttackBooster: Ice, SelectedScoreBooster: "
                 "Hammer, SelectedDefenceBooster: Shield]"},
                {"97 06 92 05 CC FF 91 CE 01 C9 C3 8B C2 C3 1E C4 03 03 00 05",
                 "[MoveRequest Command: 6, BoosterFillCounts:[A:3,S:0,D:5], MoveData: [5,255], "
                 "FinalBoard: [30000011], HasExtraMove: False, IsValid: True, Score: 30]"},
                {"91 07", "[TurnStartRequest Command: 7]"},
                {"93 08 90 C0", "[TurnEndRequest Command: 8, FinalBoard: [], MoveData: ]"},
                {"91 0A", "[CancelMatchMakeRequest Command: 10]"},
                {"91 0C", "[LeaveTableRequest Command: 12]"},
            });
}

}  // namespace
}  // namespace Glintara::Network::Socket
