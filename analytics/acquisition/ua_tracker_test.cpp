/*
 * Runs the tracker against a local attribution library that records what it hears, with the
 * experiment's answers made up by the fixture. Start stands for a launch: it builds a new tracker
 * and a new library but keeps the preferences, so a test can launch several times and see what was
 * remembered. LogIn then meets both conditions for starting the partner. Tests change the
 * settings, the device or the experiment's answer before Start or LogIn, and read the outcome from
 * the library's events or from Heard.
 */
#include "analytics/acquisition/ua_tracker.h"

#include "core/dispatchers/time_util.h"
#include "engine/device/local_attribution.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Metrics::UserAcquisition {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

class UATrackerTest : public Qdk::Services::Track::TrackFixture {
 protected:
  // Divided by 10'000'000'000 this gives 3, a kind that IsValidQID accepts.
  static constexpr std::int64_t Account = 30'000'000'007;
  static constexpr auto On = R"({"appsflyer_enabled":"True"})";
  // The odd mixture of cases shows that the value is read without regard to case.
  static constexpr auto Off = R"({"appsflyer_enabled":"fAlSe"})";

  UATrackerTest() { Launch(); }

  /// A new launch of the game.
  void Start(const std::string& version = "1.2") {
    settings.GameBundleVersion = version;
    partner = std::make_shared<Engine::LocalAttribution>();
    heard = 0;
    tracker = std::make_shared<UATracker>(
        UATracker::Parts{
            .Partner = std::make_shared<Partner>(
                Partner::Parts{
                    .Library = partner, .Telemetry = service, .Client = client, .Device = device},
                settings),
            .Experiments = std::make_shared<Qdk::Services::KVQ::KVQService>(client, phone),
            .Preferences = preferences},
        settings);
    // Times in `asked` count from this launch, so those of an earlier one must go.
    asked.clear();
    start = main.clock.RealTime();
  }
  void LogIn() {
    SignIn();
    tracker->StartTrackingSession();
    tracker->Enable();
  }

  // Notes when the experiment is asked, in seconds since the launch, and leaves other requests to
  // the base fixture. While is_slow is set, the answer stays out until the test gives `silence` a
  // result.
  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    if (!request.url.ends_with("/assignments")) return TrackFixture::Answer(request);
    asked.push_back((main.clock.RealTime() - start).count());
    if (is_slow) return silence.Task();
    return Engine::Task<Engine::HttpResponse>::Done(SwitchAnswer());
  }
  Engine::HttpResponse SwitchAnswer() const {
    if (switches.empty()) return {.status = 500, .body = "{}"};
    return {.status = 200,
            .body = R"({"data":[{"experiment":"all_games_mmp_config","variant":"v","variables":)" +
                    switches + "}]}"};
  }

  /// What the partner has heard since the last call.
  std::vector<std::string> Heard() {
    auto names = partner->Names();
    // The exchange hands out the old count and stores the new one. With 4 names heard before and 6
    // now, the first 4 are erased, 2 are returned, and the next call starts from 6.
    names.erase(names.begin(), names.begin() + std::exchange(heard, std::ssize(names)));
    return names;
  }

  std::shared_ptr<Core::Platform::DeviceInfoBase> device = phone;
  UATrackerSettings settings{.DevKey = "s3cret", .AppId = "com.glintara", .GameID = "5000001"};
  std::shared_ptr<Engine::LocalAttribution> partner;
  std::ptrdiff_t heard = 0;
  std::shared_ptr<UATracker> tracker;
  /// What the experiment says. When empty, it can't be asked.
  std::string switches = On;
  bool is_slow = false;
  Engine::Seconds start{0};
  std::vector<double> asked;
};

