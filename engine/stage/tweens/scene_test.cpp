/*
 * Destroys scenes while their components are in the middle of tweens, calls and waits, and checks
 * that no callback comes to a component that is gone and that every wait completes. Each round
 * lets its scene live 1ms longer than the last, from 0 to 99ms, so the end falls before, between
 * and after the tweens of 10, 20 and 30ms.
 */
#include <gtest/gtest.h>
#include <vector>

#include "engine/runtime/waits.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/tweens/tween.h"
#include "engine/stage/tweens/tweens.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

class Dancer : public Component {
 public:
  static inline int late_steps = 0;

  Task<> Dance() {
    while (true) {
      co_await Tween::MoveX(Owner(), 100, 20ms);
      co_await Delay(10ms);
    }
  }
  Task<> Rest() {
    co_await Delay(1s);
    co_await EndOfFrame();
  }

 private:
  void OnStart() override {
    // Counts only calls that come too late, so the sum stays 0 however often the callbacks run in
    // time.
    const auto step = [this] { late_steps += IsAlive() ? 0 : 1; };
    Tween::Scale(Owner(), 2, 10ms).SetLoops(3).OnComplete(step);
    Tween::After(30ms, step).LinkTo(*this);
    UntilDisabled() += Sequence().Wait(20ms).Call(step).SetLoops(Tween::Endless);
  }
};

TEST(Scene, EndsInTheMiddleOfItsTweensAndWaits) {
  Testing::SteppedLoop main;
  Tweens tweens(main.loop);
  Stage stage(main.loop);
  std::vector<Task<>> waits;
  for (int i = 0; i < 100; ++i) {
    Object& scene = stage.Root().AddChild("Scene");
    for (int j = 0; j < 5; ++j) {
      auto& dancer = scene.AddChild("").Add<Dancer>();
      waits.push_back(dancer.Dance());
      waits.push_back(dancer.Rest());
    }
    main.Run(i * 1ms);
    scene.DestroyNow();
  }
  // Outlasts the second that `Rest` waits for.
  main.Run(2s);
  EXPECT_EQ(Dancer::late_steps, 0);
  for (const auto& wait : waits) EXPECT_TRUE(wait.IsCompleted());
}

}  // namespace
}  // namespace Engine
