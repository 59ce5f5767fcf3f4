/*
 * Records the calls that a component gets from the stage and compares their order, while frames
 * are run by hand on a stepped clock.
 */
#include "engine/stage/stage.h"

#include <gmock/gmock.h>

#include "engine/runtime/clock.h"
#include "engine/runtime/waits.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> calls;

class Teller : public Component {
 protected:
  void Tell(const char* what) { calls.push_back(Owner().Name() + " " + what); }

  void OnCreate() override { Tell("created"); }
  void OnEnable() override { Tell("enabled"); }
  void OnStart() override { Tell("started"); }
  void OnUpdate() override { Tell("updated"); }
  void OnLateUpdate() override { Tell("updated late"); }
  void OnDisable() override { Tell("disabled"); }
  void OnDestroy() override { Tell("destroyed"); }
};

class StageTest : public testing::Test {
 protected:
  StageTest() { calls.clear(); }

  // Empties the record as well, so each expectation sees only what came after the one before.
  std::vector<std::string> Calls() { return std::exchange(calls, {}); }

  void Frame() {
    clock.Advance(Seconds(1.0 / 60));
    loop.RunFrame();
  }

  // The loop refers to the clock and the random numbers, and the stage to the loop, so they are
  // declared in this order and destroyed in reverse.
  SteppedClock clock;
  Random random{1};
  FrameLoop loop{clock, random};
  Stage stage{loop};
};

TEST_F(StageTest, ComponentsAreCalledInOrder) {
  Object& a = stage.Root().AddChild("a");
  a.Add<Teller>();
  EXPECT_THAT(Calls(), ElementsAre("a created", "a enabled"));
  // Creating and enabling happen within Add, but the start waits for the next frame.
  Frame();
  EXPECT_THAT(Calls(), ElementsAre("a started", "a updated", "a updated late"));
  a.SetActive(false);
  EXPECT_THAT(Calls(), ElementsAre("a disabled"));
  Frame();
  EXPECT_THAT(Calls(), IsEmpty());
  a.SetActive(true);
  // Destroying waits too: the object still gets the updates of the next frame before it is
  // disabled and destroyed. It isn't started a second time.
  a.Destroy();
  EXPECT_THAT(Calls(), ElementsAre("a enabled"));
  Frame();
  EXPECT_THAT(Calls(), ElementsAre("a updated", "a updated late", "a disabled", "a destroyed"));
}

}  // namespace
}  // namespace Engine
