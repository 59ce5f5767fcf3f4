/*
 * Checks tweens and sequences by letting frames of chosen lengths pass and comparing values and
 * the order of calls with what the times demand. `Rise` writes the progress to `value`, and `Note`
 * adds a letter to `heard`, so one string shows which callbacks came, how often and in which
 * order. Nothing moves until `Run` is called, so a test can set everything up first. The tests
 * with objects add a stage with one object to the same fixture.
 */
#include "engine/stage/tweens/tween.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/runtime/console.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/tweens/tweens.h"
#include "testing/allocations.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

class TweenTest : public testing::Test {
 protected:
  void Run(Seconds frame, int frames = 1) {
    for (int i = 0; i < frames; ++i) main.Frame(frame);
  }

  /// Moves `value` from 0 to 1 as time goes.
  Tween Rise(Seconds duration) {
    // The linear ease makes the value equal to the part of the time that has passed.
    return Tween::Value(0, 1, duration, [this](float now) { value = now; }).SetEase(Ease::Linear);
  }

  std::function<void()> Note(char letter) {
    return [this, letter] { heard += letter; };
  }

  Testing::SteppedLoop main;
  Tweens tweens{main.loop, 4};
  // Outside of what `Rise` shows, so a value still at -1 means that it has never taken a step.
  float value = -1;
  std::string heard;
};

TEST_F(TweenTest, RunsFromTheFirstValueToTheLastThenCompletes) {
  const Tween rise = Rise(1s).SetDelay(1s).OnComplete(Note('c'));
  Run(900ms);
  EXPECT_EQ(value, -1);
  // 1250ms have passed, less 1s of delay: a quarter of the way.
  Run(350ms);
  EXPECT_FLOAT_EQ(value, 0.25f);
  Run(500ms);
  EXPECT_FLOAT_EQ(value, 0.75f);
  EXPECT_EQ(heard, "");
  // Goes 750ms beyond the end, and the value still stops at exactly 1.
  Run(1s);
  EXPECT_EQ(value, 1);
  EXPECT_EQ(heard, "c");
  EXPECT_FALSE(rise.IsActive());
}

TEST_F(TweenTest, LoopsFromTheStartOrThereAndBack) {
  Rise(1s).SetLoops(2);
  Run(1250ms);
  EXPECT_FLOAT_EQ(value, 0.25f);
  Run(1s);
  EXPECT_EQ(value, 1);

  Rise(1s).SetLoops(2, Loop::ThereAndBack).OnComplete(Note('c'));
  // A quarter into the turn that leads back is 1 - 0.25. The second turn is the last one, so the
  // value ends at 0.
  Run(1250ms);
  EXPECT_FLOAT_EQ(value, 0.75f);
  Run(1s);
  EXPECT_EQ(value, 0);
  EXPECT_EQ(heard, "c");

  const Tween endless = Rise(1s).SetLoops(Tween::Endless, Loop::ThereAndBack);
  // Turn 1000 is even and so leads forward, a quarter of the way.
  Run(Seconds{1000.25});
  EXPECT_NEAR(value, 0.25f, 1e-4);
  EXPECT_TRUE(endless.IsActive());
}

TEST_F(TweenTest, TakesItsOwnEaseThenTheSequencesThenTheUsualOne) {
  std::vector<float> values(3);
  const auto to = [&](std::size_t i) {
    return Tween::Value(0, 1, 1s, [&values, i](float now) { values[i] = now; });
  };
  to(0);
  Sequence().Append(to(1)).Join(to(2).SetEase(Ease::InQuad)).SetEase(Ease::Linear);
  Run(500ms);
  // Halfway, the usual `OutQuad` gives 1 - 0.5 * 0.5, the sequence's linear ease 0.5, and the
  // step's own `InQuad` 0.5 * 0.5.
  EXPECT_THAT(values, ElementsAre(0.75f, 0.5f, 0.25f));
}

