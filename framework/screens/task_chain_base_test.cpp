/*
 * Drives chains frame by frame and compares what they leave in a shared list. An emitted signal
 * makes the command map build a `Visit`, whose flow, error handler and destructor append lines to
 * `done`, so the list also shows when the chain is destroyed. The list is cleared before each
 * step, and so an expectation covers a single frame.
 */
#include "framework/screens/task_chain_base.h"

#include <gmock/gmock.h>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "core/signals/signal_command_map.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Qtr::Tasks::Chains {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

// Has static storage, so a chain destroyed as late as the fixture itself can still write to it.
std::vector<std::string> done;

struct VisitSignal : Pennoro::Core::Signals::Signal<std::string> {};

/// Greets, and leaves two frames later.
class Visit final : public TaskChainBase {
 public:
  explicit Visit(std::string name) : _name(std::move(name)) {}
  ~Visit() override { done.push_back(_name + " is gone"); }

 private:
  Task<> Run() override {
    // `Run` is no coroutine here, so this exception leaves the call itself, before there is a task
    // to await.
    if (_name == "thief") throw std::runtime_error("the door is locked");
    return Stay();
  }
  Task<> Stay() {
    done.push_back("hello " + _name);
    co_await Frames(2);
    // Thrown after a wait, so this one reaches the chain through the awaited task instead.
    if (_name == "cat") throw std::runtime_error("the vase is broken");
    done.push_back("goodbye " + _name);
  }
  Task<> OnException(std::exception_ptr error) override {
    done.push_back(ExceptionText(error));
    // The wait shows that the chain outlives a handler that needs more than one frame.
    co_await NextFrame();
    done.push_back("no more of you, " + _name);
  }

  std::string _name;
};

class TaskChainTest : public testing::Test {
 protected:
  TaskChainTest() {
    done.clear();
    commands.Map<VisitSignal>().To<Visit>();
  }

  std::vector<std::string> DoneInNextFrame() {
    done.clear();
    main.Frame();
    return done;
  }

  // Optional so that a test can end the loop early. `main` refers to its content and must not be
  // used after a reset.
  std::optional<Testing::SteppedLoop> running{std::in_place};
  Testing::SteppedLoop& main = *running;
  Pennoro::Core::Commands::SignalCommandMap commands;
  VisitSignal& signal = Pennoro::Core::Signals::SignalBus::Get<VisitSignal>();
};

TEST_F(TaskChainTest, RunsFromTheNextFrameOnAndLivesUntilItHasEnded) {
  signal.Emit("Mira");
  EXPECT_THAT(done, IsEmpty());
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("hello Mira"));
  EXPECT_THAT(DoneInNextFrame(), IsEmpty());
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("goodbye Mira", "Mira is gone"));
}

TEST_F(TaskChainTest, AFailureEndsItWithAnAnswerThatMayTakeTime) {
  Testing::ConsoleTexts messages;
  signal.Emit("thief");
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("the door is locked"));
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("no more of you, thief", "thief is gone"));

  signal.Emit("cat");
  // The first frame greets, the second only waits, the third throws. `done` then holds the third
  // frame alone.
  for (int frame = 0; frame < 3; ++frame) DoneInNextFrame();
  EXPECT_THAT(done, ElementsAre("the vase is broken"));
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("no more of you, cat", "cat is gone"));
  EXPECT_THAT(messages, ElementsAre("TaskChain failed -> the door is locked",
                                    "TaskChain failed -> the vase is broken"));
}

TEST_F(TaskChainTest, TheEndOfTheProgramIsNoFailure) {
  signal.Emit("Mira");
  main.Frame();
  done.clear();
  // Ends the loop while the flow still waits: the chain goes without a goodbye and without a call
  // of its error handler.
  running.reset();
  EXPECT_THAT(done, ElementsAre("Mira is gone"));
}

}  // namespace
}  // namespace Qtr::Tasks::Chains
