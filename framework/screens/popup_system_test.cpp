/*
 * Tests the popup system on a stage that each test steps through time by hand. The fixture writes
 * small layouts, loads a scene with a PopupsController and opens Letters, which note their events
 * in a shared list; helpers read the order of the objects, the darkness and the state of the
 * canvas. Animations take the default 0.369 s, so Wait, with 0.8 s, covers a hide and the show
 * after it, 0.738 s together.
 */
#include "framework/screens/popup_system.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/runtime/waits.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "framework/screens/popup_with_answer.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Qtr::Popups {
namespace {

using namespace Engine;
using namespace std::literals;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> events;

/// A popup that notes in `events` what happens to it.
class Letter final : public PopupBase {
 public:
  void SetData(const std::string& text) {
    // An empty name gives the tests a popup whose fill step throws.
    if (text.empty()) throw std::invalid_argument("It needs a name.");
    name = text;
  }

  using PopupBase::RestUntilDone;
  // Stays empty in a letter that is made without data, whose events then begin with a blank, as in
  // " destroyed".
  std::string name;

 private:
  void OnCreate() override {
    UntilDestroyed() += OnShow([this](PopupBase&) { Tell("shown"); });
    UntilDestroyed() += OnPreDismiss([this](PopupBase&) { Tell("going"); });
    UntilDestroyed() += OnDismiss([this](PopupBase&) { Tell("gone"); });
  }
  void OnEnable() override { Tell("enabled"); }
  void OnDestroy() override { Tell("destroyed"); }
  void Tell(const std::string& event) { events.push_back(name + ' ' + event); }
};
const LayoutTag<Letter> Tag("Letter");

// No layout here contains a Card, so asking for one finds nothing in whatever was made.
class Card final : public PopupBase {};

enum class Verdict { Yes, No };

/// A popup that closes without an animation.
class Question final : public PopupWithAnswer<Verdict> {
 private:
  void Bind(Fields& fields) override { fields.Value("text", _text); }
  std::string _text;
};
const LayoutTag<Question> QuestionTag("Question");

template <class T>
concept OpensWithoutData = requires(PopupSystem& popups) { popups.ShowPopup<T>("Letter"); };
// Letter has a SetData, so the overload without data must reject it at compile time.
static_assert(OpensWithoutData<Card> && !OpensWithoutData<Letter>);

class PopupSystemTest : public testing::Test {
 protected:
  PopupSystemTest() {
    events.clear();
    assets.Write("layouts/Start.xml", R"(
      <Canvas with="PopupsController">
        <Object name="Container"><Image name="Overlay"/></Object>
        <Object name="Loader" active="false"/>
        <Object name="Shield" active="false"/>
      </Canvas>)");
    assets.Write(
        "layouts/Letter.xml",
        R"(<Letter with="ScaleIn ScaleOut Overlay" overlay-opacity="0.5" overlay-color="#FF0000"/>)");
    assets.Write("layouts/Question.xml",
                 R"(<Question with="ScaleIn Overlay" text="Again?" overlay-opacity="0.6"/>)");
    assets.Write("layouts/Picture.xml", "<Image/>");
    start = stage.LoadScene("Start");
    popups.Init(*start->Get<PopupsController>());
  }

  Task<Ref<Letter>> Open(const std::string& name, StackingOptions stacking = {},
                         EPopupPriority priority = EPopupPriority::Normal) {
    return popups.ShowPopup<Letter>("Letter", name, stacking, {}, priority);
  }

  /// Long enough for one to go and the next one to come.
  void Wait() { main.Run(0.8s); }

  // Also empty between the end of the topmost popup and the frame that goes on to the next. The
  // cast throws for anything but a Letter.
  std::string Current() {
    const auto popup = popups.CurrentPopup();
    return popup ? dynamic_cast<Letter&>(*popup).name : "";
  }
  /// Closes one after the other, and says which they were.
  std::vector<std::string> CloseAll() {
    std::vector<std::string> names;
    while (popups.CurrentPopup()) {
      names.push_back(Current());
      popups.CurrentPopup()->Dismiss();
      // Without the wait, the popup would still be topmost while it hides, and its name would be
      // noted again.
      Wait();
    }
    return names;
  }

  bool IsCanvasOn() const { return start->Get<Canvas>()->IsEnabled(); }
  bool IsShielded() const { return start->Child("Shield")->IsActive(); }
  bool IsLoaderShown() const { return start->Child("Loader")->IsActive(); }
  bool IsGameCovered() const { return start->Child("Overlay")->Get<Image>()->IsTouchable(); }
  Color Overlay() const { return start->Child("Overlay")->Get<Image>()->GetColor(); }
  /// How dark all overlays make what lies below them: the whole game, or one popup.
  float Darkness(std::string_view popup = {}) const {
    float light = 1;
    for (const Object* object : start->Child("Container")->Children()) {
      const auto* letter = object->Get<Letter>();
      // What lies below the popup in question doesn't darken it, so counting starts afresh here.
      if (letter && letter->name == popup) light = 1;
      // Overlays multiply: alphas of 0.5 and 0.2 leave 0.5 * 0.8 = 0.4 of the light, a darkness of
      // 0.6.
      if (const auto* overlay = object->Get<Image>()) light *= 1 - overlay->Alpha();
    }
    return 1 - light;
  }
  /// From the lowest to the topmost.
  std::vector<std::string> Lying() const {
    std::vector<std::string> names;
    for (const Object* object : start->Child("Container")->Children()) {
      const auto* letter = object->Get<Letter>();
      // Waiting popups are inactive and so left out; what isn't a letter, such as the overlay,
      // goes by its object name.
      if (object->IsActive()) names.push_back(letter ? letter->name : object->Name());
    }
    return names;
  }
  std::vector<std::string> Events() { return std::exchange(events, {}); }

  Testing::TemporaryAssets assets;
  Testing::SteppedLoop main;
  // Without a value, nothing has to be downloaded and popups are made at once; after emplace, the
  // making hangs until the test sets a result or an error.
  std::optional<TaskCompletionSource<>> download;
  PopupSystem popups{
      [this](const std::string&) { return download ? download->Task() : Task<>::Done(); }};
  Screen screen = Screen::InMemory(270, 480);
  Tweens tweens{main.loop};
  Stage stage{main.loop};
  Object* start;
};

TEST_F(PopupSystemTest, OneComesAndGoes) {
  EXPECT_FALSE(IsCanvasOn());
  const auto opening = Open("A");
  EXPECT_TRUE(IsCanvasOn());
  const Ref<PopupBase> popup = popups.CurrentPopup();
  bool was_visible = true;
  const auto listener = popup->OnShow([&](PopupBase& shown) { was_visible = shown.IsVisible(); });
  EXPECT_EQ(popup->Owner().Scale().x, 0);
  EXPECT_EQ(Overlay(), Color::FromHex(0xFF0000, 0));
  // 0.36 s is just short of the 0.369 s animation; the 0.05 s further down carry it past the end,
  // to 0.41 s.
  main.Run(0.36s);
  EXPECT_FALSE(opening.IsCompleted());
  EXPECT_GT(popup->Owner().Scale().x, 1);  // it overshoots
  const auto& touches = *popup->Owner().Get<CanvasGroup>();
  EXPECT_FALSE(touches.IsTouchable());
  EXPECT_FLOAT_EQ(Overlay().alpha, 0.5f);
  main.Run(0.05s);
  EXPECT_EQ(opening.Result(), popup);
  EXPECT_EQ(popup->Owner().Scale().x, 1);
  EXPECT_TRUE(popup->IsVisible());
  EXPECT_TRUE(touches.IsTouchable());
  EXPECT_FALSE(was_visible);

  std::string dismissed;
  const auto last_listener =
      popup->OnDismiss([&](PopupBase& going) { dismissed = dynamic_cast<Letter&>(going).name; });
  const auto closing = popup->Dismiss();
  // The second call must not start another hide: the events below list "A going" once.
  popup->Dismiss();
  EXPECT_FALSE(touches.IsTouchable());
  main.Run(0.35s);
  EXPECT_TRUE(popup->IsVisible());
  EXPECT_TRUE(IsGameCovered());
  main.Run(0.05s);
  EXPECT_FALSE(popup);
  EXPECT_FALSE(IsGameCovered()) << "the game can be touched while it becomes bright";
  EXPECT_TRUE(closing.IsDone());
  EXPECT_EQ(dismissed, "A");
  EXPECT_THAT(Events(), ElementsAre("A enabled", "A shown", "A going", "A gone", "A destroyed"));
  EXPECT_TRUE(IsCanvasOn());
  main.Run(0.36s);
  EXPECT_EQ(Overlay().alpha, 0);
  EXPECT_FALSE(IsCanvasOn());
}

TEST_F(PopupSystemTest, OneGoesWithItsScreenEvenWhenThatWasFaster) {
  for (const bool is_screen_faster : {false, true}) {
    std::stop_source screen;
    download.emplace();
    popups.ShowPopup<Letter>("Letter", std::string("A"), {}, screen.get_token());
    // The token is stopped while the download still hangs, so CloseWith finds it over as soon as
    // the popup is made, and Show returns before the popup enters _open.
    if (is_screen_faster) screen.request_stop();
    download->SetResult();
    main.Run(0.1s);
    EXPECT_EQ(Current(), is_screen_faster ? "" : "A");
    screen.request_stop();
    Wait();
    EXPECT_EQ(Current(), "");
  }
}

TEST_F(PopupSystemTest, OneThatGoesIsNotTouchableAgainWhenItsTaskIsDone) {
  Open("A");
  Wait();
  auto& popup = dynamic_cast<Letter&>(*popups.CurrentPopup());
  const auto& touches = *popup.Owner().Get<CanvasGroup>();
  TaskCompletionSource<> task;
  popup.RestUntilDone(task.Task());
  EXPECT_FALSE(touches.IsTouchable());
  // From here on _is_closing is true, so RestUntilDone must leave the popup untouchable when the
  // task ends.
  popup.Dismiss();
  task.SetResult();
  main.Frame();
  EXPECT_FALSE(touches.IsTouchable());
}

TEST_F(PopupSystemTest, OneCanFadeInAndOut) {
  assets.Write(
      "layouts/Ghost.xml",
      R"(<Question with="FadeIn FadeOut" text="" show-ease="linear" hide-ease="linear"/>)");
  popups.ShowPopup<Question>("Ghost");
  // With linear easing, 0.18 s of 0.369 s give an alpha of about 0.49, and about 0.51 on the way
  // out.
  main.Run(0.18s);
  const auto& group = *popups.CurrentPopup()->Owner().Get<CanvasGroup>();
  EXPECT_NEAR(group.Alpha(), 0.5, 0.1);
  Wait();
  EXPECT_EQ(group.Alpha(), 1);
  popups.CurrentPopup()->Dismiss();
  main.Run(0.18s);
  EXPECT_NEAR(group.Alpha(), 0.5, 0.1);
}

// BehaviourOf finds nothing on the popup itself and takes the animations of Panel, its second
// child, so the popup's own scale stays at 1.
TEST_F(PopupSystemTest, OneCanStayWhereItIsWhileItsPanelComesAndGoes) {
  assets.Write(
      "layouts/Offer.xml",
      R"(<Question text=""><Text/><Image name="Panel" with="ScaleIn ScaleOut"/></Question>)");
  popups.ShowPopup<Question>("Offer");
  main.Run(0.1s);
  const Object& offer = popups.CurrentPopup()->Owner();
  const Object& panel = *offer.Child("Panel");
  EXPECT_LT(panel.Scale().x, 1);
  Wait();
  EXPECT_EQ(panel.Scale().x, 1);
  popups.CurrentPopup()->Dismiss();
  main.Run(0.3s);
  EXPECT_LT(panel.Scale().x, 0.9);
  EXPECT_EQ(offer.Scale().x, 1);
  Wait();
  EXPECT_FALSE(popups.CurrentPopup());
}

TEST_F(PopupSystemTest, TheScreenStaysDarkFromOneToTheNext) {
  Open("A");
  Wait();
  EXPECT_EQ(Darkness("A"), 0);
  Open("B", Above);
  for (int i = 0; i < 30; ++i) {
    main.Frame();
    EXPECT_NEAR(Darkness(), 0.5f, 0.06f);
    if (i == 0) EXPECT_LT(Darkness("A"), 0.1f) << "it doesn't get dark at once";
  }
  EXPECT_FLOAT_EQ(Darkness("A"), 0.5f);
  popups.CurrentPopup()->Dismiss();
  while (Current() != "A") main.Frame();
  // A is topmost again, but the former overlay now lies above it and has only begun to fade.
  EXPECT_GT(Darkness("A"), 0.4f) << "nor bright";
  Wait();
  EXPECT_EQ(Darkness("A"), 0);
  EXPECT_FLOAT_EQ(Overlay().alpha, 0.5f);

  popups.CurrentPopup()->Dismiss();
  main.Run(0.5s);
  const float fading = Overlay().alpha;
  EXPECT_GT(fading, 0);
  EXPECT_LT(fading, 0.5f);
  Open("C");
  main.Frame();
  EXPECT_GE(Overlay().alpha, fading);
  Wait();
  EXPECT_FLOAT_EQ(Overlay().alpha, 0.5f);
  EXPECT_TRUE(IsCanvasOn());
}

TEST_F(PopupSystemTest, TheScreenIsDarkBehindTheNextOneAlsoAfterItWasLitUp) {
  Open("gifts");
  Wait();
  // Asked for before the game is lit up, so it waits in the queue; afterwards it would open at
  // once.
  Open("next");
  popups.LightUpGame();
  Wait();
  EXPECT_EQ(Overlay().alpha, 0);
  popups.CurrentPopup()->Dismiss();
  Wait();
  EXPECT_EQ(Current(), "next");
  EXPECT_FLOAT_EQ(Overlay().alpha, 0.5f);
}

TEST_F(PopupSystemTest, WhatPlayersOpenInTheLitUpGameComesAtOnceAndLeavesItBright) {
  Open("gifts");
  Wait();
  const Ref<PopupBase> gifts = popups.CurrentPopup();
  popups.LightUpGame();
  EXPECT_FALSE(IsGameCovered());
  Open("settings");
  Wait();
  // It lies on top without having asked for that, since a lit-up game turns the default stacking
  // into Above.
  EXPECT_THAT(Lying(), ElementsAre("gifts", "Overlay", "settings"));
  EXPECT_TRUE(IsGameCovered());
  popups.CurrentPopup()->Dismiss();
  Wait();
  EXPECT_TRUE(gifts);
  // The popup "gifts" is alone again, so GoOnWithoutTop fades the overlay instead of bringing it
  // back.
  EXPECT_EQ(Overlay().alpha, 0);
  EXPECT_FALSE(IsGameCovered());
  EXPECT_THAT(CloseAll(), ElementsAre("gifts"));
}

TEST_F(PopupSystemTest, OthersWaitByPriorityAndInTheOrderTheyCame) {
  Open("A");
  for (const auto name : {"B", "C"}) EXPECT_TRUE(Open(name).Result());
  Open("D", {}, EPopupPriority::High);
  EXPECT_THAT(Events(), ElementsAre("A enabled"));
  // D came last, but High sorts before Normal.
  EXPECT_THAT(CloseAll(), ElementsAre("A", "D", "B", "C"));
}

TEST_F(PopupSystemTest, OneCanLieOverAnother) {
  Open("A");
  Wait();
  Open("waiting");
  Open("B", Above);
  Open("C", Above);
  Wait();
  // The overlay lies right below the topmost popup; the waiting one is inactive and isn't listed.
  EXPECT_THAT(Lying(), ElementsAre("A", "B", "Overlay", "C"));
  Events();
  popups.CurrentPopup()->Dismiss();
  Wait();
  EXPECT_THAT(Lying(), ElementsAre("A", "Overlay", "B"));
  // B was active all the time, so it is uncovered without being enabled or shown anew.
  EXPECT_THAT(Events(), ElementsAre("C going", "C gone", "C destroyed"));
  EXPECT_THAT(CloseAll(), ElementsAre("B", "A", "waiting"));
}

TEST_F(PopupSystemTest, OneCanReplaceAnotherWhileOthersWait) {
  Open("below");
  Open("A", Above);
  Wait();
  Open("B");
  Open("C");
  Events();
  Open("D", Replacing);
  Wait();
  // D is enabled only after A has been destroyed, because Show awaits the Dismiss of the one it
  // replaces.
  EXPECT_THAT(Events(), ElementsAre("A going", "A gone", "A destroyed", "D enabled", "D shown"));
  EXPECT_THAT(CloseAll(), ElementsAre("D", "below", "B", "C"));
}

TEST_F(PopupSystemTest, TheLastOfSeveralReplacementsWins) {
  Open("A");
  const auto b = Open("B", Replacing);
  // C finds B in the place of A, which is still hiding, and dismisses it. B was never active, so
  // it goes without an animation, and its Show then finds its reference empty.
  const auto c = Open("C", Replacing);
  Wait();
  EXPECT_FALSE(b.Result());
  EXPECT_EQ(c.Result(), popups.CurrentPopup());
  EXPECT_THAT(Lying(), ElementsAre("Overlay", "C"));
  EXPECT_THAT(CloseAll(), ElementsAre("C"));
}

TEST_F(PopupSystemTest, AShowStopperEndsAllOthers) {
  Open("A");
  Open("B", Above);
  Open("C");
  // Clear destroys A and C outright; B, the topmost, is dismissed with its hide animation before D
  // comes.
  Open("D", {}, EPopupPriority::ShowStopper);
  Wait();
  EXPECT_THAT(Lying(), ElementsAre("Overlay", "D"));
  EXPECT_THAT(CloseAll(), ElementsAre("D"));
}

TEST_F(PopupSystemTest, AllCanBeClosedAtOnceAndEveryWaitEnds) {
  const auto until_closed = [this](std::string name, StackingOptions stacking) -> Task<> {
    const auto popup = co_await Open(name, stacking);
    if (popup) co_await popup->Closed();
  };
  const Task<> visits[] = {until_closed("A", {}), until_closed("B", Above), until_closed("C", {}),
                           until_closed("D", {})};
  main.Run(0.1s);
  // Hits A and B while they are coming, and C and D while they wait. A, C and D are destroyed
  // outright, and B is dismissed.
  popups.ClearAndDismiss();
  Wait();
  for (const auto& visit : visits) EXPECT_TRUE(visit.IsDone());
  EXPECT_THAT(Lying(), ElementsAre("Overlay"));
  EXPECT_FALSE(IsCanvasOn());
}

TEST_F(PopupSystemTest, OneThatIsStillMadeWhenAllAreClosedDoesntOpen) {
  download.emplace();
  const auto late = Open("late");
  main.Frame();
  popups.ClearAndDismiss();
  download->SetResult();
  ASSERT_TRUE(late.IsCompleted());
  Wait();
  // It is dismissed before anything activates it, so "enabled" and "shown" are missing.
  EXPECT_THAT(Events(), ElementsAre("late going", "late gone", "late destroyed"));
  EXPECT_FALSE(IsCanvasOn());
  // The stop went only to the old _coming, so a new popup isn't affected.
  Open("next");
  EXPECT_THAT(CloseAll(), ElementsAre("next"));
}

TEST_F(PopupSystemTest, AnyCanBeClosedWhereverItIs) {
  Open("below");
  const Ref<PopupBase> below = popups.CurrentPopup();
  Open("A", Above);
  const auto waiting = Open("waiting").Result();
  Open("last");

  below->Dismiss();
  waiting->Dismiss();
  popups.CurrentPopup()->Dismiss();  // before it has come
  Wait();
  // The references to the other three are empty by now and dropped from _open and _queue, which
  // makes "last" the next one.
  EXPECT_THAT(Lying(), ElementsAre("Overlay", "last"));
  EXPECT_THAT(CloseAll(), ElementsAre("last"));
}

TEST_F(PopupSystemTest, TheNextOneComesEvenWhenOneIsSimplyDestroyed) {
  Open("below");
  Open("A", Above);
  Open("B");
  const auto c = Open("C").Result();
  Open("D");
  Wait();
  const auto closed = popups.CurrentPopup()->Closed();
  // Destroy bypasses Dismiss, so only the reference that becomes empty tells the system and Closed
  // that the popup is gone.
  popups.CurrentPopup()->Owner().Destroy();
  c->Owner().Destroy();
  Wait();
  EXPECT_TRUE(closed.IsDone());
  EXPECT_EQ(Current(), "below");
  popups.CurrentPopup()->Owner().Destroy();
  Wait();
  // C was destroyed while it waited and is passed over.
  EXPECT_THAT(CloseAll(), ElementsAre("B", "D"));
  main.Run(0.4s);
  EXPECT_FALSE(IsCanvasOn());
}

TEST_F(PopupSystemTest, WhoeverAsksGetsAnAnswerHoweverThePopupGoes) {
  const auto ask = [this]() -> Task<std::optional<Verdict>> {
    const auto question = co_await popups.ShowPopup<Question>("Question");
    co_return co_await question->Answer();
  };
  const auto current = [this] { return dynamic_cast<Question*>(popups.CurrentPopup().Get()); };
  const auto answer_after = [&](auto act) {
    const auto answer = ask();
    main.Run(0.1s);  // it is still coming
    EXPECT_FALSE(answer.IsCompleted());
    // Closing stops the show animation, and only then does ShowPopup end; so Answer is asked for
    // when the question is already going.
    act();
    main.Frame();
    main.Frame();
    return answer.Result();
  };
  EXPECT_EQ(answer_after([&] {
              current()->Dismiss(Verdict::No);
              current()->Dismiss(Verdict::Yes);
            }),
            Verdict::No);
  EXPECT_EQ(answer_after([&] { current()->Dismiss(); }), std::nullopt);
  EXPECT_EQ(answer_after([&] { popups.ClearAndDismiss(); }), std::nullopt);
}

TEST_F(PopupSystemTest, OneThatCannotBeMadeLeavesNothingBehind) {
  Testing::ConsoleTexts messages;
  std::vector<std::string> reasons;
  const auto listening =
      popups.OnLoadError([&](const std::string& reason) { reasons.push_back(reason); });
  // The four fail in different ways: the layout is missing, Picture holds no popup, Letter isn't a
  // Card, and SetData throws for the empty name.
  EXPECT_FALSE(popups.ShowPopup<Card>("Nowhere").Result());
  EXPECT_FALSE(popups.ShowPopup<Card>("Picture").Result());
  EXPECT_FALSE(popups.ShowPopup<Card>("Letter").Result());
  EXPECT_FALSE(Open("").Result());
  EXPECT_THAT(messages,
              ElementsAre("The popup \"Nowhere\" can't be made: There is no layout \"Nowhere\"",
                          "The popup \"Picture\" can't be made: Its layout is for something else.",
                          "The popup \"Letter\" can't be made: Its layout is for something else.",
                          "The popup \"Letter\" can't be made: It needs a name."));
  EXPECT_EQ(reasons.size(), 4u);
  EXPECT_EQ(reasons.back(), "It needs a name.");
  EXPECT_EQ(start->Child("Container")->Children().size(), 1u);
  EXPECT_FALSE(IsCanvasOn());
}

TEST_F(PopupSystemTest, TheLoaderShowsWhileTheFirstOneIsDownloaded) {
  download.emplace();
  const auto lost = Open("A");
  EXPECT_TRUE(IsLoaderShown());
  EXPECT_TRUE(IsCanvasOn());
  download->SetError(std::runtime_error("no network"));
  EXPECT_FALSE(lost.Result());
  EXPECT_FALSE(IsLoaderShown());
  Wait();
  EXPECT_FALSE(IsCanvasOn());

  download.reset();
  Open("B");
  popups.CurrentPopup()->Dismiss();
  main.Run(0.5s);  // by now, the canvas would be switched off, too
  download.emplace();
  Open("C");
  Open("D");
  Wait();
  EXPECT_TRUE(IsLoaderShown());
  EXPECT_TRUE(IsCanvasOn());
  EXPECT_TRUE(IsShielded()) << "a second tap would open it twice";
  // One result ends both downloads: C opens, D queues, and the shield goes only when the count of
  // those in the making is back at 0.
  download->SetResult();
  EXPECT_FALSE(IsLoaderShown());
  EXPECT_FALSE(IsShielded());
  download.emplace();
  Open("E");
  EXPECT_FALSE(IsLoaderShown());
  EXPECT_THAT(CloseAll(), ElementsAre("C", "D"));
}

TEST_F(PopupSystemTest, WhatMayBeOpenedSoonIsMadeReadyUnseenWhileNobodyTouches) {
  const Drawing drawing{main.loop, screen};
  Touches touches{main.loop};
  assets.Write("layouts/Lobby.xml", R"(<Object with="PopupsAhead" popups="Letter, Question"/>)");
  // A finger stays down for 3 s, and nothing may be made meanwhile.
  touches.Begin(1, {5, 5});
  stage.LoadScene("Lobby");
  main.Run(3s);
  EXPECT_THAT(Events(), IsEmpty());

  touches.End(1, {5, 5});
  main.Run(3s);
  // Only the letter notes its end: it was made hidden, never enabled and never given a name, and a
  // Question notes nothing.
  EXPECT_THAT(Events(), ElementsAre(" destroyed"));
  EXPECT_THAT(Lying(), ElementsAre("Overlay"));
  EXPECT_FALSE(IsCanvasOn());
}

}  // namespace
}  // namespace Qtr::Popups