// The login and the level are reported before Enable, so they have to wait, and they come out in
// their old order between "start" and the events of the start itself.
TEST_F(UATrackerTest, StartsThePartnerOnceAndInOrder) {
  Start();
  SignIn();
  tracker->TrackLogin();
  tracker->StartTrackingSession();
  tracker->OnLeveledUp("5");
  Run(10s);
  EXPECT_THAT(partner->Events(), IsEmpty());
  // Taken after the ten seconds of waiting, so the time in af_dau must be that of the start and
  // not that of the launch.
  const std::string now = Core::ToText(Core::Util::TimeUtil::CurrentTimestamp());
  tracker->Enable();
  Run(6s);
  EXPECT_THAT(partner->Names(), ElementsAre("start", "af_login", "af_level_achieved", "af_dau",
                                            "appsflyer_device_tracking", "af_app_open"));
  EXPECT_EQ(partner->Events()[0].values,
            (UATracker::Values{{"key", "s3cret"}, {"app_id", "com.glintara"}}));
  EXPECT_EQ(partner->Events()[3].values, (UATracker::Values{{"client_device_ts", now}}));
  EXPECT_THAT(events, Contains(testing::ResultOf(
                          [](const JsonObject& event) { return event.GetString("value4"); },
                          "local-device")));
  // The tracker has left Waiting, so meeting the conditions again adds nothing to the six events.
  tracker->Enable();
  tracker->StartTrackingSession();
  Run(6s);
  EXPECT_THAT(partner->Events(), SizeIs(6));

  // The preferences still hold 1.2 from the launch before, so 1.3 counts as an update. It is
  // reported after the opening of the game, hence the last name.
  Start("1.3");
  LogIn();
  EXPECT_EQ(partner->Names().back(), "af_update");
}

// The advertising id goes first, then the Android id, then the id of the installation. The text
// "Unknown" counts as having none, so each step of the test takes one id away and expects the
// next.
TEST_F(UATrackerTest, TelemetryHearsWhichDeviceThePartnerKnows) {
  struct Phone final : Core::Platform::DeviceInfoBase {
    std::string DeviceUniqueIdentifier() const override { return "installation 1"; }
    std::string AndroidId() const override { return android_id; }
    std::string GoogleAdvertisingId() const override { return advertising_id; }
    std::string android_id = "android 1";
    std::string advertising_id = "advertising 1";
  };
  // Kept under its own type as well as in `device`, so that the ids can be changed between
  // launches.
  const auto known = std::make_shared<Phone>();
  device = known;
  const auto told = [&] {
    Start();
    LogIn();
    Run(6s);
    std::string text;
    // Takes the events out of the fixture, so the next launch is judged by its own telemetry
    // alone.
    for (const auto& event : std::exchange(events, {})) {
      if (event.GetString("value4") != partner->DeviceId()) continue;
      text += event.GetString("family") + ' ' + event.GetString("value1") + " has version " +
              event.GetString("genus");
    }
    return text;
  };
  EXPECT_EQ(told(), "gpsadid advertising 1 has version 1.2");
  known->advertising_id = "Unknown";
  EXPECT_EQ(told(), "aid android 1 has version 1.2");
  known->android_id = "Unknown";
  EXPECT_EQ(told(), "duid installation 1 has version 1.2");
}

TEST_F(UATrackerTest, GamesHearOfLinksAndDevelopersOfEvents) {
  std::vector<std::string> links;
  std::vector<std::string> log;
  // Set before Start, which gives the settings to the partner and the tracker.
  settings.DeeplinkEventHandler = [&](const std::string& link) { links.push_back(link); };
  settings.IsDebug = true;
  const auto reading =
      Engine::Console::Listen([&](const auto& message) { log.push_back(message.text); });
  Start();
  LogIn();
  partner->Follow("glintara://gift");
  EXPECT_THAT(links, ElementsAre("glintara://gift"));
  EXPECT_THAT(log, Contains("The attribution partner hears: af_app_open"));
}

TEST_F(UATrackerTest, WhoIsOffHearsNothingAndIsBackAtOnce) {
  Start();
  client->SetSession(Player(Account));
  EXPECT_TRUE(tracker->TrackLogin());
  EXPECT_TRUE(tracker->Disable());
  // While the tracker is off, a report is refused and not held back for later.
  EXPECT_FALSE(tracker->OnLeveledUp("5"));
  EXPECT_FALSE(tracker->HasEventDefinition("swap"));
  EXPECT_TRUE(tracker->Enable());
  // The login was waiting when Disable came, so it is missing here. Enable after Disable brings
  // the partner back before the session has begun, but the opening of the game is reported by the
  // tracker's own start, which still needs the session.
  EXPECT_THAT(Heard(), ElementsAre("start", "af_dau", "appsflyer_device_tracking"));
  tracker->StartTrackingSession();
  EXPECT_THAT(Heard(), ElementsAre("af_app_open"));

  tracker->Disable();
  EXPECT_FALSE(tracker->OnApplicationResumed());
  tracker->Enable();
  // The tracker is already Started, so this level goes out at once and the opening isn't repeated.
  EXPECT_TRUE(tracker->OnLeveledUp("6"));
  EXPECT_THAT(Heard(), ElementsAre("af_level_achieved"));

  Start();
  for (const char* level : {"7", "8"}) tracker->OnLeveledUp(level);
  // Switches off from within the delivery of the waiting events. Level 7 has just ended, so level
  // 8 is dropped, and the events that would follow at the start don't come either.
  const auto listening = tracker->OnTrackEventEnded([&](const auto&) { tracker->Disable(); });
  LogIn();
  EXPECT_THAT(Heard(), ElementsAre("start", "af_level_achieved"));
}

