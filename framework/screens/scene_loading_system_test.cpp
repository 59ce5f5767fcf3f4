/*
 * Runs scene changes on a stage whose layouts are temporary files, with a loop that moves only
 * when a test steps it. Listeners note the steps of a change as text such as "loaded Login", and
 * tests take these notes with Events() to check their order. Without a transition, a delay or a
 * Drawing that prepares pictures, a change ends within the call, so many tests look at the result
 * at once.
 */
#include "framework/screens/scene_loading_system.h"

#include <gmock/gmock.h>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/signals/signal_command_map.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/tweens/tweens.h"
#include "framework/screens/change_scene_task_chain.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Qtr::Systems::SceneLoading {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

struct ChangeSceneSignal : Pennoro::Core::Signals::Signal<std::string> {};

class SceneLoadingSystemTest : public testing::Test {
 protected:
  // Both transitions begin inactive and uncovered: the picture of one is clear, that of the other
  // has no width.
  SceneLoadingSystemTest() {
    assets.Write("layouts/Start.xml", R"(
      <Object>
        <Camera id="start-camera"/>
        <Object name="Fade" with="AlphaTransition" active="false"><Image name="Image" color="#00000000"/></Object>
        <Object name="Slide" with="HorizontalScaleTransition" active="false"><Image name="Image" scale="0 1"/></Object>
      </Object>)");
    assets.Write("layouts/Login.xml", "<Object/>");
    assets.Write("layouts/Lobby.xml",
                 R"(<Canvas with="CrossSceneCameraReference" camera="start-camera"/>)");
    assets.Write("layouts/Broken.xml", "<Nothing/>");
    start = stage.LoadScene("Start");

    // Makes a listener that notes its event before it may throw, so that a failing listener still
    // leaves a trace.
    const auto note = [this](const std::string& event) {
      return [this, event](const std::string& scene) {
        events.push_back(event + ' ' + scene);
        if (scene == throws_for) throw std::runtime_error("A listener has its own troubles.");
      };
    };
    listeners += scenes.OnSceneTransitionStarted(note("started"));
    listeners += scenes.OnSceneTransitionInMiddle(note("covered"));
    listeners += scenes.OnSceneLoadCompleted(note("loaded"));
    listeners += scenes.OnSceneTransitionCompleted(note("completed"));
  }

  std::vector<std::string> Loaded() {
    std::vector<std::string> names;
    for (const Object* scene : stage.Root().Children()) names.push_back(scene->Name());
    return names;
  }
  // Empties the notes as it returns them, so the next check sees only what happened since.
  std::vector<std::string> Events() { return std::exchange(events, {}); }

  Testing::TemporaryAssets assets;
  // Tweens and stage are built with this loop, so it has to be declared before them. The listeners
  // are last and therefore go first, while the scenes and the notes they use still exist.
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(270, 480);
  Tweens tweens{main.loop};
  Stage stage{main.loop};
  SceneLoadingSystem scenes;
  Object* start;
  std::vector<std::string> events;
  // While this names a scene, the noting listeners throw for it.
  std::string throws_for;
  Lifetime listeners;
};

TEST_F(SceneLoadingSystemTest, ShowsOneSceneAtATimeBesideTheFirst) {
  EXPECT_EQ(scenes.CurrentSceneName(), "");
  EXPECT_TRUE(scenes.LoadAndShowScene("Login").IsDone());
  // Turns false when the object is destroyed, which tells the two scenes apart although both are
  // named Login.
  const Ref<Object> first = stage.ActiveScene();
  EXPECT_THAT(Events(), ElementsAre("started Login", "loaded Login", "completed Login"));

  EXPECT_TRUE(scenes.LoadAndShowScene("Login").IsDone());
  EXPECT_FALSE(first);
  EXPECT_EQ(&stage.ActiveScene(), stage.Root().Children().back());
  // The start scene and the one content scene.
  EXPECT_EQ(stage.Root().Children().size(), 2u);
  EXPECT_FALSE(scenes.IsTransitioning());
}

TEST_F(SceneLoadingSystemTest, APreviousSceneCanStayForAWhileAndOtherRequestsWait) {
  scenes.LoadAndShowScene("Login");
  Events();
  const auto change = scenes.LoadAndShowScene("Lobby", 2s);
  // Just short of the 2 s delay: the new scene is loaded, but the current name changes only when
  // the old scene goes.
  main.Run(1.9s);
  EXPECT_THAT(Events(), ElementsAre("started Lobby", "loaded Lobby"));
  EXPECT_EQ(scenes.CurrentSceneName(), "Login");
  EXPECT_TRUE(scenes.IsTransitioning());
  const auto next = scenes.LoadAndShowScene("Login");
  EXPECT_FALSE(next.IsCompleted());
  // The start scene, the old Login and the new Lobby. The waiting change hasn't loaded anything
  // yet.
  EXPECT_EQ(stage.Root().Children().size(), 3u);

  // 1.9 s and 0.2 s make 2.1 s, which is past the delay. The waiting change has none of its own,
  // so it begins and ends in this run too.
  main.Run(0.2s);
  EXPECT_TRUE(change.IsDone());
  EXPECT_TRUE(next.IsDone());
  EXPECT_THAT(Events(),
              ElementsAre("completed Lobby", "started Login", "loaded Login", "completed Login"));
  EXPECT_EQ(scenes.CurrentSceneName(), "Login");
  EXPECT_EQ(stage.Root().Children().size(), 2u);
}

