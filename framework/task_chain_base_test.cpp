/*
 * Checks when a chain runs, fails and is destroyed, by stepping the loop one frame at a time. A
 * signal carries the visitor's name to a new `Visit`, which writes its progress, its error and its
 * destruction to `done`. An empty name selects the failure.
 */
#include "framework/task_chain_base.h"

#include <gmock/gmock.h>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "core/errors/signal_command_map.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "testing/stepped_loop.h"

namespace Qtr::Tasks::Chains {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

// Static storage lets the destructor of a chain write here even while the fixture is being
// destroyed.
std::vector<std::string> done;

struct VisitSignal : Pennoro::Core::Signals::Signal<std::string> {};

/// Greets at once, and leaves two frames later, unless nobody is at home.
class Visit final : public TaskChainBase {
 public:
  explicit Visit(std::string name) : _name(std::move(name)) {}
  ~Visit() override { done.push_back(_name + " is gone"); }

 private:
  Task<> Run() override {
    co_await Ring();
    done.push_back("hello " + _name);
    co_await Frames(2);
    done.push_back("goodbye " + _name);
  }
  // A nested coroutine: its exception has to pass through the `co_await` in `Run` before the chain
  // sees it.
  Task<> Ring() {
    done.emplace_back("ding");
    if (_name.empty()) throw std::runtime_error("nobody at home");
    co_return;
  }
  void OnException(const std::exception_ptr& error) override {
    done.push_back(ExceptionText(error));
  }

  std::string _name;
};

class TaskChainTest : public testing::Test {
 protected:
  TaskChainTest() {
    done.clear();
    commands.Map<VisitSignal>().To<Visit>();
  }

  // Clears first, so the returned lines belong to this frame alone.
  std::vector<std::string> DoneInNextFrame() {
    done.clear();
    main.Frame();
    return done;
  }

  // A test may reset this to end the program early; `main` is a reference into it and is invalid
  // from then on.
  std::optional<Testing::SteppedLoop> running{std::in_place};
  Testing::SteppedLoop& main = *running;
  Pennoro::Core::Commands::SignalCommandMap commands;
  VisitSignal& signal = Pennoro::Core::Signals::SignalBus::Get<VisitSignal>();
};

TEST_F(TaskChainTest, RunsFromTheNextFrameOnAndLivesUntilItHasEnded) {
  signal.Emit("Mira");
  EXPECT_THAT(done, IsEmpty());
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("ding", "hello Mira"));
  EXPECT_THAT(DoneInNextFrame(), IsEmpty());
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("goodbye Mira", "Mira is gone"));
}

TEST_F(TaskChainTest, AFailureEndsItAndReachesItsHandler) {
  std::vector<std::string> messages;
  // The listener writes to `messages` by reference, so the list is declared first and destroyed
  // last.
  const auto console =
      Console::Listen([&](const ConsoleMessage& message) { messages.push_back(message.text); });
  signal.Emit("");
  // Nothing waits between the ring and the handler, so one frame holds it all. The empty name
  // leaves " is gone" with its leading space.
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("ding", "nobody at home", " is gone"));
  EXPECT_THAT(messages, ElementsAre("TaskChain failed -> nobody at home"));
}

TEST_F(TaskChainTest, TheEndOfTheProgramIsNoFailure) {
  signal.Emit("Mira");
  main.Frame();
  done.clear();
  // The flow is still in its two-frame wait, so neither a goodbye nor an error text may appear.
  running.reset();
  EXPECT_THAT(done, ElementsAre("Mira is gone"));
}

}  // namespace
}  // namespace Qtr::Tasks::Chains