TEST_F(TweenTest, ASequenceRunsItsStepsInOrderHoweverLongAFrameIs) {
  const auto start = [this] {
    // The call a is due at 0, b at 250 + 500 = 750ms and c at 1s. The wait moves the end to 1.5s,
    // so the inner sequence calls d at 1.6s and 1.7s, and e and f follow at once.
    Sequence()
        .Call(Note('a'))
        .Append(Tween::After(1s, Note('c')))
        .Join(Tween::After(500ms, Note('b')).SetDelay(250ms))
        .Wait(500ms)
        .Append(Sequence().Wait(100ms).Call(Note('d')).SetLoops(2))
        .Call(Note('e'))
        .OnComplete(Note('f'));
  };
  start();
  Run(10ms);
  EXPECT_EQ(heard, "a");
  Run(800ms);
  EXPECT_EQ(heard, "ab");
  Run(780ms);
  EXPECT_EQ(heard, "abc");
  Run(20ms);
  EXPECT_EQ(heard, "abcd");
  Run(100ms);
  EXPECT_EQ(heard, "abcddef");

  heard.clear();
  start();
  Run(10s);
  // In one long frame, steps go by their beginning and then by the order of adding, not by their
  // end. Both c and b begin at 0, so c comes first here.
  EXPECT_EQ(heard, "acbddef");
}

TEST_F(TweenTest, StepsCanBeginAtAnyTimeOfTheirSequence) {
  // The list is sorted by beginning: a at 0, b and c at 400ms, d and e at 1s, f at 2s. `Join` goes
  // with b, as a step placed by `At` is the newest too, and e follows d because it was added
  // later.
  Sequence()
      .Wait(1s)
      .Call(Note('d'))
      .At(400ms, Note('b'))
      .Join(Tween::After(100ms, Note('c')))
      .At(0s, Note('a'))
      .At(2s, Note('f'))
      .At(1s, Note('e'))
      .OnComplete(Note('g'));
  Run(450ms);
  EXPECT_EQ(heard, "ab");
  Run(10s);
  EXPECT_EQ(heard, "abcdefg");
}

TEST_F(TweenTest, ASequenceLoopsWithEverythingInIt) {
  const auto steps = [this] {
    return Sequence()
        .Append(Rise(1s))
        .Append(Tween::Value(1, 3, 1s, [this](float now) { value = now; }).SetEase(Ease::Linear))
        .Call(Note('c'));
  };
  steps().SetLoops(2);
  // Half a second into the second turn. The call has come once, and the first tween runs again
  // from 0.
  Run(2500ms);
  EXPECT_FLOAT_EQ(value, 0.5f);
  EXPECT_EQ(heard, "c");
  Run(10s);
  EXPECT_EQ(value, 3);
  EXPECT_EQ(heard, "cc");

  steps().SetLoops(3, Loop::ThereAndBack);
  // The second turn leads back: a quarter into it, the steps stand at 1.5s, halfway from 1 to 3. A
  // second later they stand at 0.5s, and another second later at 0.5s of the third turn, which
  // leads forward.
  Run(2500ms);
  EXPECT_FLOAT_EQ(value, 2);
  Run(1s);
  EXPECT_FLOAT_EQ(value, 0.5f);
  Run(1s);
  EXPECT_FLOAT_EQ(value, 0.5f);
  // Only turns that lead forward call: the third c came at the end of the first turn, and the
  // fourth comes with the last.
  EXPECT_EQ(heard, "ccc");
  Run(10s);
  EXPECT_EQ(value, 3);
  EXPECT_EQ(heard, "cccc");
}

TEST_F(TweenTest, WhoeverWaitsGoesOnAfterTheEndAndAfterAKill) {
  const Tween ends = Rise(1s).OnComplete(Note('e'));
  const Tween is_killed = Rise(2s).OnComplete(Note('k'));
  const auto wait = [this](Tween tween, char letter) -> Task<> {
    co_await tween;
    heard += letter;
  };
  wait(ends, '1');
  wait(is_killed, '2');
  // The callback comes before whoever waits, in the same frame.
  Run(1s);
  EXPECT_EQ(heard, "e1");

  is_killed.Kill();
  EXPECT_FALSE(is_killed.IsActive());
  // After a kill the waiting code isn't run inside `Kill`, but in the next frame.
  EXPECT_EQ(heard, "e1");
  Run(10ms);
  EXPECT_EQ(heard, "e12");
  EXPECT_TRUE(wait(is_killed, '3').IsDone());
}

TEST_F(TweenTest, WaitsAreCancelledWhenAllTweensGo) {
  std::optional<Tweens> others(std::in_place, main.loop);
  const auto wait = []() -> Task<> {
    while (true) co_await Tween::After(1s, {});
  }();
  // No frame has run yet, so the coroutine still waits for its first tween when they all go.
  others.reset();
  EXPECT_TRUE(wait.IsCancelled());
}

TEST_F(TweenTest, EndsWithTheHandleThatHoldsIt) {
  Lifetime shown;
  shown += Rise(1s);
  // Ends the tween before its first frame, so `value` is never written.
  shown.Clear();
  Run(1s);
  EXPECT_EQ(value, -1);
}

