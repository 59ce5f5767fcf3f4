/*
 * Taps the account buttons against a fake server and a fake browser, and checks what the player
 * sees in the end. Each case holds the server's answer back to look at the popup during the fetch,
 * then gives it and compares the opened address and the popup on top.
 */
#include <gmock/gmock.h>

#include "core/web/engine_web_client.h"
#include "engine/stage/graphics/text.h"
#include "framework/adapters/browser.h"
#include "framework/screens/popup_base.h"
#include "framework/web/game_version.h"
#include "framework/web/legal_system.h"
#include "game/shell/popup_fixture.h"
#include "testing/fake_http.h"

namespace Glintara::Views::Popup {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

class LegalAndAboutTest : public PopupTest {
 protected:
  const Qtr::Build::GameVersion version{"missing"};
  TaskCompletionSource<HttpResponse> pin;
  Qtr::Legal::LegalSystem legal{
      {.PinAddress = "https://pin/", .Portal = "https://portal", .AppId = "5"},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(
          Qorvel::Core::Net::NetSettings{},
          std::make_shared<Testing::FakeHttp>([this](const auto&) { return pin.Task(); }))};
  std::string opened;
  bool has_browser = true;
  // Notes the address even when it reports that there is no browser, so `opened` is filled in the
  // third case too.
  const Qtr::Web::Browser browser{[this](const std::string& address) {
    opened = address;
    return Task<bool>::Done(has_browser);
  }};
};

TEST_F(LegalAndAboutTest, APageForTheAccountIsFetchedAndOpensOrThePlayerReadsWhyNot) {
  const HttpResponse answer{.status = 200, .body = R"({"status_code":0,"data":{"pin":"s3cret"}})"};
  const struct {
    const char* button;
    HttpResponse response;
    bool has_browser;
    const char* words;
  } cases[] = {{"DeleteAccount", {.status = 500}, true, "This page can't be opened now."},
               {"DeleteAccount", answer, true, ""},
               {"DataRequest", answer, false, "We can't open a browser here."}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.words);
    // Each case needs an answer that hasn't come yet. The fake HTTP reads `pin` when a request
    // arrives, so the new one must be in place before the tap.
    pin = {};
    has_browser = one.has_browser;
    opened.clear();
    popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - LegalAbout");
    main.Run(1s);
    const Ref<Object> page = popups.CurrentPopup()->Owner();
    Testing::Tap(*page->Child(one.button));
    // Longer than the 100 ms that the popup waits before it starts to fetch.
    main.Run(0.2s);
    EXPECT_TRUE(page->Child("Fetching")->IsShown() || !opened.empty());
    pin.SetResult(one.response);
    main.Run(1s);
    EXPECT_FALSE(page->Child("Fetching")->IsActive());
    EXPECT_EQ(opened.empty(), one.response.status != 200);
    const Object& top = popups.CurrentPopup()->Owner();
    // Empty words mean that no message is expected: the popup that was tapped must still be on
    // top.
    if (*one.words) {
      EXPECT_THAT(top.Child("Message")->Get<Text>()->GetText(), testing::StartsWith(one.words));
    } else {
      EXPECT_EQ(&top, page.Get());
    }
    popups.ClearAndDismiss();
    main.Run(1s);
  }
}

}  // namespace
}  // namespace Glintara::Views::Popup
