/*
 * Checks in which order a stage calls its components, and what happens when callbacks, routines or
 * listeners meet objects that are being hidden or destroyed. Most tests build a small tree of
 * `Teller`s, which write their callbacks into the shared list `calls`, then change the tree or
 * step the loop by a frame and compare the list. `Waiter` does the same for routines and
 * listeners. As reading the list empties it, each comparison covers what has happened since the
 * last one.
 */
#include "engine/stage/objects/stage.h"

#include <functional>
#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/runtime/waits.h"
#include "testing/allocations.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

// Outside the fixture and the components, as they still write to it while the stage is being
// destroyed.
std::vector<std::string> calls;

/// Tells of every call, and does what the test asks for in it.
class Teller : public Component {
 public:
  // Holds one action at a time: a second call replaces the first. It runs at each callback of that
  // name, until replaced.
  void When(std::string callback, std::function<void()> action) {
    _callback = std::move(callback);
    _action = std::move(action);
  }

 protected:
  void OnCreate() override { Tell("created"); }
  void OnEnable() override { Tell("enabled"); }
  void OnStart() override { Tell("started"); }
  void OnUpdate() override { Tell("updated"); }
  void OnLateUpdate() override { Tell("updated late"); }
  void OnDisable() override { Tell("disabled"); }
  void OnDestroy() override { Tell("destroyed"); }
  void OnPause() override { Tell("paused"); }
  void OnResume() override { Tell("resumed"); }
  void OnQuit() override { Tell("quit"); }

 private:
  void Tell(const std::string& callback) {
    // Noted before the action runs, so whatever the action sets off comes later in the list.
    calls.push_back(Owner().Name() + " " + callback);
    if (callback == _callback) _action();
  }

  std::string _callback;
  std::function<void()> _action;
};

class StageTest : public testing::Test {
 protected:
  StageTest() { calls.clear(); }

  Teller& Add(Object& parent, const std::string& name) {
    return parent.AddChild(name).Add<Teller>();
  }
  Teller& Add(const std::string& name) { return Add(stage->Root(), name); }

  std::vector<std::string> Calls() { return std::exchange(calls, {}); }
  // Drops what was noted before the frame, so that the result is of this frame alone.
  std::vector<std::string> CallsOfNextFrame() {
    calls.clear();
    main.Frame();
    return Calls();
  }

  // The loop comes first, as it has to outlive the stage. The stage is held by a pointer so that a
  // test can destroy it midway and still read the calls.
  Testing::SteppedLoop main;
  std::unique_ptr<Stage> stage = std::make_unique<Stage>(main.loop);
};

TEST_F(StageTest, ComponentsAreCalledInOrder) {
  Object& a = Add("a").Owner();
  EXPECT_THAT(Calls(), ElementsAre("a created", "a enabled"));
  EXPECT_THAT(CallsOfNextFrame(), ElementsAre("a started", "a updated", "a updated late"));

  stage->Pause();
  stage->Resume();
  EXPECT_THAT(Calls(), ElementsAre("a paused", "a resumed"));

  a.SetActive(false);
  // Reaches running components only, so a hidden one notes no pause.
  stage->Pause();
  EXPECT_THAT(Calls(), ElementsAre("a disabled"));
  EXPECT_THAT(CallsOfNextFrame(), IsEmpty());

  a.SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("a enabled"));
  // Starting happens once in a life: being shown again enables the component, but doesn't start it
  // anew.
  EXPECT_THAT(CallsOfNextFrame(), ElementsAre("a updated", "a updated late"));

  stage->Quit();
  stage.reset();
  EXPECT_THAT(Calls(), ElementsAre("a quit", "a disabled", "a destroyed"));
}

TEST_F(StageTest, ChildrenAreShownWithTheirParentsAndGoBeforeThem) {
  Object& a = Add("a").Owner();
  Object& b = Add(a, "b").Owner();
  Teller& c = Add(b, "c");
  Add(a, "d");

  Calls();
  a.SetActive(false);
  // The tree read parents first is a, b, c, d; disabling goes through it backwards.
  EXPECT_THAT(Calls(), ElementsAre("d disabled", "c disabled", "b disabled", "a disabled"));
  // Neither switch makes a call while `a` is hidden, but both are remembered: when `a` returns,
  // `b` stays hidden, and `c` waits for its own switch even after `b` is back.
  b.SetActive(false);
  c.SetEnabled(false);
  a.SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("a enabled", "d enabled"));
  b.SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("b enabled"));
  c.SetEnabled(true);
  EXPECT_THAT(Calls(), ElementsAre("c enabled"));
  a.DestroyNow();
  // Disabling is finished for the whole tree before the first is destroyed, so `OnDisable` can
  // still count on its parents and children.
  EXPECT_THAT(Calls(), ElementsAre("d disabled", "c disabled", "b disabled", "a disabled",
                                   "d destroyed", "c destroyed", "b destroyed", "a destroyed"));
}