// The answer finds the tracker disabled, so StartWhenReady goes back to Waiting without starting
// anything. The later Enable runs it again from the top, this time to the end.
TEST_F(UATrackerTest, WhoIsOffWhenTheExperimentAnswersStartsLater) {
  is_slow = true;
  Start();
  LogIn();
  tracker->Disable();
  silence.SetResult(SwitchAnswer());
  EXPECT_THAT(Heard(), IsEmpty());
  tracker->Enable();
  EXPECT_THAT(Heard(), ElementsAre("start", "af_dau", "appsflyer_device_tracking", "af_app_open"));
}

TEST_F(UATrackerTest, EveryEventHasItsDetails) {
  Start();
  client->SetSession(Player(Account));
  tracker->Enable();
  const SessionStartSettings session{.QID = "30000000007",
                                     .GameID = "77",
                                     .Environment = TrackerEnvironment::Production,
                                     .GameBundleVersion = "2.0"};
  // The session's game id, environment and version differ from those in the settings, so the
  // details below show that the session's values win.
  EXPECT_TRUE(tracker->StartTrackingSession(session));
  auto details = partner->Events().back().details;
  // The two ids that can't be known beforehand are taken out, so that the rest can be compared as
  // a whole. The dedup_id must also differ from that of an earlier event.
  EXPECT_NE(details.extract("dedup_id").mapped(), partner->Events()[1].details.at("dedup_id"));
  EXPECT_TRUE(details.extract("app_load_id"));
  EXPECT_EQ(details, (UATracker::Values{{"client_id", "3"},
                                        {"environment", "Production"},
                                        {"game_id", "77"},
                                        {"player_id", "30000000007"},
                                        {"qid", "30000000007"},
                                        {"ua_sdk", "7.0.1"}}));
  EXPECT_EQ(partner->Events().back().user_id, "30000000007");
  // The version comes from the session, not the 1.2 of the settings, because it is replaced before
  // the start saves it.
  EXPECT_EQ(preferences->GetString("UASDK_BundleVersion"), "2.0");

  // 3000 divided by 10'000'000'000 is 0, which isn't a valid kind. The event is still sent: its
  // qid is there without a value, and it names no user.
  client->SetSession(Player(3000));
  tracker->TrackLogin();
  EXPECT_EQ(partner->Events().back().details.at("qid"), std::nullopt);
  EXPECT_EQ(partner->Events().back().user_id, std::nullopt);
}

TEST_F(UATrackerTest, ASessionWithWrongSettingsDoesNotBegin) {
  Start();
  tracker->Enable();
  // The account is of kind 5, which is refused, and the game id is left out. One message has to
  // name both faults and leave out the version, which is given.
  SessionStartSettings session{.QID = "50000000000", .GameBundleVersion = "1.2"};
  EXPECT_FALSE(tracker->StartTrackingSession(session));
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_THAT(session.Check().ErrorMessage.value(),
              testing::AllOf(HasSubstr("IsValidQID(qid)"), HasSubstr("gameId"),
                             Not(HasSubstr("gameBundleVersion"))));
  // The cases sit at the edges of the range. 20000000000 gives 2, the lowest kind allowed, and
  // 99999999999999 gives 9999, the highest, while 100000000000000 gives 10000 and fails.
  // 69999999999 gives 6, which is left out of the range, and 70000000000 gives 7.
  for (const auto& [account, is_valid] : {std::pair("20000000000", true),
                                          {"19999999999", false},
                                          {"49999999999", true},
                                          {"69999999999", false},
                                          {"70000000000", true},
                                          {"99999999999999", true},
                                          {"100000000000000", false},
                                          {"-30000000000", false},
                                          {"mira", false}}) {
    EXPECT_EQ(IsValidQID(account), is_valid) << account;
  }
}

