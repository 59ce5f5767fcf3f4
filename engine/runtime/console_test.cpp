/*
 * Checks through listeners what the console reports: messages of several kinds, a listener that
 * interferes with its own call, and failed tasks. Each test notes what it hears in a local that
 * the listener captures by reference, so the handle is declared after that local and ends before
 * it goes.
 */
#include "engine/runtime/console.h"

#include <gmock/gmock.h>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/runtime/task.h"

namespace Engine {
namespace {

using testing::HasSubstr;

TEST(Console, ListenersHearEveryKindAndErrorsSayWhere) {
  std::vector<ConsoleMessage> heard;
  auto listening =
      Console::Listen([&](const ConsoleMessage& message) { heard.push_back(message); });
  Console::Log("started");
  Console::Warning("odd");
  Console::Error("broken");
  Console::Exception(std::make_exception_ptr(std::runtime_error("thrown")));
  listening.End();
  Console::Log("unheard");

  ASSERT_EQ(heard.size(), 4u);
  EXPECT_EQ(heard[0].kind, MessageKind::Log);
  EXPECT_EQ(heard[0].text, "started");
  EXPECT_EQ(heard[0].stack, "");
  EXPECT_EQ(heard[1].kind, MessageKind::Warning);
  EXPECT_EQ(heard[2].kind, MessageKind::Error);
  EXPECT_THAT(heard[2].stack, HasSubstr("engine_runtime_test"));
  EXPECT_EQ(heard[3].kind, MessageKind::Exception);
  EXPECT_EQ(heard[3].text, "thrown");
}

TEST(Console, AListenerMayLogEndItselfAndThrow) {
  int heard = 0;
  // Empty at first, so that the listener can capture the handle that it is about to get.
  Handle once;
  once = Console::Listen([&](const ConsoleMessage&) {
    ++heard;
    // Has to come before the logging, or the nested message would come straight back here, without
    // end.
    once.End();
    Console::Log("from a listener");
    throw std::runtime_error("listener broke");
  });
  Console::Log("first");
  Console::Log("second");
  EXPECT_EQ(heard, 1);
}

TEST(Console, AFailureThatNobodyLookedAtIsReported) {
  std::vector<std::string> heard;
  const auto listening =
      Console::Listen([&](const ConsoleMessage& message) { heard.push_back(message.text); });
  {
    const auto seen = Task<>::Failed(std::runtime_error("seen"));
    // Looking at the error is what keeps this failure out of the report at the end of the scope.
    EXPECT_TRUE(seen.Error());
    const auto forgotten = Task<>::Failed(std::runtime_error("forgotten"));
  }
  EXPECT_EQ(heard, std::vector<std::string>{"A task failed and nobody looked: forgotten"});
}

}  // namespace
}  // namespace Engine