/// Decides only when it starts which objects of the scene are visible.
class Chooser final : public Component {
  void OnStart() override { Owner().Child("Unwanted")->SetActive(false); }
};
const LayoutTag<Chooser> Tag("Chooser");

TEST_F(SceneLoadingSystemTest, TheFirstFrameOfASceneIsComplete) {
  assets.Write("layouts/Choice.xml",
               R"(<Object with="Chooser"><Object name="Unwanted"/></Object>)");
  // Without a delay, components start at the end of the change. With 1 s they have to start before
  // the wait, while the old scene is still beside the new one.
  for (const Seconds old_scene_stays : {0s, 1s}) {
    scenes.LoadAndShowScene("Choice", old_scene_stays);
    EXPECT_FALSE(stage.Root().Children().back()->Child("Unwanted")->IsActive());
    main.Run(2s);
  }
}

TEST_F(SceneLoadingSystemTest, ASceneStaysHiddenUntilItIsReadyToBeDrawn) {
  Drawing drawing(main.loop, screen);
  // From here on a change needs frames to prepare pictures, so it no longer ends within the call.
  drawing.SetPreparing(true);
  const auto change = scenes.LoadAndShowScene("Login");
  EXPECT_THAT(Events(), ElementsAre("started Login"));
  EXPECT_FALSE(stage.Root().Children().back()->IsActive());
  for (int i = 0; i < 3; ++i) main.Frame();
  EXPECT_TRUE(change.IsDone());
  EXPECT_TRUE(stage.Root().Children().back()->IsActive());
}

TEST_F(SceneLoadingSystemTest, ASceneThatIsntShownYetGivesWayToTheNext) {
  Drawing drawing(main.loop, screen);
  drawing.SetPreparing(true);
  const auto change = scenes.LoadAndShowScene("Login");
  // Wishes are compared by pointer and not by name, so this one already outdates the first,
  // although both want Login.
  const auto waiting = scenes.LoadAndShowScene("Login");
  // Has to be kept: a wish without an owner expires and would no longer count.
  const auto wish = scenes.Wish({"Lobby"});  // its change begins later
  for (int i = 0; i < 5; ++i) main.Frame();
  EXPECT_TRUE(change.IsCancelled());
  EXPECT_TRUE(waiting.IsCancelled());
  scenes.LoadAndShowScene(wish);
  for (int i = 0; i < 5; ++i) main.Frame();
  // Login was started once, by the first change, which was cancelled while preparing. The second
  // was still waiting and gave up before its first event.
  EXPECT_THAT(Events(),
              ElementsAre("started Login", "started Lobby", "loaded Lobby", "completed Lobby"));
  // The start scene and Lobby. The hidden Login was destroyed when its change gave way.
  EXPECT_EQ(stage.Root().Children().size(), 2u);
}

TEST_F(SceneLoadingSystemTest, WhoeverIsLedSomewhereForGoodGoesNowhereElseOnTheWay) {
  auto wish = scenes.Wish({.scene_name = "Login", .is_final = true});
  // The final wish is still alive, so this one never becomes the newest and its change is
  // cancelled before any event.
  const auto before = scenes.LoadAndShowScene("Lobby");
  const auto late = scenes.Wish({"Lobby"});
  // Moving gives away the last owner, so the final wish expires with its change and stops blocking
  // others.
  EXPECT_TRUE(scenes.LoadAndShowScene(std::move(wish)).IsDone());
  EXPECT_TRUE(before.IsCancelled());
  // This wish was refused when it was made. It stays refused now that the final one is gone,
  // because nothing sets it as the newest afterwards.
  EXPECT_TRUE(scenes.LoadAndShowScene(late).IsCancelled());
  EXPECT_EQ(scenes.CurrentSceneName(), "Login");
  // A wish made now counts again, since there is no living one before it.
  scenes.LoadAndShowScene("Lobby");
  EXPECT_EQ(scenes.CurrentSceneName(), "Lobby");
}