TEST_F(UATrackerTest, EventsComeInThePartnersWords) {
  Start();
  LogIn();
  struct Case {
    bool is_taken;
    const char* name;
    UATracker::Values values;
  };
  // The report is made while the Case is being built, so the last event in the library is already
  // the expected one when this runs.
  const auto expect = [&](const Case& expected) {
    EXPECT_TRUE(expected.is_taken);
    EXPECT_EQ(partner->Events().back().name, expected.name);
    EXPECT_EQ(partner->Events().back().values, expected.values);
  };
  expect({tracker->OnApplicationResumed(), "af_app_open", {{"UASDKVersion", "7.0.1"}}});
  // The tracker's own identifier replaces the "x" of the caller, and the partner's name for it
  // replaces the key. An entry without a translation, such as "stars", keeps its name.
  expect({tracker->OnTutorialCompleted("duel", {{"tutorialIdentifier", "x"}, {"stars", "3"}}),
          "af_tutorial_completion",
          {{"af_tutorial_id", "duel"}, {"stars", "3"}}});
  // This overload skips the checks of currency and revenue, so the event goes out with no currency
  // and a revenue of 0.
  expect({tracker->TrackPurchase("GPA.1"),
          "af_purchase",
          {{"af_currency", {}}, {"af_revenue", "0"}, {"af_receipt_id", "GPA.1"}}});
  expect({tracker->TrackPurchase({.Currency = "EUR", .Revenue = -1.09}),
          "af_purchase",
          {{"af_currency", "EUR"}, {"af_revenue", "-1.09"}}});
  expect({tracker->TrackCustomEvent("PurchaseFailed", {{"newLevel", "5"}}),
          "af_purchase_failed",
          {{"af_level", "5"}}});
  expect({tracker->TrackCustomEvent("Purchase", {{"key0", "row"}}, {"USD", 0.99, "GPA.2"}),
          "af_purchase",
          {{"af_currency", "USD"},
           {"af_revenue", "0.99"},
           {"af_receipt_id", "GPA.2"},
           {"key0", "row"}}});
  EXPECT_EQ(partner->Events().back().details.at("transaction_id"), "GPA.2");
  expect({tracker->TrackCustomEvent("swap", {{"key0", "row"}}), "swap", {{"key0", "row"}}});
  EXPECT_FALSE(partner->Events().back().details.contains("transaction_id"));
  // Empties the list, so that the last expectation covers the three refused reports alone.
  Heard();
  EXPECT_FALSE(tracker->TrackCustomEvent(""));
  EXPECT_FALSE(tracker->TrackPurchase({.Currency = "", .Revenue = 1.09}));
  EXPECT_FALSE(tracker->TrackPurchase({.Currency = "EUR"}));
  EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(UATrackerTest, APurchaseCountsOnceWithItsPriceOrThatOfTheCatalogue) {
  Start();
  LogIn();
  Payments::CompletedPurchase purchase{.TransactionId = "GPA.1"};
  // Without an item there is no price to report. The refusal isn't remembered, so the same
  // transaction can succeed further down.
  EXPECT_FALSE(tracker->TrackPurchase(purchase));
  purchase.Item.emplace().Currency = "EUR";
  // The currency is there, but the price has not been set, and a revenue of zero is refused.
  EXPECT_FALSE(tracker->TrackPurchase(purchase));
  purchase.Item->PriceAmount = *Core::Util::Decimal::FromDouble(1.09);
  EXPECT_TRUE(tracker->TrackPurchase(purchase));
  EXPECT_EQ(partner->Events().back().values,
            (UATracker::Values{
                {"af_currency", "EUR"}, {"af_revenue", "1.09"}, {"af_receipt_id", "GPA.1"}}));
  Heard();
  EXPECT_TRUE(tracker->TrackPurchase(purchase));
  EXPECT_THAT(Heard(), IsEmpty()) << "it counts once";
  purchase.TransactionId = "GPA.2";
  // The code is compared in upper case, so "xxx" means a price unknown to the store as well. The
  // 1.09 euros still in the item give way to the catalogue's 0.99 dollars.
  purchase.Item->Currency = "xxx";
  purchase.Item->CatalogInfo.emplace().UsdAmount = *Core::Util::Decimal::FromDouble(0.99);
  EXPECT_TRUE(tracker->TrackPurchase(purchase));
  EXPECT_EQ(partner->Events().back().values.at("af_currency"), "USD");
  EXPECT_EQ(partner->Events().back().values.at("af_revenue"), "0.99");
}

TEST_F(UATrackerTest, EachEventIsAnnouncedWithItsEnd) {
  Start();
  std::vector<UATrackEventInfo> seen;
  const auto see = [&](const UATrackEventInfo& info) { seen.push_back(info); };
  const auto started = tracker->OnTrackEventStarted(see);
  const auto ended = tracker->OnTrackEventEnded(see);
  tracker->TrackLogin();
  EXPECT_THAT(seen, IsEmpty()) << "it is held back";
  client->SetSession(Player(Account));
  tracker->StartTrackingSession();
  tracker->Enable();
  // Each event is seen twice, at its start and at its end, but "start" isn't announced. Five names
  // heard, "start" among them, make 2 * (5 - 1) = 8. The test stops here if the count is wrong,
  // because the lines below index into the list.
  ASSERT_THAT(seen, SizeIs(2 * (Heard().size() - 1)));
  EXPECT_EQ(seen[0].EventName, "af_login");
  EXPECT_EQ(seen[0].UserData, "30000000007");
  EXPECT_FALSE(seen[0].Success);
  EXPECT_TRUE(seen[1].Success);
  EXPECT_EQ(seen[1].Guid, seen[0].Guid);
  EXPECT_NE(seen[2].Guid, seen[0].Guid);
}

// The order of the launches matters, as each one leaves its answer in the preferences for the
// next.
TEST_F(UATrackerTest, AnExperimentCanSwitchThePartnerOff) {
  const auto is_on = [&](const char* said) {
    switches = said;
    Start();
    LogIn();
    Run(10s);
    return !partner->Events().empty();
  };
  int failures = 0;
  const auto counting = Core::Util::OnAnyError([&](const auto& error) {
    // Adds 1 for each error with the prefix that AskForSwitches gives its failures, and 0 for
    // others.
    failures += error.Message().starts_with("ParseMMPToggleConfigResultFromKVQResults ");
  });
  EXPECT_TRUE(is_on(""));
  // The first question and three retries, with pauses of 1, 2 and 4 seconds. The ten seconds in
  // is_on leave room for all of them. With no answer saved yet, the partner stays on.
  EXPECT_THAT(asked, ElementsAre(0, 1, 3, 7));
  EXPECT_EQ(failures, 4);
  EXPECT_FALSE(is_on(Off));
  // The tracker has let go of its partner, so switching it off and on again brings nothing back.
  tracker->OnApplicationResumed();
  tracker->Disable();
  tracker->Enable();
  EXPECT_THAT(partner->Events(), IsEmpty());
  EXPECT_FALSE(is_on("")) << "what it said last counts";
  // An empty answer is still a successful one. It replaces the saved one that had switched the
  // partner off, which is why the failing launch after it finds the partner on.
  EXPECT_TRUE(is_on("{}")) << "it may say nothing of this partner";
  EXPECT_THAT(asked, ElementsAre(0));
  EXPECT_TRUE(is_on(""));
  preferences->SetString("UA_MMP_Toggle_Config", Off);
  EXPECT_FALSE(is_on("")) << "an earlier version of the game has asked";
}

// The second launch has no partner to tell, but TellOfUpdate saves 1.3 all the same. The third
// finds the same version saved and reports no update.
TEST_F(UATrackerTest, AnUpdateIsNoNewsOnceThePartnerIsBack) {
  for (const auto& [version, said] : {std::pair("1.2", On), {"1.3", Off}, {"1.3", On}}) {
    switches = said;
    Start(version);
    LogIn();
    EXPECT_THAT(partner->Names(), Not(Contains("af_update")));
  }
}

// StartWhenReady is still waiting when the tracker is disposed. Once the answer arrives it sees
// that and returns before starting the partner, and the experiment isn't asked again.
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
  // With a MaxEventQueueSize of 500, 501 of the thousand levels are kept until the start, and the
  // others are lost.
  for (int i = 0; i < 1000; ++i) tracker->OnLeveledUp(Core::ToText(i));
  LogIn();
  EXPECT_EQ(std::ranges::count(partner->Names(), "af_level_achieved"), 501);
}

}  // namespace
}  // namespace Qorvel::Metrics::UserAcquisition
