/*
 * Drives the analytics service through the life of an application, with a clock and a lifecycle
 * that the tests move by hand, and compares what telemetry is told with expected lines of text.
 * The fixture gathers the events. A test empties them with Told(), acts, and then reads what has
 * come since, so the order of these calls matters. Leaving, killing, stopping and reopening come
 * in between, to see what the service remembers. Some tests read a remote log that takes the
 * figures, and the one about refusals reads the reasons that the preconditions give.
 */
#include "analytics/analytics_service.h"

#include <limits>

#include "analytics/analytics_fixture.h"
#include "core/device/release_info.h"
#include "testing/allocations.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using Core::ErrorHandling::Preconditions;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;
using testing::UnorderedElementsAre;

// Adds to the fixture a check that ties the result of Log to what telemetry hears: a taken event
// must be told, and a refused one must leave no trace. Events that a listener keeps from telemetry
// don't fit this helper, because they are taken without being told.
class AnalyticsServiceTest : public AnalyticsFixture {
 protected:
  // Each test gets a fresh fixture and so begins with a service that is already open. A test that
  // needs another version or a remote log has to quit and open again.
  AnalyticsServiceTest() { Open(); }

  /// What telemetry is told of such an event. Nothing when it isn't taken.
  template <class Event>
  std::vector<std::string> Told(const Event& event) {
    // Drops whatever was told before, so that the result belongs to this event alone. The call
    // finds the fixture's version through the using declaration below; without that, this template
    // would hide it.
    Told();
    const bool is_taken = analytics->Log(event);
    auto told = ToldInFull();
    EXPECT_EQ(is_taken, !told.empty());
    return told;
  }
  using AnalyticsFixture::Told;
};

// Three rhythms show in one test: the install is told once, some parts of the profile at each new
// run with a sign-in, and language, demographic and notification again only after a week.
TEST_F(AnalyticsServiceTest, WhoSignsInIsDescribedOnceAWeek) {
  // Signs in and reduces each told line to its kind. A plain count is known by its second word, so
  // "count sku 1" would become "sku".
  const auto profile = [&] {
    SignIn();
    std::vector<std::string> kinds;
    for (const std::string& text : Told()) {
      const auto kind = text.substr(0, text.find(' '));
      if (kind == "count") {
        // "count " is 6 characters long, so the name starts at index 6 and ends before the next
        // space. If no space follows, npos - 6 is still larger than the text, and substr stops at
        // its end.
        kinds.push_back(text.substr(6, text.find(' ', 6) - 6));
      } else if (kind.find('.') == std::string::npos) {
        // Kinds with a dot, such as count.package_version.1.0.1, are left out here; the test of
        // versions looks at those.
        kinds.push_back(kind);
      }
    }
    std::erase(kinds, "session");
    return kinds;
  };
  EXPECT_THAT(profile(), UnorderedElementsAre("install", "visit", "language", "demographic", "sku",
                                              "notification", "associate", "associate", "associate",
                                              "device_name"));
  EXPECT_THAT(profile(), IsEmpty());  // the same device
  Kill();
  // One day after the first sign-in the visit is due again but the weekly parts aren't. With the 6
  // days added further down, 1 + 6 = 7 days have passed, and they return. The install stays away
  // both times, so the device's memory outlasts Kill.
  main.clock.Advance(24h);
  Open();
  EXPECT_THAT(profile(), UnorderedElementsAre("visit", "sku", "associate", "associate", "associate",
                                              "device_name"));
  lifecycle->Pause(true);
  Kill();
  main.clock.Advance(6 * 24h);
  Open();
  EXPECT_THAT(profile(),
              UnorderedElementsAre("visit", "language", "demographic", "sku", "notification",
                                   "associate", "associate", "associate", "device_name"));
}