TEST_F(SceneLoadingSystemTest, FailuresLeaveTheSceneAndBlockNoLaterChange) {
  scenes.LoadAndShowScene("Login");
  Events();
  // One layout exists but can't be built, the other has no file. Both end the same way.
  for (const std::string missing : {"Broken", "Nowhere"}) {
    EXPECT_TRUE(scenes.LoadAndShowScene(missing).IsDone());
    // The change still completes, just without the loaded step, and the previous scene stays
    // current.
    EXPECT_THAT(Events(), ElementsAre("started " + missing, "completed " + missing));
    EXPECT_EQ(scenes.CurrentSceneName(), "Login");
    EXPECT_EQ(stage.Root().Children().size(), 2u);
  }

  // Now listeners throw at all three steps, and the change has to go on to its end regardless.
  throws_for = "Lobby";
  EXPECT_TRUE(scenes.LoadAndShowScene("Lobby").IsDone());
  EXPECT_THAT(Events(), ElementsAre("started Lobby", "loaded Lobby", "completed Lobby"));
  EXPECT_EQ(scenes.CurrentSceneName(), "Lobby");
  EXPECT_FALSE(scenes.IsTransitioning());
}

// Throws as soon as it is asked for a tween, so the change fails in Show, before the new scene is
// loaded.
class BrokenTransition final : public Transitions::SceneTransitionBase {
  void Bind(Fields&) override {}
  Tween Cover(float, Seconds) override { throw std::runtime_error("This cover is torn."); }
};

TEST_F(SceneLoadingSystemTest, ATransitionThatFailsBlocksNoLaterChange) {
  scenes.SetTransition(&start->Add<BrokenTransition>());
  const auto change = scenes.LoadAndShowScene("Login");
  // Show is called two frames after the transition becomes active, so the error needs the loop to
  // run.
  main.Run(0.1s);
  EXPECT_TRUE(change.Error());
  // Without a transition the next change ends within the call, which shows that the failed one no
  // longer counts as running.
  scenes.SetTransition({});
  scenes.LoadAndShowScene("Lobby");
  EXPECT_EQ(scenes.CurrentSceneName(), "Lobby");
}

TEST_F(SceneLoadingSystemTest, ATransitionCoversTheChange) {
  // How much is covered, from 0 to 1, read from the property that the transition moves: opacity
  // for one, width for the other.
  struct {
    const char* name;
    std::function<float(const Object& image)> cover;
  } const overlays[] = {
      {"Fade", [](const Object& image) { return image.Get<Image>()->Alpha(); }},
      {"Slide", [](const Object& image) { return image.Scale().x; }},
  };
  for (const auto& [name, cover] : overlays) {
    SCOPED_TRACE(name);
    Object& overlay = *start->Child(name);
    const Object& image = *overlay.Child("Image");
    scenes.SetTransition(overlay.Get<Transitions::SceneTransitionBase>());
    float cover_when_loaded = 0;
    // Reads the cover at the very moment the new scene becomes active, when it has to be complete.
    const auto listener =
        scenes.OnSceneLoadCompleted([&](const std::string&) { cover_when_loaded = cover(image); });

    const auto change = scenes.LoadAndShowScene("Login");
    // Covering and uncovering take the default 0.36 s each, after two frames of waiting. At 0.3 s
    // the cover is still closing, at 0.5 s it has closed and the scene is loaded, and at 0.9 s it
    // is open again.
    main.Run(0.3s);
    EXPECT_TRUE(overlay.IsActive());
    EXPECT_THAT(Events(), ElementsAre("started Login"));
    main.Run(0.2s);
    EXPECT_THAT(Events(), ElementsAre("covered Login", "loaded Login"));
    EXPECT_EQ(cover_when_loaded, 1);
    main.Run(0.4s);
    EXPECT_THAT(Events(), ElementsAre("completed Login"));
    EXPECT_EQ(cover(image), 0);
    EXPECT_FALSE(overlay.IsActive());
    EXPECT_TRUE(change.IsDone());
  }
}

TEST_F(SceneLoadingSystemTest, ASignalAsksForAnotherScene) {
  Pennoro::Core::Commands::SignalCommandMap commands;
  commands.Map<ChangeSceneSignal>().To<Tasks::Chains::ChangeSceneTaskChain>();
  Pennoro::Core::Signals::SignalBus::Get<ChangeSceneSignal>().Emit("Lobby");
  // Emitting doesn't change the scene by itself; the chain gets there with the next frame.
  EXPECT_THAT(Events(), IsEmpty());
  main.Frame();
  EXPECT_EQ(scenes.CurrentSceneName(), "Lobby");
}

TEST_F(SceneLoadingSystemTest, ACanvasCanShowWhatACameraOfAnotherSceneSees) {
  Camera& camera = *stage.Find("start-camera")->Get<Camera>();
  camera.SetShows({3, 3});
  main.Frame();
  // A second, newer camera makes the choice matter: the view of 3 by 3 can only come from the
  // camera that the layout names.
  stage.Root().AddChild("Newer").Add<Camera>();
  scenes.LoadAndShowScene("Lobby");
  EXPECT_EQ(stage.ActiveScene().Get<Canvas>()->GetView().shows, Vector2(3, 3));
}

}  // namespace
}  // namespace Qtr::Systems::SceneLoading
