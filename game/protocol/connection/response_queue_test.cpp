/*
 * Checks who hears a response and in which order, also when listeners end, begin, push, pause or
 * throw while they are called. The fixture's listeners write their name and the number of the move
 * into one list, so "b2" means that "b" has heard move 2.
 */
#include "game/protocol/connection/response_queue.h"

#include <gmock/gmock.h>
#include <stdexcept>
#include <string>

#include "testing/console_texts.h"

namespace Qtr::Network {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Move {
  int number = 0;
};
// Derived from `Move`, yet those who listen for `Move` don't hear it.
struct LastMove : Move {};

class ResponseQueueTest : public testing::Test {
 protected:
  /// The listener notes each move with its name, then calls `act`.
  Engine::Handle Listen(const std::string& name, std::function<void()> act = [] {}) {
    return queue->Listen<Move>([this, name, act](const Move& move) {
      heard.push_back(name + std::to_string(move.number));
      act();
    });
  }
  void Push(int number) { queue->Push(Move{number}); }

  const std::shared_ptr<ResponseQueue> queue = std::make_shared<ResponseQueue>();
  std::vector<std::string> heard;
  Engine::Lifetime listening;
};

TEST_F(ResponseQueueTest, CallsInOrderThoseWhoListenForExactlyThisType) {
  listening += Listen("a");
  listening += Listen("b");
  listening += queue->Listen<LastMove>([this](const LastMove&) { heard.push_back("last"); });
  Push(1);
  queue->Push(LastMove());
  EXPECT_THAT(heard, ElementsAre("a1", "b1", "last"));
}

TEST_F(ResponseQueueTest, ListenersMayEndAndBeginWhileTheyAreCalled) {
  Engine::Handle first, second, third, fourth;
  first = Listen("a", [&] {
    first.End();
    third.End();
    // The waiting list for move 1 is fixed by now, so "d" hears only move 2. "c" is taken out of
    // that list before its turn.
    fourth = Listen("d");
  });
  second = Listen("b");
  third = Listen("c");
  Push(1);
  Push(2);
  EXPECT_THAT(heard, ElementsAre("a1", "b1", "b2", "d2"));
}

TEST_F(ResponseQueueTest, AResponseThatComesDuringAnotherWaitsForIt) {
  listening += Listen("a", [this] {
    // The note is made before this runs, so the size is 1 only during the first call. Without the
    // check, "a" would push without end.
    if (heard.size() == 1) Push(2);
  });
  listening += Listen("b");
  Push(1);
  EXPECT_THAT(heard, ElementsAre("a1", "b1", "a2", "b2"));
}

TEST_F(ResponseQueueTest, APauseInterruptsAtOnceAndNothingIsLost) {
  listening += Listen("a", [this] { queue->Pause(); });
  listening += Listen("b");
  Engine::Handle leaving = Listen("c");
  Push(1);
  Push(2);
  EXPECT_THAT(heard, ElementsAre("a1"));

  listening += Listen("new");
  listening += queue->Listen<LastMove>([this](const LastMove&) { heard.push_back("last"); });
  leaving.End();
  queue->Resume();
  // "new" joins those who wait for move 1, while the listener for `LastMove` doesn't. Then "a"
  // hears move 2 and pauses again, so "b2" needs another `Resume`.
  EXPECT_THAT(heard, ElementsAre("a1", "b1", "new1", "a2"));
  queue->Resume();
  EXPECT_THAT(heard, ElementsAre("a1", "b1", "new1", "a2", "b2", "new2"));
}

TEST_F(ResponseQueueTest, WhatWaitsCanBeForgotten) {
  const auto pausing = Listen("a", [this] { queue->Pause(); });
  listening += Listen("b");
  Push(1);
  Push(2);
  queue->ClearUnheard();
  queue->Resume();
  // Move 1 stays, as "a" has heard it already, and goes on to "b". Move 2 is forgotten.
  EXPECT_THAT(heard, ElementsAre("a1", "b1"));

  heard.clear();
  Push(3);
  queue->Clear();
  EXPECT_THAT(heard, ElementsAre("a3"));
  Push(4);
  // `Clear` has taken move 3 from "b" and ended the pause, so move 4 is delivered at once, until
  // "a" pauses again.
  EXPECT_THAT(heard, ElementsAre("a3", "a4"));
}

TEST_F(ResponseQueueTest, AListenerThatThrowsStopsThoseAfterIt) {
  const Testing::ConsoleTexts messages;
  listening += Listen("a", [this] {
    if (heard.size() == 1) throw std::runtime_error("broken");
  });
  listening += Listen("b");
  Push(1);
  Push(2);
  // The throw costs "b" move 1 only; the queue goes on with move 2 as usual.
  EXPECT_THAT(heard, ElementsAre("a1", "a2", "b2"));
  EXPECT_THAT(messages, ElementsAre(testing::HasSubstr("broken")));
}

}  // namespace
}  // namespace Qtr::Network
