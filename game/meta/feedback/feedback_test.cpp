/*
 * Tests the feedback form through its own fields and buttons: which input allows sending, when the
 * address hint shows, and that a failed message can be sent again. The fixture opens the form over
 * a fake HTTP connection, and CanSend fills it in and reports the state of the Send button.
 */
#include "game/meta/feedback/feedback.h"

#include <gtest/gtest.h>

#include "core/web/engine_web_client.h"
#include "framework/web/game_version.h"
#include "framework/web/web_service.h"
#include "game/shell/popup_fixture.h"
#include "testing/fake_http.h"

namespace Glintara::Views::Popup {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

class FeedbackTest : public PopupTest {
 protected:
  FeedbackTest() {
    popups.ShowPopup<Feedback>("Popup - Feedback", FeedbackPopupData());
    // Gives the popup time to open before it is looked up. The members declared below are already
    // built when this body runs.
    main.Run(1s);
    popup = popups.CurrentPopup()->Owner();
  }

  void Tap(const char* path) {
    Testing::Tap(*popup->Child(path));
    main.Run(0.5s);
  }

  bool CanSend(const char* email, const char* message) {
    popup->Child("Email")->Get<TextField>()->SetText(email);
    popup->Child("Message")->Get<TextField>()->SetText(message);
    // The first tap opens the list; the second picks an entry, which closes the list and validates
    // again. Each call therefore leaves the list closed for the next one.
    Tap("Category");
    Tap("List/Categories");  // the one in the middle
    return popup->Child("Send")->Get<Button>()->IsInteractable();
  }

  const Qtr::Build::GameVersion version{"missing"};
  Qtr::Web::WebService offline{
      {.BaseUrl = "https://localhost"},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(
          Qorvel::Core::Net::NetSettings{}, std::make_shared<Testing::FakeHttp>(HttpResponse()))};
  Ref<Object> popup;
};

TEST_F(FeedbackTest, NeedsAnAddressAndAFewWords) {
  EXPECT_TRUE(CanSend("a@bc.de", "hello"));
  EXPECT_EQ(popup->Child("Category/Text")->Get<Text>()->GetText(), "Purchase Problem");
  EXPECT_FALSE(popup->Child("List")->IsShown());
  const Object& hint = *popup->Child("EmailHint");
  EXPECT_FALSE(hint.IsShown());
  EXPECT_FALSE(CanSend("a.bc.de", "hello"));
  EXPECT_TRUE(hint.IsShown());
  EXPECT_FALSE(CanSend("", "hello"));
  EXPECT_FALSE(hint.IsShown()) << "nobody has written an address yet";
  EXPECT_FALSE(CanSend("a@bc.de", "hell"));
  EXPECT_FALSE(hint.IsShown());
}

TEST_F(FeedbackTest, CanBeSentAgainWhenItHasNotArrived) {
  ASSERT_TRUE(CanSend("a@bc.de", "hello"));
  // The second round proves that the button works again: if the tap did nothing, the form itself
  // would still be the current popup.
  for (int times = 0; times < 2; ++times) {
    Tap("Send");
    ASSERT_NE(&popups.CurrentPopup()->Owner(), popup.Get()) << "the player reads of it";
    popups.CurrentPopup()->Dismiss();
    main.Run(1s);
  }
  EXPECT_EQ(popup->Child("Message")->Get<TextField>()->GetText(), "hello");
}

}  // namespace
}  // namespace Glintara::Views::Popup