TEST_F(AnalyticsServiceTest, EachVersionNamesItsPackagesOnce) {
  constexpr auto Engine =
      "count.package_version.1.0.1 count.package_version unknown sdk_3p engine_3d";
  constexpr auto Analytics =
      "count.package_version.1.0.1 count.package_version 6.0.2 csharp qdk Qorvel.Metrics.Analytics";
  // Ends the running application and throws away what that told, then returns only what the given
  // version tells from its opening through its sign-in.
  const auto told_by = [&](const char* version) {
    Quit();
    Told();
    Open(version);
    SignIn();
    return Told();
  };
  // This sign-in already names the packages for the version that the fixture opens by default.
  // Opening 1.2 must therefore not name them again, while 1.3 must.
  SignIn();
  EXPECT_THAT(told_by("1.2"), Not(Contains(Engine)));
  // The expected text is built from the release's own strings, so the test needs no change when
  // those do.
  const Core::ReleaseInfo release;
  EXPECT_THAT(told_by("1.3"),
              IsSupersetOf({std::string(Engine), std::string(Analytics),
                            "count.qdk_release.1.0.0 qdk_release c_sharp " +
                                release.VersionStatString() + ' ' + release.PackageStatString()}));
}

/// The phone may end the game while it is in the background.
TEST_F(AnalyticsServiceTest, WhoLeavesIsHeardOfAtOnce) {
  SignIn();
  // Without this, events left from the sign-in could satisfy the last check on their own.
  Told();
  analytics->Log(LevelUp{"5"});
  lifecycle->Pause(true);
  // No time passes between the pause and this look at the events, so the level must have gone out
  // during the pause itself and not on some later beat.
  EXPECT_THAT(events, Not(IsEmpty()));
}

TEST_F(AnalyticsServiceTest, VisitsAreToldTwiceADay) {
  SignIn();
  // Keeps only the visits, since signing in and coming back tell of other things too.
  const auto visits = [&] {
    auto texts = ToldInFull();
    std::erase_if(texts, [](const auto& text) { return !text.starts_with("visit"); });
    return texts;
  };
  EXPECT_THAT(visits(), ElementsAre("visit QisGameAccount False"));
  analytics->OnStartInteractive();
  // An absence that is too short doesn't start the count anew: 11h + 1h make the 12h after which
  // the next visit is told.
  LeaveFor(11h);
  EXPECT_THAT(visits(), IsEmpty());
  LeaveFor(1h);
  EXPECT_THAT(visits(), ElementsAre("visit QisGameAccount True"));
}

TEST_F(AnalyticsServiceTest, EachStepOfTheGameBeginsANewAppLoad) {
  SignIn();
  // Holds each id seen so far. The insertion fails for a known id, so every step is compared with
  // all the earlier ones and not just with the last. The id is dereferenced after the stop as
  // well, so it has to exist even then.
  std::set<std::int64_t> ids{*service->CurrentAppLoadId()};
  const auto expect_new = [&](const char* step) {
    EXPECT_TRUE(ids.insert(*service->CurrentAppLoadId()).second) << step;
  };
  analytics->OnStartInteractive();
  expect_new("play");
  analytics->OnStopInteractive();
  expect_new("wait");
  analytics->OnRenewSession(false);
  expect_new("another session");
  lifecycle->Pause(true);
  expect_new("pause");
  lifecycle->Pause(false);
  expect_new("come back");
  analytics->OnCrash("");
  expect_new("crash");
  lifecycle->Stop();
  expect_new("stop");
}

TEST_F(AnalyticsServiceTest, WaitsOfPlayersAreMeasuredWithoutTheirAbsence) {
  SignIn();
  Told();
  // Ends the wait by starting play, and returns the load time told for it, or an empty string if
  // none was.
  const auto wait = [&] {
    analytics->OnStartInteractive("lobby");
    for (const std::string& text : Told()) {
      if (text.find(" load_time ") != std::string::npos) return text;
    }
    return std::string();
  };
  Kill();
  Open();
  // The 60s of absence don't count: 2s + 0.5s = 2.5s, told as 2. Further down 3.5s are told as 4,
  // so halves go to the even number.
  main.clock.Advance(2s);
  LeaveFor(60s);
  main.clock.Advance(500ms);
  SignIn();
  EXPECT_EQ(wait(), "count performance 2 load_time load_screen total_time cold_boot 1.2");
  std::string place;
  const auto listening =
      analytics->Hooks().On<FrameTime>([&](const auto& frame) { place = frame.Place.UserData; });
  // Play already goes on, so this call begins no new wait and doesn't change the place either. The
  // next frame still carries "lobby".
  analytics->OnStartInteractive("shop");  // nobody has waited
  analytics->TrackFrameTime(16);
  EXPECT_EQ(place, "lobby");
  analytics->OnStopInteractive();
  main.clock.Advance(3.5s);
  EXPECT_EQ(wait(), "count performance 4 load_time load_screen total_time phase_transition 1.2");
  // Coming back begins a wait by itself, without OnStopInteractive. Only the second after the
  // return is measured, and the kind is after_resume instead of phase_transition.
  LeaveFor(60s);
  main.clock.Advance(1s);
  EXPECT_EQ(wait(), "count performance 1 load_time load_screen total_time after_resume 1.2");
  analytics->OnStopInteractive();
  lifecycle->Stop();
  // The minute between stop and start belongs to no run. The load after a new start counts from
  // there, which gives 3, and is a cold boot again.
  main.clock.Advance(60s);
  lifecycle->Start();
  main.clock.Advance(3s);
  EXPECT_EQ(wait(), "count performance 3 load_time load_screen total_time cold_boot 1.2");
}