TEST_F(TweenTest, CallbacksMayKillTheirSequenceAndStartOthers) {
  Sequence sequence;
  sequence
      .Call([&] {
        // Kills the sequence while it is playing its steps: neither the next call nor its
        // completion may follow.
        sequence.Kill();
        for (int i = 0; i < 20; ++i) Tween::After(0s, Note('n'));
      })
      .Call(Note('x'))
      .OnComplete(Note('x'));
  // Tweens that a callback starts wait for the next frame, so nothing is heard yet.
  Run(10ms);
  EXPECT_EQ(heard, "");
  Run(10ms);
  EXPECT_EQ(heard, std::string(20, 'n'));
}

TEST_F(TweenTest, BelongsToOneSequence) {
  const Tween rise = Rise(1s);
  const Sequence sequence = Sequence().Append(rise);
  EXPECT_THROW(sequence.Append(rise), std::logic_error);
  // A sequence can't be its own step either.
  EXPECT_THROW(sequence.Append(sequence), std::logic_error);
}

TEST_F(TweenTest, ARunningTweenCanJoinASequence) {
  Tween::After(0s, {});
  const Tween rise = Rise(1s).OnComplete(Note('r'));
  // By the time this callback runs, `rise` runs on its own. It must move into the sequence and
  // complete once, neither lost nor heard twice.
  Tween::After(0s, [rise] { Sequence().Append(rise); });
  Run(250ms, 10);
  EXPECT_EQ(heard, "r");

  for (int i = 0; i < 10; ++i) Tween::After(1s, Note('n'));  // each has a place of its own
  Run(1s, 2);
  EXPECT_EQ(heard, "r" + std::string(10, 'n'));
}

TEST_F(TweenTest, AStepThatThrowsIsReportedAndTheOthersGoOn) {
  const auto console = Console::Listen([this](const ConsoleMessage& message) {
    if (message.kind == MessageKind::Exception) heard += '!';
  });
  // The exception is caught in the step that throws, so only this step is killed and the sequence
  // goes on to a.
  Sequence().Call([] { throw std::runtime_error("broken"); }).Call(Note('a'));
  Tween::Value(0, 1, 1s, [](float) { throw std::runtime_error("broken"); });
  Run(10ms, 3);
  // The second mark comes from the tween below the sequence. It is killed too, so the two later
  // frames add none.
  EXPECT_EQ(heard, "!a!");
}

class ObjectTweenTest : public TweenTest {
 protected:
  Stage stage{main.loop};
  Object& object = stage.Root().AddChild("Stone");
};

TEST_F(ObjectTweenTest, StartsFromWhereThingsStandWhenItBegins) {
  Tween::Move(object, {10, 20}, 1s).SetEase(Ease::Linear).SetDelay(1s);
  Sequence()
      .Append(Tween::Scale(object, 2, 1s))
      .Append(Tween::Scale(object, 1, 1s))
      .SetEase(Ease::Linear);
  // Comes after the tweens are made but before the move begins, so the move has to start from
  // here: halfway from (4, 0) to (10, 20) is (7, 10).
  object.SetPosition({4, 0});
  Run(1500ms);
  EXPECT_EQ(object.Position(), (Vector2{7, 10}));
  // The second scaling starts from the 2 that the first one reached, so its middle is 1.5.
  EXPECT_EQ(object.Scale(), (Vector2{1.5f, 1.5f}));
  Run(1s);
  EXPECT_EQ(object.Position(), (Vector2{10, 20}));
  EXPECT_EQ(object.Scale(), (Vector2{1, 1}));
}

TEST_F(ObjectTweenTest, EachAxisCanHaveItsOwnCurve) {
  Tween::MoveX(object, 8, 1s).SetEase(Ease::Linear);
  Tween::MoveY(object, 8, 1s).SetEase(Ease::InQuad);
  Run(500ms);
  EXPECT_EQ(object.Position(), (Vector2{4, 2}));
}

TEST_F(ObjectTweenTest, TurnsTheShorterWayOrAsFarAsItIsTold) {
  object.SetRotation(350);
  Tween::Rotate(object, 10, 1s).SetEase(Ease::Linear);
  Run(250ms);
  EXPECT_FLOAT_EQ(object.Rotation(), -5);
  Run(1s);
  EXPECT_EQ(object.Rotation(), 10);
  Tween::RotateBy(object, -360, 1s).SetEase(Ease::Linear);
  Run(500ms);
  EXPECT_FLOAT_EQ(object.Rotation(), -170);
}

