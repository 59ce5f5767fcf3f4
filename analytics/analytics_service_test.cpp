#include "analytics/analytics_service.h"

#include <limits>

#include "analytics/analytics_fixture.h"
#include "testing/allocations.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class AnalyticsServiceTest : public AnalyticsFixture {
 protected:
  AnalyticsServiceTest() { Open(); }

  /// What telemetry is told of such an event. Nothing when it isn't taken.
  template <class Event>
  std::vector<std::string> Told(const Event& event) {
    Told();
    const bool is_taken = analytics->Log(event);
    auto told = Told();
    EXPECT_EQ(is_taken, !told.empty());
    return told;
  }
  using AnalyticsFixture::Told;
};

TEST_F(AnalyticsServiceTest, WhoSignsInIsDescribedOnceAWeek) {
  const auto profile = [&] {
    SignIn();
    std::vector<std::string> kinds;
    for (const std::string& text : Told()) {
      const auto kind = text.substr(0, text.find(' '));
      if (kind == "count") {
        kinds.push_back(text.substr(6, text.find(' ', 6) - 6));
      } else if (kind.find('.') == std::string::npos) {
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
  lifecycle->Pause(true);
  Kill();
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

TEST_F(AnalyticsServiceTest, WaitsOfPlayersAreMeasuredWithoutTheirAbsence) {
  SignIn();
  Told();
  const auto wait = [&] {
    analytics->OnStartInteractive("lobby");
    for (const std::string& text : Told()) {
      if (text.find(" load_time ") != std::string::npos) return text;
    }
    return std::string();
  };
  Kill();
  Open();
  main.clock.Advance(2s);
  LeaveFor(60s);
  main.clock.Advance(500ms);
  SignIn();
  EXPECT_EQ(wait(), "count performance 2 load_time load_screen total_time cold_boot 1.2");
  std::string place;
  const auto listening =
      analytics->Hooks().On<FrameTime>([&](const auto& frame) { place = frame.Place.UserData; });
  analytics->OnStartInteractive("shop");  // nobody has waited
  analytics->TrackFrameTime(16);
  EXPECT_EQ(place, "lobby");
  analytics->OnStopInteractive();
  main.clock.Advance(3.5s);
  EXPECT_EQ(wait(), "count performance 4 load_time load_screen total_time phase_transition 1.2");
  LeaveFor(60s);
  main.clock.Advance(1s);
  EXPECT_EQ(wait(), "count performance 1 load_time load_screen total_time after_resume 1.2");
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
  EXPECT_THAT(Told(purchase), ElementsAre("payment"));
  purchase.LocalCurrency = "eur";
  EXPECT_THAT(Told(purchase), IsEmpty());

  EXPECT_THAT(Told(LevelUp{"five"}), ElementsAre("level"));
  EXPECT_THAT(Told(LevelUp{}), IsEmpty());
  EXPECT_THAT(Told(FtueCompleted{}), ElementsAre("count game_actions 1"));
  EXPECT_THAT(Told(TutorialCompleted{"first duel"}),
              ElementsAre("count game_actions 1 first duel"));
  EXPECT_THAT(Told(Analytics::Count{"win", 3, {"  ", " ice "}}), ElementsAre("count win 3 ice"));
  EXPECT_THAT(Told(GameAction{"swap", 1, {"row"}}), ElementsAre("count game_actions 1 swap row"));
  EXPECT_THAT(Told(GameLanguage{"fr_FR"}),
              UnorderedElementsAre("language game_locale", "count locale 1 fr_FR game_ui_lang",
                                   "count.game_locale.1.0.0 locale fr_FR game_ui_lang"));
  LocalNotification reminder{.TemplateName = "come back", .NotificationId = "7"};
  EXPECT_THAT(Told(reminder), IsEmpty());
  reminder.DeliveryTime = main.clock.UtcNow() + 24h;
  EXPECT_THAT(Told(reminder), ElementsAre("message"));
  reminder.State = LocalNotification::EState::Clicked;
  EXPECT_THAT(Told(reminder), ElementsAre("messageClick"));
}

TEST_F(AnalyticsServiceTest, TellsWhatIsEarnedAndSpent) {
  using enum GameEconomyAction::EGameEconomy;
  SignIn();
  Told();
  const auto told = [&](const GameEconomyAction& action) {
    std::string text;
    if (!analytics->Log(action)) return text;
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
  EXPECT_EQ(told({"coins", " shop/ice@summer ", Free, -50, 150}),
            "free shop ice -50 0 0 200 150 / free_spend shop ice @summer -50 0 -50 / ");
  EXPECT_EQ(told({"coins", "gift", Paid, 20, 70}),
            "paid gift 20 50 70 50 70 / paid_credit gift 20 20 0 / ");
  EXPECT_EQ(told({"coins", "shop", MixedSpend, -100, 20, -30}),
            "mixed shop -100 -30 30 0 120 20 / mixed_spend shop -100 -30 -70 / ");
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
  listening += analytics->Hooks().OnAsked<LevelUp>(
      [](const LevelUp& up, bool& is_told) { is_told = up.Level != "4"; });
  for (const char* level : {"3", "4", "5"}) EXPECT_TRUE(analytics->Log(LevelUp{level}));
  EXPECT_THAT(Told(), ElementsAre("level", "level"));
  EXPECT_THAT(levels, ElementsAre("3", "4", "5"));
  lifecycle->Stop();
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
  for (const double nonsense : {-1.0, 1e300, std::numeric_limits<double>::infinity(),
                                std::numeric_limits<double>::quiet_NaN()}) {
    analytics->TrackFrameTime(nonsense);
    analytics->GetActivities().AddEvent("load", "", nonsense * 1ms);
  }
  EXPECT_EQ(heard, 0);
  EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(AnalyticsServiceTest, AMillionFramesNeedNoMemoryAfterTheFirst) {
  analytics->SetPlace({GamePhase::InGame, "77:High:420:320"});
  analytics->TrackFrameTime(16);
  workers.reset();  // they may still be saving something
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
    metrics.push_back(std::move(metric));
    return Log(LogEntry());
  }
  Engine::Task<LogBatchResult> LogPerformance(std::vector<Metric> batch) override {
    metrics.insert(metrics.end(), batch.begin(), batch.end());
    return Log({}, {});
  }

  std::vector<Metric> metrics;
};

TEST_F(AnalyticsServiceTest, GamesWithARemoteLogHaveTheirFiguresThere) {
  const auto remote = std::make_shared<RemoteLog>();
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
  analytics->OnCrash("");
  std::vector<std::string> told;
  for (const auto& [name, values] : remote->metrics) {
    std::string& text = told.emplace_back(name);
    for (const char* key : {"category", "gamePhase", "frameTime", "loadTime", "sessionDuration"}) {
      if (const auto part = values.GetString(key); !part.empty()) text += ' ' + part;
    }
  }
  ASSERT_EQ(told.size(), 15U);
  EXPECT_EQ(told[0], "analytics_performance fps_average InGame-High 20");
  EXPECT_EQ(told[7], "analytics_performance event_load_p50 InGame-High-board 2000");
  EXPECT_EQ(told[12], "analytics_performance codeFlow_buy_Success_ InGame-High 1");
  EXPECT_EQ(told[13], "analytics_load_time cold_boot InGame-lobby 60");
  EXPECT_EQ(told[14], "analytics_crash crash InGame-lobby 60");
  for (const std::string& text : Told()) {
    EXPECT_EQ(text.find("count performance"), std::string::npos);
    EXPECT_EQ(text.find("count crash"), std::string::npos);
  }
}

class ActivitiesTest : public AnalyticsFixture {
 protected:
  ActivitiesTest() {
    Open();
    SignIn();
    Told();
    analytics->SetPlace({GamePhase::InLoading, ""});
  }
  std::vector<std::string> Told(const char* counter) {
    auto told = AnalyticsFixture::Told();
    std::erase_if(told, [&](const auto& text) {
      return !text.starts_with(std::string("count ") + counter + ' ');
    });
    return told;
  }
  using AnalyticsFixture::Told;

  Activities& Measured() { return analytics->GetActivities(); }
};

TEST_F(ActivitiesTest, TakeAsLongAsTheGameIsSeen) {
  std::vector<RecordedEvent> heard;
  const auto listening = analytics->Hooks().On<RecordedEvent>(
      [&](const RecordedEvent& event) { heard.push_back(event); });
  const auto loading = Measured().BeginEvent("load", "board");
  main.clock.Advance(1s);
  LeaveFor(10min);
  main.clock.Advance(2s);
  EXPECT_TRUE(Measured().EndEvent(loading));
  EXPECT_FALSE(Measured().EndEvent(loading));
  EXPECT_EQ(Measured().BeginEvent(""), 0U);
  EXPECT_THAT(Told("event"), ElementsAre("count event 3000 load InLoading average 1 board",
                                         "count event 3000 load InLoading p50 1 board",
                                         "count event 3000 load InLoading p90 1 board",
                                         "count event 3000 load InLoading p95 1 board",
                                         "count event 3000 load InLoading p99 1 board",
                                         "count event 3000 load InLoading p100 1 board"));
  Measured().BeginEvent("forgotten");
  main.clock.Advance(5min);
  main.Frame();
  ASSERT_EQ(heard.size(), 2U);
  EXPECT_EQ(heard[0].Duration, 3s);
  EXPECT_TRUE(heard[1].IsDiscarded);
}

TEST_F(ActivitiesTest, EndWellOrBadlyOrNever) {
  using enum CodeFlow::EState;
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(Measured().EndFlow(Measured().BeginFlow("buy"), Success));
  const auto refused = Measured().BeginFlow("buy");
  EXPECT_FALSE(Measured().EndFlow(refused, Failure));
  EXPECT_TRUE(Measured().EndFlow(refused, Failure, "no money"));
  Measured().BeginFlow("buy");
  Measured().BeginFlow("buy");
  main.clock.Advance(5min);
  EXPECT_THAT(Told("code_flow"), ElementsAre("count code_flow 3 buy InLoading Success 6",
                                             "count code_flow 1 buy InLoading Failure_no money 6",
                                             "count code_flow 2 buy InLoading Missing 6"));
}

/// Otherwise names with a number in them would fill the memory, and telemetry.
TEST_F(ActivitiesTest, AreOfFiveHundredKindsAtMost) {
  for (std::size_t i = 0; i < Activities::Most; ++i) {
    EXPECT_NE(Measured().BeginEvent(Core::ToText(static_cast<int>(i))), 0U);
  }
  EXPECT_EQ(Measured().BeginEvent("one more"), 0U);
  for (int i = 0; i < 1000; ++i) Measured().AddEvent(Core::ToText(i), "", 1s);
  main.clock.Advance(1min);
  Measured().AddEvent("0", "", 1s);
  EXPECT_THAT(Told("event"), IsEmpty());
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
