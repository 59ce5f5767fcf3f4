/*
 * Checks the telemetry adapter by what finally leaves the fixture: the last body sent, or the list
 * of events. Each test makes calls, lets simulated time pass so that the batches go out, and then
 * reads the result. The account is set through a context shared with the adapter's account flow.
 */
#include "framework/adapters/track_system.h"

#include "telemetry/track_fixture.h"

namespace Qtr::Tracking {
namespace {

using namespace std::chrono_literals;
using Qorvel::Authentication::AccountDetails;
using Qorvel::Authentication::AuthenticationFlow;
using Qorvel::Authentication::AuthenticationFlowContext;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using testing::HasSubstr;

class TrackSystemTest : public Qorvel::Qdk::Services::Track::TrackFixture {
 protected:
  TrackSystemTest() {
    Launch();
    SignIn();
    service->InitializeAppLoadId("test", false);
    // Lets the events of launch and sign-in leave first, so that a later `last_body` belongs to
    // the test's own calls.
    Run(6s);
    tracking.emplace(
        "77", [] { return "session 1"; }, service, std::make_shared<AuthenticationFlow>(accounts),
        main_thread->GenerateHeartBeat(), phone);
  }

  // Shared with the flow inside `tracking`, so an account assigned here is what LogAssociate sees.
  const std::shared_ptr<AuthenticationFlowContext> accounts =
      std::make_shared<AuthenticationFlowContext>();
  // Optional because it is built in the constructor's body, after the launch and the sign-in.
  std::optional<TrackSystem> tracking;
};

TEST_F(TrackSystemTest, EventsAreCountsWithoutTheirEmptyTexts) {
  tracking->Track({.Counter = "game_end", .Kingdom = "classic", .Genus = "0:-1"});
  Run(6s);
  // The phylum, class and family were left empty and don't appear at all, while the value is sent
  // even though it is 0.
  EXPECT_THAT(last_body, HasSubstr(R"("value":0,"kingdom":"classic","genus":"0:-1","appLoadId")"));
}

TEST_F(TrackSystemTest, SaysWhichUserPlaysOnThisDevice) {
  // No account is set yet, so this call returns before it logs anything.
  tracking->LogAssociate(101);
  AccountDetails account;
  account.GameAccount.PlayerId = Qorvel::Qdk::Services::Common::Pid(3000101);
  // The numbers are the networks as sent: 24 for no method, 54 for Apple and 1 for Facebook. The
  // last case lists Apple first and still expects Facebook.
  for (const auto& [methods, network] :
       std::vector<std::pair<std::vector<AuthenticationMethod>, std::string>>{
           {{}, "24"},
           {{AuthenticationMethod::SignInWithApple}, "54"},
           {{AuthenticationMethod::SignInWithApple, AuthenticationMethod::Facebook}, "1"}}) {
    account.QisToken.AuthenticationContexts = methods;
    accounts->Account = account;
    tracking->LogAssociate(101);
    Run(6s);
    EXPECT_THAT(last_body, HasSubstr(R"("value2":)" + network +
                                     R"(,"value3":101,"value4":"phone 1","qid":3000101)"));
  }
}

TEST_F(TrackSystemTest, PingsOnceInFiveMinutesHoweverOftenThePlayerLogsIn) {
  tracking->StartPingLog();
  Run(10s);
  tracking->StartPingLog();
  Run(610s);
  const auto pings = std::ranges::count_if(
      events, [](const auto& event) { return event.GetString("counter") == "ping"; });
  // Counted from the first start, pings come at 0 s, at 10 s with the restart, then at 310 s and
  // 610 s. The run ends at 620 s, before the next one.
  EXPECT_EQ(pings, 4);
  EXPECT_EQ(events.back().GetString("family"), "session 1");
}

}  // namespace
}  // namespace Qtr::Tracking