TEST_F(AnalyticsServiceTest, TellsWhatPlayersDo) {
  SignIn();
  SuccessfulPurchase purchase;
  purchase.TransactionId = "GPA.1";
  purchase.LocalCurrency = "EUR";
  purchase.GameCurrency = "coins";
  purchase.PriceInLocalCurrency = 1.09;
  purchase.AmountOfGameCurrencyPurchased = 500;
  purchase.PriceInUsd = 0.99;
  EXPECT_THAT(Told(purchase), ElementsAre("payment 500 coins android GPA.1 1"));
  // The currency code must be in capitals; the purchase is otherwise the one just taken.
  purchase.LocalCurrency = "eur";
  EXPECT_THAT(Told(purchase), IsEmpty());

  EXPECT_THAT(Told(LevelUp{"5"}), ElementsAre("level 5"));
  // A level that is no number is still taken, and told as -1. Only an empty one is refused.
  EXPECT_THAT(Told(LevelUp{"five"}), ElementsAre("level -1"));
  EXPECT_THAT(Told(LevelUp{}), IsEmpty());
  EXPECT_THAT(Told(FtueCompleted{}), ElementsAre("count game_actions 1 FTUEComplete"));
  EXPECT_THAT(Told(TutorialCompleted{"first duel"}),
              ElementsAre("count game_actions 1 TutorialComplete first duel"));
  EXPECT_THAT(Told(UserRegistered{.Snid = Core::Util::Snid::Facebook}),
              ElementsAre("count game_actions 1 Registration Facebook"));
  // Names are trimmed and blank ones leave no trace.
  EXPECT_THAT(Told(Analytics::Count{"win", 3, {"  ", " ice "}}), ElementsAre("count win 3 ice"));
  EXPECT_THAT(Told(GameAction{"swap", 1, {"row"}}), ElementsAre("count game_actions 1 swap row"));
  EXPECT_THAT(
      Told(GameLanguage{"fr_FR"}),
      UnorderedElementsAre("language fr_FR True game_locale", "count locale 1 fr_FR game_ui_lang",
                           "count.game_locale.1.0.0 locale fr_FR game_ui_lang"));
  LocalNotification reminder{.TemplateName = "come back", .NotificationId = "7"};
  // A reminder is scheduled unless its State says otherwise, and scheduling needs a delivery time
  // in the future. The same reminder is taken once it has one.
  EXPECT_THAT(Told(reminder), IsEmpty());
  reminder.DeliveryTime = main.clock.UtcNow() + 24h;
  EXPECT_THAT(Told(reminder),
              ElementsAre("message local_notif c:scheduled 3000 [ 3000 ] game_client come back|7"));
  reminder.State = LocalNotification::EState::Canceled;
  EXPECT_THAT(Told(reminder),
              ElementsAre("message local_notif d:canceled 3000 [ 3000 ] game_client come back|7"));
  reminder.State = LocalNotification::EState::Clicked;
  EXPECT_THAT(Told(reminder),
              ElementsAre("messageClick local_notif click 3000 game_client come back|7"));
  EXPECT_THAT(Told(PushNotificationClicked{"gift 1"}),
              ElementsAre("messageClickSendKey gift 1 click"));
}

