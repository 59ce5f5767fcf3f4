/*
 * Checks that messages come out whole and in order however the stream is cut, and that a length
 * above the limit ends the reading for good.
 */
#include "game/protocol/connection/msg_pack_parser.h"

#include <gmock/gmock.h>
#include <vector>

namespace Qtr::Network {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> TakeAll(MsgPackParser& parser) {
  std::vector<std::string> messages;
  while (auto message = parser.GetMessage()) messages.push_back(*std::move(message));
  return messages;
}

TEST(MsgPackParser, FindsMessagesHoweverTheyArrive) {
  const std::string stream = MsgPackParser::Frame("one") + MsgPackParser::Frame("") +
                             MsgPackParser::Frame(std::string(300, 'x')) +
                             MsgPackParser::Frame("two");
  EXPECT_EQ(stream.substr(0, 7), "\0\0\0\3one"s);
  // The stream has 322 bytes, so the pieces range from single bytes to all of it at once.
  for (std::size_t size = 1; size <= stream.size(); ++size) {
    MsgPackParser parser;
    std::vector<std::string> messages;
    for (std::size_t i = 0; i < stream.size(); i += size) {
      parser.Add(std::string_view(stream).substr(i, size));
      for (auto& message : TakeAll(parser)) messages.push_back(std::move(message));
    }
    EXPECT_THAT(messages, ElementsAre("one", "", std::string(300, 'x'), "two")) << size;
  }
}

TEST(MsgPackParser, StopsAtALengthThatCantBeRight) {
  const std::string largest = MsgPackParser::Frame(std::string(MsgPackParser::MaxSize, 'x'));
  // The first length is 1,048,577, just one above the limit; the message before it has exactly the
  // largest size and must still come out.
  for (const auto& length : {"\0\x10\0\1"s, "\xff\xff\xff\xff"s}) {
    MsgPackParser parser;
    parser.Add(largest + length);
    EXPECT_EQ(TakeAll(parser).size(), 1u);
    EXPECT_TRUE(parser.IsBroken());
    // This frame is well formed, but it must stay unread.
    parser.Add(MsgPackParser::Frame("late"));
    EXPECT_THAT(TakeAll(parser), IsEmpty());
  }
}

}  // namespace
}  // namespace Qtr::Network
