// Components that do anything to each other, at any moment, are still called in order.

#include <gtest/gtest.h>
#include <vector>

#include "engine/runtime/waits.h"
#include "engine/stage/objects/stage.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

class Rascal;

class CallbackOrderTest : public testing::Test {
 protected:
  friend class Rascal;

  int Draw(int count) { return main.random.Range(0, count); }

  // Falls back to the root when there are no handles or the drawn one has lost its object, as
  // handles of destroyed objects stay in the list until the end of the frame.
  Object& Any() {
    if (objects.empty()) return stage.Root();
    Object* object =
        objects[static_cast<std::size_t>(Draw(static_cast<int>(objects.size())))].Get();
    return object ? *object : stage.Root();
  }

  /// Makes a random change, unless too many are nested already.
  void DoAnything();

  Testing::SteppedLoop main;
  // Takes the loop of main, so main has to be declared before it.
  Stage stage{main.loop};
  std::vector<Ref<Object>> objects;
  std::vector<Task<>> waits;
  int depth = 0;
};

/// Knows what may happen to it next, and uses every callback to make trouble.
class Rascal final : public Component {
 public:
  explicit Rascal(CallbackOrderTest& test) : _test(test) {}
  // Made is allowed too: a component added to an object that is already ending is never created,
  // so it gets no OnDestroy.
  ~Rascal() override { EXPECT_TRUE(_state == Destroyed || _state == Made); }

  Task<> Wait() {
    co_await Frames(_test.Draw(9));
    _test.DoAnything();
    co_await EndOfFrame();
    _test.DoAnything();
  }

 private:
  enum State { Made, Created, Enabled, Destroyed };

  // The new state is set before the trouble starts, as DoAnything may call this same component
  // again. When OnEnable destroys its own object, the nested OnDisable already expects Enabled.
  void Turn(State from, State to) {
    EXPECT_EQ(_state, from);
    _state = to;
    _test.DoAnything();
  }

  void OnCreate() override { Turn(Made, Created); }
  void OnEnable() override { Turn(Created, Enabled); }
  void OnStart() override {
    EXPECT_FALSE(std::exchange(_has_started, true));
    Turn(Enabled, Enabled);
  }
  void OnUpdate() override {
    EXPECT_TRUE(_has_started);
    Turn(Enabled, Enabled);
  }
  void OnDisable() override { Turn(Enabled, Created); }
  void OnDestroy() override { Turn(Created, Destroyed); }

  CallbackOrderTest& _test;
  State _state = Made;
  bool _has_started = false;
};

void CallbackOrderTest::DoAnything() {
  // Changes call callbacks, which come back here; four levels end the recursion.
  if (depth == 4) return;
  ++depth;
  Object& object = Any();
  const bool is_root = &object == &stage.Root();
  auto* rascal = object.Get<Rascal>();
  // Draws of 10 and above change nothing.
  switch (Draw(20)) {
    case 0:
    case 1:
    case 2:
      if (!object.IsAlive() || objects.size() > 100) break;
      objects.push_back(object.AddChild(""));
      objects.back()->Add<Rascal>(*this);
      break;
    case 3:
      if (!is_root) object.SetActive(false);
      break;
    case 4:
    case 5:
      object.SetActive(true);
      break;
    case 6:
      if (rascal) rascal->SetEnabled(!rascal->IsEnabled());
      break;
    case 7:
      if (!is_root) object.DestroyNow();
      break;
    case 8:
      if (!is_root) object.Destroy();
      break;
    case 9:
      if (rascal) waits.push_back(rascal->Wait());
      break;
  }
  --depth;
}

TEST_F(CallbackOrderTest, HoldsWhateverCallbacksDo) {
  for (int frame = 0; frame < 3000 && !HasFailure(); ++frame) {
    for (int i = 0; i < 5; ++i) DoAnything();
    main.Frame();
    std::erase_if(objects, [](const Ref<Object>& object) { return !object; });
  }
  // From here on DoAnything returns at once, so callbacks add no children while the loop below
  // empties the root. Turn still checks their order.
  depth = 4;
  while (!stage.Root().Children().empty()) stage.Root().Children().front()->DestroyNow();
  // Gives the routines time to finish; even those whose component has gone have to complete.
  main.Run(Seconds{1});
  for (const auto& wait : waits) EXPECT_TRUE(wait.IsCompleted());
}

}  // namespace
}  // namespace Engine