TEST_F(AnalyticsServiceTest, TellsWhatIsEarnedAndSpent) {
  using enum GameEconomyAction::EGameEconomy;
  SignIn();
  Told();
  // Gives the amounts of both events that one action causes, each closed by a slash, or an empty
  // string when it is refused. Keys without a value are skipped, so a figure's position in the
  // text doesn't tell its key.
  const auto told = [&](const GameEconomyAction& action) {
    std::string text;
    if (!analytics->Log(action)) return text;
    // Lets the gathered events go out before they are read; the exchange then leaves none for the
    // next action.
    Run(6s);
    for (const auto& event : std::exchange(events, {})) {
      for (const char* key : {"currencyFlow", "kingdom", "phylum", "genus", "amount1", "amount2",
                              "amount3", "amount4", "currency3", "currency4"}) {
        if (const auto part = event.GetString(key); !part.empty()) text += part + ' ';
      }
      text += "/ ";
    }
    return text;
  };
  // The first event ends in the balance before and after, where before is the balance after less
  // the amount: 150 - (-50) = 200. The second splits the amount into its paid and free parts, here
  // 0 and -50, and alone names the feature.
  EXPECT_EQ(told({"coins", " shop/ice@summer ", Free, -50, 150}),
            "free shop ice -50 0 0 200 150 / free_spend shop ice @summer -50 0 -50 / ");
  EXPECT_EQ(told({"coins", "gift", Paid, 20, 70}),
            "paid gift 20 50 70 50 70 / paid_credit gift 20 20 0 / ");
  // Of the 100 spent, 30 were paid, so the free part is -100 - (-30) = -70. The balance before is
  // 20 + 100 = 120.
  EXPECT_EQ(told({"coins", "shop", MixedSpend, -100, 20, -30}),
            "mixed shop -100 -30 30 0 120 20 / mixed_spend shop -100 -30 -70 / ");
  // Each action breaks one rule: no category, two features, a backslash, no currency, a negative
  // balance, a paid part outside a mixed spend, a mixed spend without one, and an infinite amount.
  for (const GameEconomyAction& wrong :
       {GameEconomyAction{"coins", "@summer", Free, 1, 1},
        GameEconomyAction{"coins", "a@b@c", Free, 1, 1},
        GameEconomyAction{"coins", "a\\b", Free, 1, 1}, GameEconomyAction{"", "a", Free, 1, 1},
        GameEconomyAction{"coins", "a", Free, 1, -1},
        GameEconomyAction{"coins", "a", Free, 1, 1, 1},
        GameEconomyAction{"coins", "a", MixedSpend, 1, 1},
        GameEconomyAction{"coins", "a", Free, std::numeric_limits<double>::infinity(), 1}}) {
    EXPECT_EQ(told(wrong), "") << wrong.CategoryAndFeaturePath;
  }
}

TEST_F(AnalyticsServiceTest, ListenersHearOfEverythingAndDecideWhatIsTold) {
  SignIn();
  Told();
  std::vector<std::string> levels;
  Engine::Lifetime listening;
  listening += analytics->Hooks().On<LevelUp>([&](const auto& up) { levels.push_back(up.Level); });
  // The answer decides only about telemetry. Log still returns true for level 4 and raises it to
  // the listeners, so they hear three levels while two are told.
  listening += analytics->Hooks().OnAsked<LevelUp>(
      [](const LevelUp& up, bool& is_told) { is_told = up.Level != "4"; });
  for (const char* level : {"3", "4", "5"}) EXPECT_TRUE(analytics->Log(LevelUp{level}));
  EXPECT_THAT(Told(), ElementsAre("level", "level"));
  EXPECT_THAT(levels, ElementsAre("3", "4", "5"));
  lifecycle->Stop();
  // After the stop there is no session id, and Log refuses events without one.
  EXPECT_FALSE(analytics->Log(LevelUp{"6"}));
}

