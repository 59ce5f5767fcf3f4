#include "analytics/acquisition/ua_tracker.h"

#include "engine/device/local_attribution.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Metrics::UserAcquisition {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

class UATrackerTest : public Qdk::Services::Track::TrackFixture {
 protected:
  UATrackerTest() { Launch(); }

  /// A new launch of the game.
  void Start(const std::string& version = "1.2") {
    partner = std::make_shared<Engine::LocalAttribution>();
    tracker = std::make_shared<UATracker>(
        UATracker::Parts{
            .Partner = partner,
            .Telemetry = service,
            .Client = client,
            .Experiments = std::make_shared<Qdk::Services::KVQ::KVQService>(client, phone),
            .Device = phone,
            .Preferences = preferences},
        Core::QdkSettings{"5000001", version}, "s3cret");
    asked.clear();
    start = main.clock.RealTime();
  }
  void LogIn() {
    SignIn();
    tracker->StartTrackingSession();
    tracker->Enable();
  }

  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    if (!request.url.ends_with("/assignments")) return TrackFixture::Answer(request);
    asked.push_back((main.clock.RealTime() - start).count());
    if (is_slow) return silence.Task();
    return Engine::Task<Engine::HttpResponse>::Done(SwitchAnswer());
  }
  Engine::HttpResponse SwitchAnswer() const {
    if (partner_switch.empty()) return {.status = 500, .body = "{}"};
    return {.status = 200,
            .body = R"({"data":[{"experiment":"all_games_mmp_config","variant":"v",)"
                    R"("variables":{"appsflyer_enabled":")" +
                    partner_switch + R"("}}]})"};
  }

  std::shared_ptr<Engine::LocalAttribution> partner;
  std::shared_ptr<UATracker> tracker;
  /// What the experiment says. When empty, it can't be asked.
  std::string partner_switch = "True";
  bool is_slow = false;
  Engine::Seconds start{0};
  std::vector<double> asked;
};

TEST_F(UATrackerTest, StartsThePartnerOnceAndInOrder) {
  Start();
  SignIn();
  tracker->TrackLogin();
  tracker->StartTrackingSession();
  tracker->OnLeveledUp("5");
  Run(10s);
  EXPECT_THAT(partner->Events(), IsEmpty());
  tracker->Enable();
  Run(6s);
  EXPECT_THAT(partner->Names(), ElementsAre("start", "af_login", "af_level_achieved", "af_dau",
                                            "appsflyer_device_tracking", "af_app_open"));
  EXPECT_THAT(events, Contains(testing::ResultOf(
                          [](const JsonObject& event) { return event.GetString("value4"); },
                          "local-device")));
  tracker->Enable();
  tracker->StartTrackingSession();
  Run(6s);
  EXPECT_THAT(partner->Events(), SizeIs(6));

  Start("1.3");
  LogIn();
  EXPECT_EQ(partner->Names().back(), "af_update");
}

TEST_F(UATrackerTest, PurchasesComeWithPriceAndPlayer) {
  Start();
  client->SetSession(Player(30'000'000'007));
  tracker->StartTrackingSession();
  tracker->Enable();
  const auto before = partner->Events().size();
  Payments::CompletedPurchase purchase{.TransactionId = "GPA.1"};
  tracker->TrackPurchase(purchase);
  purchase.Item.emplace().Currency = "EUR";
  tracker->TrackPurchase(purchase);
  EXPECT_THAT(partner->Events(), SizeIs(before));
  purchase.Item->PriceAmount = *Core::Util::Decimal::FromDouble(1.09);
  tracker->TrackPurchase(purchase);
  purchase.Item->Currency = "xxx";
  purchase.Item->CatalogInfo.emplace().UsdAmount = *Core::Util::Decimal::FromDouble(0.99);
  tracker->TrackPurchase(purchase);
  tracker->TrackCustomEvent("swap", {{"key0", "row"}});

  ASSERT_THAT(partner->Events(), SizeIs(before + 3));
  auto in_euros = partner->Events()[before];
  const auto& in_dollars = partner->Events()[before + 1];
  const auto& swap = partner->Events()[before + 2];
  EXPECT_EQ(in_euros.values,
            (UATracker::Values{
                {"af_currency", "EUR"}, {"af_revenue", "1.09"}, {"af_receipt_id", "GPA.1"}}));
  EXPECT_EQ(in_dollars.values.at("af_currency"), "USD");
  EXPECT_EQ(in_dollars.values.at("af_revenue"), "0.99");
  EXPECT_NE(in_dollars.details.at("dedup_id"), in_euros.details["dedup_id"]);
  in_euros.details.erase("dedup_id");
  in_euros.details.erase("app_load_id");
  EXPECT_EQ(in_euros.user_id, "30000000007");
  EXPECT_EQ(in_euros.details, (UATracker::Values{{"client_id", "3"},
                                                 {"environment", "Sandbox"},
                                                 {"game_id", "5000001"},
                                                 {"player_id", "30000000007"},
                                                 {"qid", "30000000007"},
                                                 {"transaction_id", "GPA.1"},
                                                 {"ua_sdk", "7.0.1"}}));
  EXPECT_FALSE(swap.details.contains("transaction_id"));
}

TEST_F(UATrackerTest, AnExperimentCanSwitchThePartnerOff) {
  const auto is_on = [&](const char* said) {
    partner_switch = said;
    Start();
    LogIn();
    Run(10s);
    return !partner->Events().empty();
  };
  EXPECT_TRUE(is_on(""));
  EXPECT_THAT(asked, ElementsAre(0, 1, 3, 7));
  EXPECT_FALSE(is_on("fAlSe"));
  tracker->TrackAppOpen();
  EXPECT_THAT(partner->Events(), IsEmpty());
  EXPECT_FALSE(is_on("")) << "what it said last counts";
  EXPECT_TRUE(is_on("True"));
  EXPECT_THAT(asked, ElementsAre(0));
  EXPECT_TRUE(is_on(""));
}

TEST_F(UATrackerTest, AnUpdateIsNoNewsOnceThePartnerIsBack) {
  for (const auto& [version, said] :
       {std::pair("1.2", "True"), {"1.3", "False"}, {"1.3", "True"}}) {
    partner_switch = said;
    Start(version);
    LogIn();
    EXPECT_THAT(partner->Names(), Not(Contains("af_update")));
  }
}

TEST_F(UATrackerTest, AnAnswerAfterTheEndDoesNothing) {
  is_slow = true;
  Start();
  LogIn();
  tracker->Dispose();
  silence.SetResult(SwitchAnswer());
  Run(10s);
  EXPECT_THAT(partner->Events(), IsEmpty());
  EXPECT_THAT(asked, SizeIs(1));
}

TEST_F(UATrackerTest, HoldsFiveHundredAndOneEventsBack) {
  Start();
  for (int i = 0; i < 1000; ++i) tracker->OnLeveledUp(Core::ToText(i));
  LogIn();
  EXPECT_EQ(std::ranges::count(partner->Names(), "af_level_achieved"), 501);
}

}  // namespace
}  // namespace Qorvel::Metrics::UserAcquisition
