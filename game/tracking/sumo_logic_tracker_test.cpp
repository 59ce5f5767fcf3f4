/*
 * Checks the entries that the tracker posts, by reading the request bodies that a fake HTTP client
 * has recorded. The tests call the tracker's methods in the order of a launch, move a stepped
 * clock by hand and compare short texts made from the JSON. Nothing leaves the process, and the
 * times are exact because the clock moves only when a test advances it.
 */
#include "game/tracking/sumo_logic_tracker.h"

#include <gmock/gmock.h>

#include "core/json/json.h"
#include "core/web/engine_web_client.h"
#include "framework/web/game_version.h"
#include "framework/web/web_service.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Glintara::Tracking {
namespace {

using namespace std::chrono_literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

// Holds a tracker with an address, so that it posts, and the web service it posts through. `web`
// is built from `http`, so `http` has to be declared before it.
class SumoLogicTrackerTest : public testing::Test {
 protected:
  /// The entries that were posted since the last call, each by its name, time and result.
  std::vector<std::string> Posted() {
    std::vector<std::string> texts;
    // `posted` keeps its place between calls, so each request is returned once.
    for (; posted < http->Requests().size(); ++posted) {
      const auto json = Qorvel::Core::JsonUtil::Json::Deserialize(http->Requests()[posted].body);
      const auto entry = *json.To<Qorvel::Core::JsonUtil::JsonObject>();
      EXPECT_EQ(entry.Count(), 15) << "every key is there";
      std::string& text = texts.emplace_back(entry.GetString("counter"));
      for (const char* key : {"step", "cumulative_ts", "login_method", "sdk_name", "result",
                              "error_code", "user_type"}) {
        // A null value is shown as "-", which keeps every field at its place in the text.
        text += ' ' + entry.GetString(key, "-");
      }
    }
    return texts;
  }

  Testing::SteppedLoop main;
  Qtr::Build::GameVersion version{"missing"};
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>(Engine::HttpResponse{.status = 200});
  std::size_t posted = 0;
  Qtr::Web::WebService web{
      {},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings(), http)};
  SumoLogicTracker log{"https://logs.example/s3cret",
                       std::make_shared<Qorvel::Core::Platform::DeviceInfoBase>()};
};

// Fourteen calls give eleven entries. The second vendor success is dropped as a repetition, and
// the last two calls come after the lobby was seen. The failures before the successes are kept,
// because a failure doesn't complete a step.
TEST_F(SumoLogicTrackerTest, ALaunchIsToldUntilTheLobbyIsSeen) {
  log.OnAppStarted();
  main.clock.Advance(1500ms);
  log.OnInteractive();
  log.OnLoginStart("Anonymous");
  log.OnVendorLogin("", "Failure");
  log.OnVendorLogin("Anonymous");
  log.OnVendorLogin("Anonymous");
  log.OnWebLoginFail("Timeout");
  log.OnWebLogin();
  log.OnGameServerLogin();
  log.OnSocketError("SocketError 104", "reset");
  log.OnSuccessfulLogin();
  log.OnMainView();
  log.OnSocketError("SocketError 104", "reset");
  log.OnInteractive();
  EXPECT_THAT(Posted(),
              ElementsAre("game_launch 1 - - - - - new", "login_screen 2 1.5 - - - - new",
                          "login_click 3 1.5 Anonymous - - - new",
                          "vendor_login 4 1.5 -  error Failure new",
                          "vendor_login 4 1.5 - Anonymous success - new",
                          "web_server_login 5 1.5 - - error Timeout new",
                          "web_server_login 5 1.5 - - success - new",
                          "game_server_login 6 1.5 - - success - new",
                          "socket_error - 1.5 - - SocketError 104 reset new",
                          "login_time 8 1.5 - - 1.5 - new", "lobby_seen 7 1.5 - - - - new"));
}

TEST_F(SumoLogicTrackerTest, EveryEntrySaysWhenAndOnWhichDevice) {
  struct Phone final : Qorvel::Core::Platform::DeviceInfoBase {
    std::string OperatingSystem() const override { return "Android 15"; }
    std::string DeviceModel() const override { return "Phone 5"; }
    std::string ConnectionType() const override { return "wifi"; }
    std::string DeviceUniqueIdentifier() const override { return "installation 1"; }
  };
  // A second tracker with its own device. It posts through the same current web service, so its
  // request is found in the fixture's `http`.
  SumoLogicTracker tracker("https://logs.example/s3cret", std::make_shared<Phone>());
  tracker.OnAppStarted();
  EXPECT_THAT(http->Requests().back().body,
              AllOf(HasSubstr(R"("ts":"01/01/2026 00:00:00")"), HasSubstr(R"("os":"Android 15")"),
                    HasSubstr(R"("device_name":"Phone 5")"), HasSubstr(R"("conn":"wifi")"),
                    HasSubstr(R"("device_id":"installation 1")")));
}

// The second OnAppStarted stands for the next launch: it reads the preference that
// OnApplicationQuit has just stored. The clock isn't advanced, so both entries have no elapsed
// time.
TEST_F(SumoLogicTrackerTest, APlayerIsNewUntilTheGameWasQuitOnce) {
  log.OnAppStarted();
  log.OnApplicationQuit();
  log.OnAppStarted();
  EXPECT_THAT(Posted(),
              ElementsAre("game_launch 1 - - - - - new", "game_launch 1 - - - - - existing"));
}

}  // namespace
}  // namespace Glintara::Tracking