TEST_F(StageTest, DestroyingTakesEffectAfterThePicture) {
  const Ref<Teller> a = Add("a");
  const Ref<Object> object = a->Owner();
  bool was_drawn = false;
  const Handle draw = main.loop.On(FramePhase::Draw, [&] { was_drawn = object.Get() != nullptr; });

  // `Destroy` only queues the object for the last phase of the frame. That is why the late update
  // and the drawing still find it.
  a->When("updated", [&] { object->Destroy(); });
  EXPECT_THAT(CallsOfNextFrame(),
              ElementsAre("a started", "a updated", "a updated late", "a disabled", "a destroyed"));
  EXPECT_TRUE(was_drawn);
  EXPECT_FALSE(a);
  EXPECT_FALSE(object);
  // The reference itself throws, before the component is touched.
  EXPECT_THROW(a->SetEnabled(false), std::logic_error);

  const Ref<Teller> other = Add("other");  // perhaps at the same place in memory
  EXPECT_FALSE(a);
  EXPECT_TRUE(other);
}

TEST_F(StageTest, WhatWasThereFirstGoesLast) {
  Object& first_scene = Add("entry").Owner();
  Add("second scene");
  Add(first_scene, "popup");
  Calls();
  stage.reset();
  // The order follows the tree, not the time of creation: the popup is the newest, but goes with
  // the scene that holds it, after the second scene.
  EXPECT_THAT(Calls(), ElementsAre("second scene disabled", "popup disabled", "entry disabled",
                                   "second scene destroyed", "popup destroyed", "entry destroyed"));
}

// Callbacks may change everything, even the lists that their callers are going through.

TEST_F(StageTest, WhatIsMadeWhileAFrameRunsHasItsFirstFrameBeforeItsFirstUpdate) {
  Teller& a = Add("a");
  // `StartNew` goes on until no new components are left, so `b` is started in the same phase,
  // ahead of both updates.
  a.When("started", [&] { Add("b"); });
  EXPECT_THAT(CallsOfNextFrame(),
              ElementsAre("a started", "b created", "b enabled", "b started", "a updated",
                          "b updated", "a updated late", "b updated late"));
  a.When("updated", [&] {
    a.When("", {});
    Add("c");
  });
  // The starting phase is over when `c` is made. It gets no update in this frame, not even the
  // late one, as it hasn't been started.
  EXPECT_THAT(CallsOfNextFrame(), ElementsAre("a updated", "c created", "c enabled", "b updated",
                                              "a updated late", "b updated late"));
  EXPECT_EQ(CallsOfNextFrame().front(), "c started");
}

TEST_F(StageTest, AComponentMayHideOrDestroyItself) {
  Teller& a = Add("a");
  a.When("started", [&] { a.Owner().SetActive(false); });
  // No update follows, since each phase asks again whether the component is running.
  EXPECT_THAT(CallsOfNextFrame(), ElementsAre("a started", "a disabled"));
  a.When("enabled", [&] { a.Owner().DestroyNow(); });
  // The action destroys the object while `SetActive` is still at work on it. Its memory stays
  // until the end of a frame, so the call can return.
  a.Owner().SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("a enabled", "a disabled", "a destroyed"));
  EXPECT_THAT(CallsOfNextFrame(), IsEmpty());
}

TEST_F(StageTest, DestroyingTheParentOnTheWayDisablesEverythingFirst) {
  Object& a = Add("a").Owner();
  Add(a, "b");
  Add(a, "c").When("disabled", [&] { a.DestroyNow(); });
  Calls();
  a.Child("c")->DestroyNow();
  // The inner call destroys the parent while the outer one is still busy with `c`. Together they
  // must disable and destroy each object once, and disable all three before destroying any.
  EXPECT_THAT(Calls(), ElementsAre("c disabled", "b disabled", "a disabled", "c destroyed",
                                   "b destroyed", "a destroyed"));
  main.Frame();
  EXPECT_THAT(stage->Root().Children(), IsEmpty());
}

TEST_F(StageTest, DestroyingWhatIsBeingHiddenStillDisablesItFirst) {
  Object& a = Add("a").Owner();
  Add(a, "b").When("disabled", [&] { a.DestroyNow(); });
  Calls();
  a.SetActive(false);
  // `a` is still waiting to be disabled when its destruction begins, and must get that call before
  // `b` is destroyed.
  EXPECT_THAT(Calls(), ElementsAre("b disabled", "a disabled", "b destroyed", "a destroyed"));
}

TEST_F(StageTest, WhatIsMadeInSomethingThatGoesDoesNotStay) {
  Object& a = Add("a").Owner();
  Ref<Object> made;
  a.Get<Teller>()->When("destroyed", [&] { made = Add(a, "b").Owner(); });
  a.DestroyNow();
  // Made during the destruction of its parent, `b` has to be gone by the time `DestroyNow`
  // returns.
  EXPECT_FALSE(made);
  // `a` can still be asked, as its memory is given back later, but it takes no more children.
  EXPECT_THROW(a.AddChild("c"), std::logic_error);
}