TEST_F(ObjectTweenTest, ShakesAndPunchesAddToWhatElseMovesIt) {
  Tween::Move(object, {10, 0}, 1s);
  Tween::ShakePosition(object, 2, 500ms);
  Tween::PunchPosition(object, {0, 3}, 2s);
  Tween::PunchScale(object, {0.2f, 0.2f}, 300ms);
  Run(100ms);
  EXPECT_NE(object.Scale(), (Vector2{1, 1}));
  // With this, 2.1s have passed and all four are over. The shake and the punches must leave
  // nothing behind, though the move changed the place under them.
  Run(100ms, 20);
  EXPECT_NEAR((object.Position() - Vector2{10, 0}).Length(), 0, 1e-4);
  EXPECT_NEAR((object.Scale() - Vector2{1, 1}).Length(), 0, 1e-4);

  Tween::MoveX(object, 20, 1s);
  for (int i = 0; i < 10; ++i) {
    Tween::PunchPosition(object, {0, 3}, 100ms);
    // Two frames last as long as a punch, so punches follow each other closely while `MoveX` keeps
    // moving the place of rest.
    Run(50ms, 2);
  }
  Run(100ms);
  EXPECT_NEAR((object.Position() - Vector2{20, 0}).Length(), 0, 1e-2);
}

TEST_F(ObjectTweenTest, ChangesWhatIsSeen) {
  auto& image = object.Add<Image>();
  auto& group = object.Add<CanvasGroup>();
  image.SetFillAmount(0.5f);
  Tween::Fill(image, 1, 1s).SetEase(Ease::Linear);
  Tween::Fade(group, 0, 1s).SetEase(Ease::Linear);
  Tween::Tint(image, {1, 0, 0, 0.5f}, 1s).SetEase(Ease::Linear);
  Run(500ms);
  EXPECT_FLOAT_EQ(image.FillAmount(), 0.75f);
  EXPECT_FLOAT_EQ(group.Alpha(), 0.5f);
  EXPECT_EQ(image.GetColor(), (Color{1, 0.5f, 0.5f, 0.75f}));
  // Ends the tweens of the image only. The group sits on the same object but is a target of its
  // own, so its fade goes on to 0.
  Tweens::Kill(&image);
  Run(1s);
  EXPECT_FLOAT_EQ(image.FillAmount(), 0.75f);
  EXPECT_FLOAT_EQ(group.Alpha(), 0);
}

TEST_F(ObjectTweenTest, DiesWithWhatItMovesOrIsLinkedToAndWaitsGoOn) {
  auto& other = stage.Root().AddChild("Other");
  Tween::Move(object, {1, 1}, 1s).OnComplete(Note('x'));
  Rise(1s).LinkTo(object).OnComplete(Note('x'));
  // The sequence has no target itself. When the object goes, only the step that scales it dies;
  // the other step and the call still come.
  Sequence()
      .Append(Tween::Scale(object, 2, 1s).OnComplete(Note('x')))
      .Join(Tween::Scale(other, 2, 1s).OnComplete(Note('o')))
      .Call(Note('c'));
  const auto wait = [](std::string& text, Object& target) -> Task<> {
    co_await Tween::Move(target, {1, 1}, 1s);
    text += 'w';
  }(heard, object);
  Run(500ms);
  object.DestroyNow();
  Run(10ms, 2);
  // Whoever waits for the killed move goes on, but no x is heard, as a kill doesn't call
  // `OnComplete`.
  EXPECT_EQ(heard, "w");
  EXPECT_FLOAT_EQ(value, 0.5f);
  Run(1s);
  EXPECT_EQ(heard, "woc");
}

TEST_F(TweenTest, AFullGameOfThemNeedsNoMemory) {
  Tweens many(main.loop);
  const auto start = [this] {
    for (int i = 0; i < 300; ++i) {
      Rise(Seconds{0.1 * i}).SetLoops(2, Loop::ThereAndBack);
      Sequence().Append(Rise(1s)).Call([this] { heard.clear(); });
    }
  };
  // The first round may allocate whatever it needs; the second has to manage with that.
  start();
  Run(Testing::SteppedLoop::FrameTime, 600);
  // The longest rise takes 29.9s each way, 59.8s in all, so after this minute every one is over.
  Run(1min);

  const auto before = Testing::Allocations();
  start();
  Run(Testing::SteppedLoop::FrameTime, 600);
  EXPECT_EQ(Testing::Allocations(), before);
}

}  // namespace
}  // namespace Engine