TEST_F(AnalyticsServiceTest, TimesThatCannotBeAreNotHeardOf) {
  SignIn();
  Told();
  int heard = 0;
  Engine::Lifetime listening;
  listening += analytics->Hooks().On<FrameTime>([&](const auto&) { ++heard; });
  listening += analytics->Hooks().On<RecordedEvent>([&](const auto&) { ++heard; });
  main.clock.Advance(60s);
  // Negative, huge, infinite and undefined times are tried both as frames and as events. Neither
  // listeners nor telemetry may hear of them.
  for (const double nonsense : {-1.0, 1e300, std::numeric_limits<double>::infinity(),
                                std::numeric_limits<double>::quiet_NaN()}) {
    analytics->TrackFrameTime(nonsense);
    analytics->GetActivities().AddEvent("load", "", nonsense * 1ms);
  }
  EXPECT_EQ(heard, 0);
  EXPECT_THAT(Told(), IsEmpty());
  // An ordinary frame of 20ms is heard of, so the silence above isn't due to listeners that don't
  // work.
  lifecycle->Update(0.02f);
  EXPECT_EQ(heard, 1);
}

TEST_F(AnalyticsServiceTest, AMillionFramesNeedNoMemoryAfterTheFirst) {
  analytics->SetPlace({GamePhase::InGame, "77:High:420:320"});
  // The first frame at a place may allocate, so the count is taken after it. The clock stands
  // still during the loop, and the frame times run from 0 to 29ms again and again.
  analytics->TrackFrameTime(16);
  const auto before = Testing::Allocations();
  for (int i = 0; i < 1'000'000; ++i) analytics->TrackFrameTime(i % 30);
  EXPECT_EQ(Testing::Allocations(), before);
}

/// A remote log that keeps the metrics that it is told.
class RemoteLog final : public Qdk::Services::Log::LogServiceBase {
 public:
  using LogResult = Qdk::Services::Log::LogResult;
  using LogBatchResult = Qdk::Services::Log::LogBatchResult;
  using LogEntry = Qdk::Services::Log::LogEntry;
  using Metric = Qdk::Services::Log::PerformanceMetric;

  Engine::Task<LogResult> Log(LogEntry) override { return Engine::Task<LogResult>::Cancelled(); }
  Engine::Task<LogBatchResult> Log(std::vector<LogEntry>, Core::JsonUtil::JsonObject) override {
    return Engine::Task<LogBatchResult>::Cancelled();
  }
  Engine::Task<LogResult> LogPerformance(Metric metric) override {
    // The metric is kept before the cancelled task is returned, so the tests see what was sent
    // although no logging ever succeeds here.
    metrics.push_back(std::move(metric));
    return Log(LogEntry());
  }
  Engine::Task<LogBatchResult> LogPerformance(std::vector<Metric> batch) override {
    metrics.insert(metrics.end(), batch.begin(), batch.end());
    return Log({}, {});
  }

  // In the order of arrival, whether sent singly or in a batch, so that tests can pick metrics by
  // index.
  std::vector<Metric> metrics;
};

TEST_F(AnalyticsServiceTest, GamesWithARemoteLogHaveTheirFiguresThere) {
  const auto remote = std::make_shared<RemoteLog>();
  // The service takes its log when it is constructed and keeps it for good. The one opened by the
  // constructor has none, so it has to be replaced.
  log = std::make_shared<MetricsLog>(remote, phone, Core::QdkSettings{"5000001", "1.2"});
  Quit();
  Open();
  SignIn();
  analytics->SetPlace({GamePhase::InGame, "High"});
  main.clock.Advance(60s);
  analytics->TrackFrameTime(20);
  analytics->GetActivities().AddEvent("load", "board", 2s);
  analytics->GetActivities().EndFlow(analytics->GetActivities().BeginFlow("buy"),
                                     CodeFlow::EState::Success);
  analytics->OnStartInteractive("lobby");
  analytics->OnCrash("", "1.1");
  std::vector<std::string> told;
  for (const auto& [name, values] : remote->metrics) {
    std::string& text = told.emplace_back(name);
    for (const char* key : {"category", "gamePhase", "frameTime", "loadTime", "sessionDuration"}) {
      if (const auto part = values.GetString(key); !part.empty()) text += ' ' + part;
    }
  }
  // Stops the test here if the number differs, since the lines below read by index.
  ASSERT_EQ(told.size(), 15U);
  EXPECT_EQ(told[0], "analytics_performance fps_average InGame-High 20");
  // What the event was about joins the place, as in InGame-High-board, and its 2s are given as
  // 2000 milliseconds.
  EXPECT_EQ(told[7], "analytics_performance event_load_p50 InGame-High-board 2000");
  EXPECT_EQ(told[12], "analytics_performance codeFlow_buy_Success_ InGame-High 1");
  // OnStartInteractive has replaced "High" by "lobby" in the place but kept the phase. Both the
  // load and the session have lasted the 60s since the opening.
  EXPECT_EQ(told[13], "analytics_load_time cold_boot InGame-lobby 60");
  EXPECT_EQ(told[14], "analytics_crash crash InGame-lobby 60");
  EXPECT_EQ(remote->metrics[14].Values.GetString("appVersion"), "1.1");
  for (const std::string& text : Told()) {
    EXPECT_EQ(text.find("count performance"), std::string::npos);
    EXPECT_EQ(text.find("count crash"), std::string::npos);
  }
}