TEST_F(StageTest, AnExceptionIsLoggedAndTheOthersGoOn) {
  Testing::ConsoleTexts messages;
  Add("a").When("updated", [] { throw std::runtime_error("No fuel."); });
  Add("b");
  // `b` comes after `a` in the same phase, so the exception must not leave the loop over the
  // components.
  EXPECT_THAT(CallsOfNextFrame(), testing::Contains("b updated"));
  EXPECT_THAT(messages, ElementsAre(testing::HasSubstr("No fuel.")));
}

class Waiter : public Component {
 public:
  Task<> Wait(Task<> task) {
    // Reads the text of the component when the routine ends, by whatever way. This needs the
    // component's memory to last as long as its routines.
    struct AtTheEnd {
      const std::string& text;
      ~AtTheEnd() { calls.push_back("ended" + text); }
    } const at_the_end{_text};
    co_await task.Ended();
    calls.push_back("went on");
  }
  std::stop_token End() { return CancelOnDestroy(); }
  void Listen(Listeners<>& listeners) {
    UntilDisabled() += listeners.Add([] { calls.push_back("heard when shown"); });
    UntilDestroyed() += listeners.Add([] { calls.push_back("heard"); });
  }

 private:
  std::string _text = " with its memory still there";
};

TEST_F(StageTest, ARoutineGoesNoFurtherThanItsComponent) {
  auto& waiter = stage->Root().AddChild("").Add<Waiter>();
  bool is_asked = false;
  // The condition sets the flag when it is asked, which shows whether that ever happens.
  const auto wait = waiter.Wait(Until([&] { return is_asked = true; }));
  const TaskCompletionSource<> request;
  const auto late = waiter.Wait(request.Task());
  const auto end = waiter.End();
  waiter.Owner().DestroyNow();
  EXPECT_TRUE(end.stop_requested());
  // The task is done already, but the component has been destroyed, so the routine must not pass
  // its wait.
  EXPECT_TRUE(waiter.Wait(Task<>::Done()).IsCancelled()) << "a wait may be over at once";
  main.Frame();
  EXPECT_TRUE(wait.IsCancelled());
  EXPECT_FALSE(is_asked) << "the condition may need what has gone";
  // Nothing has woken this one yet. The routine keeps the object's memory beyond the frame, until
  // the result below lets it end.
  EXPECT_FALSE(late.IsCompleted());
  request.SetResult();
  EXPECT_TRUE(late.IsCancelled());
  const char* const ended = "ended with its memory still there";
  // Three routines have ended and none "went on".
  EXPECT_THAT(Calls(), ElementsAre(ended, ended, ended));

  stage->Root().AddChild("").Add<Waiter>().Wait(Delay(1s));  // ends with the program
}

TEST_F(StageTest, WhoeverWaitsForTheSameIsNotDisturbedWhenAComponentGoes) {
  auto& waiter = stage->Root().AddChild("").Add<Waiter>();
  const auto shared = Delay(1s);
  const auto other = stage->Root().AddChild("").Add<Waiter>().Wait(shared);
  waiter.Wait(shared);
  // Ends the waiter's own routine, but not the delay, which the other one still needs.
  waiter.Owner().DestroyNow();
  main.Run(1s);
  EXPECT_TRUE(shared.IsDone());
  EXPECT_TRUE(other.IsDone());
}

TEST_F(StageTest, ListenersEndWithWhatTheyAreFor) {
  Listeners<> listeners;
  auto& waiter = stage->Root().AddChild("").Add<Waiter>();
  waiter.Listen(listeners);
  listeners.Call();
  waiter.SetEnabled(false);
  listeners.Call();
  waiter.Owner().DestroyNow();
  listeners.Call();
  // The first call reaches both listeners, the second the one that lasts until destruction, and
  // the third none.
  EXPECT_THAT(Calls(), ElementsAre("heard when shown", "heard", "heard"));
}

// Changes a placement in each frame, so that the frame being measured has work to do.
class Turner : public Component {
  void OnUpdate() override { Owner().SetRotation(Owner().Rotation() + 1); }
};

TEST_F(StageTest, AFrameInWhichNothingComesOrGoesAllocatesNothing) {
  Object& last = stage->Root().AddChild("");
  for (int i = 0; i < 20; ++i) last.AddChild("").Add<Turner>();
  // The first frame starts the components and lets the lists grow; the next one can use the room
  // they have.
  main.Frame();
  const auto before = Testing::Allocations();
  main.Frame();
  EXPECT_EQ(Testing::Allocations(), before);
}

}  // namespace
}  // namespace Engine