TEST_F(AnalyticsServiceTest, MetricsAreSentWithoutWhatMakesNoSense) {
  const auto remote = std::make_shared<RemoteLog>();
  const MetricsLog metrics(remote, phone, {"5000001", "1.2"}, 5);
  const MetricsLog::Origin lobby{"InMainMenu", "session"};
  // Seven figures meet a limit of 5. They are cut at the front, so a and b are lost and c comes
  // first.
  metrics.LogPerformance({{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}, {"e", 5}, {"f", 6}, {"g", 7}}, 1,
                         lobby);
  ASSERT_EQ(remote->metrics.size(), 5U);
  EXPECT_EQ(remote->metrics[0].Values.GetString("category"), "c");

  const auto has = [&](const char* key) {
    return remote->metrics.back().Values.Find(key) != nullptr;
  };
  // A figure without samples means nothing, so both its value and the number of samples are left
  // out.
  metrics.LogPerformance({{"a", 1}}, 0, lobby);
  EXPECT_TRUE(has("category") && !has("frameTime") && !has("numberOfSamples"));
  metrics.LogLoadTime("cold_boot", -1s, lobby);
  EXPECT_TRUE(has("category") && !has("loadTime"));
  metrics.LogLoadTime("cold_boot", 1s, {"", "session"});
  EXPECT_TRUE(!has("category") && has("loadTime"));
  metrics.LogCrash("", 1s, lobby);
  EXPECT_TRUE(has("category") && !has("crashInfo"));
}

TEST_F(AnalyticsServiceTest, CrashesCountTheSecondsOfTheirSessionEvenAfterItsEnd) {
  SignIn();
  Told();
  Quit();
  Open();
  main.clock.Advance(90s);
  lifecycle->Stop();
  main.clock.Advance(10s);
  SignIn();
  Told();
  // 90s before the stop and 10s after it make 100. The other 6 pass inside the fixture's own
  // calls, as time runs on for the ended session.
  EXPECT_TRUE(analytics->OnCrash(""));
  EXPECT_THAT(Told(), ElementsAre("count crash 106 error 1.2"));
}

TEST_F(AnalyticsServiceTest, EveryRefusalSaysWhy) {
  std::string said;
  // Drops the text up to the first ". " and keeps the reason. Reasons add up line by line, so one
  // refusal can show several.
  Preconditions::EnablePreconditionFailCallback(
      [&](const std::string& text) { said += text.substr(text.find(". ") + 2) + '\n'; });
  // The exchange empties what was said, so each refusal has to give exactly its own reasons, with
  // nothing left over from an earlier one.
  const auto refuses = [&](bool is_done, const char* reason) {
    EXPECT_FALSE(is_done) << reason;
    EXPECT_EQ(std::exchange(said, ""), std::string(reason) + '\n');
  };
  refuses(analytics->OnAppStarted(), "OnAppStarted() has been called twice.");
  // Nobody signs in during this test, because this refusal depends on it.
  refuses(analytics->OnRenewSession(true),
          "OnRenewSession() has been called without calling OnUserAuthenticated() first.");
  refuses(analytics->OnStopInteractive(),
          "OnStopInteractive() has been called, but OnStartInteractive() was not called.");
  refuses(analytics->TrackFrameTime(-1), "Passed frame time is negative.");
  refuses(analytics->Log(LevelUp()), "OnLevelUp() has been called with an empty or null level.");
  refuses(analytics->Log(LocalNotification{.TemplateName = "come back", .NotificationId = "7"}),
          "OnLocalNotificationScheduled() has been called with a deliveryTime not in the future or "
          "not UTC.");
  refuses(analytics->Log(GameEconomyAction{.Currency = "coins", .CategoryAndFeaturePath = "@gift"}),
          "Category should be set, even if there is an @feature name.");
  // An empty purchase names all its faults at once; the checks don't stop at the first.
  refuses(
      analytics->Log(SuccessfulPurchase()),
      "Transaction info or transaction Id has not been set during OnSuccessfulPurchase() call.\n"
      "Currency '' is not correct during OnSuccessfulPurchase() call.\n"
      "Local currency price '0' must be strictly positive.\n"
      "Game currency has not been set during OnSuccessfulPurchase() call.\n"
      "Amount of game currency '0' must be strictly positive.\n"
      "Product price '0' must be strictly positive.");
  refuses(analytics->Log(Analytics::Count()),
          "Count() has been called with an empty or null counter.");
  refuses(analytics->Log(GameAction()),
          "OnGameAction() has been called with an empty or null gameAction.");
  refuses(analytics->Log(GameLanguage()),
          "OnSetGameLanguage() has been called with an empty or null inGameLocale.");
  refuses(analytics->Log(PushNotificationClicked()),
          "OnPushNotificationClicked() has been called with an empty or null sendKey.");
  refuses(analytics->Log(LocalNotification{.State = LocalNotification::EState::Canceled}),
          "OnLocalNotificationCanceled() has been called with an empty or null templateName or "
          "notificationId.");
  refuses(analytics->Log(LocalNotification{.State = LocalNotification::EState::Clicked}),
          "OnLocalNotificationClicked() has been called with an empty or null templateName or "
          "notificationId.");
  refuses(analytics->Log(
              GameEconomyAction{.Amount = 1e15, .BalanceAfter = -1, .PaidAmountIfMixedSpend = 1}),
          "balanceAfter >= 0\n"
          "Currency can't be null or empty.\n"
          "Category can't be null or empty.\n"
          "paidAmountIfMixed can only be set for GameEconomy.MixedSpend.\n"
          "'1E+15' is no amount.");
  refuses(
      analytics->Log(GameEconomyAction{.Currency = "coins",
                                       .CategoryAndFeaturePath = "shop",
                                       .GameEconomy = GameEconomyAction::EGameEconomy::MixedSpend}),
      "paidAmountIfMixed should be set for GameEconomy.MixedSpend.");
  SuccessfulPurchase purchase;
  purchase.TransactionId = "GPA.1";
  purchase.LocalCurrency = "eur";
  purchase.GameCurrency = "coins";
  purchase.AmountOfGameCurrencyPurchased = 500;
  purchase.PriceInUsd = 0.99;
  refuses(analytics->Log(purchase),
          "Currency 'eur' is not correct during OnSuccessfulPurchase() call.\n"
          "Local currency price '0' must be strictly positive.");
  refuses(analytics->GetActivities().BeginEvent(""), "EventName can't be null or empty.");
  refuses(analytics->LogEvent({}).IsSuccessful(), "trackEvent.IsValid");
  EXPECT_TRUE(analytics->LogEvent(ToTrackEvent(Qdk::Services::Track::LevelCall{.Level = 3})));

  analytics->Dispose();
  // The action itself is complete. Log checks an event before it asks whether the service is
  // usable, so a faulty one would add reasons of its own.
  refuses(analytics->Log(GameAction{"swap"}),
          "AnalyticsService was already disposed when calling OnGameAction()");
  refuses(!analytics->SessionId().empty(),
          "AnalyticsService was already disposed when getting SessionId");
  // The disposed service no longer follows the lifecycle: a pause and a frame bring no complaint.
  lifecycle->Pause(true);
  main.Frame();
  EXPECT_EQ(said, "");
  // The callback refers to a local string, so it must be gone before the test returns. The checks
  // above are all EXPECT, which lets a failing test still reach this line.
  Preconditions::DisablePreconditionFailCallback();
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
