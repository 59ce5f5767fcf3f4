#include "core/logging/log_config.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/logging/console_appender.h"
#include "core/logging/log_sampler.h"
#include "core/logging/logger.h"
#include "core/text/print_util.h"
#include "testing/console_texts.h"

namespace Qorvel::Core::QLogger {
namespace {

class LogConfigTest : public testing::Test {
 protected:
  void SetUp() override { Config::ClearAppenders(); }
  void TearDown() override { Config::ClearAppenders(); }

  Config::Appender appender = std::make_shared<EngineConsoleAppender>();
  int changes = 0;
  Engine::Handle counting = Config::OnConfigChanged([this] { ++changes; });
};

TEST_F(LogConfigTest, KeepsAnAppenderForEachKey) {
  const auto other = std::make_shared<EngineConsoleAppender>();
  const auto another = std::make_shared<EngineConsoleAppender>();
  EXPECT_TRUE(Config::RegisterAppender(" Console\t", appender));
  EXPECT_TRUE(Config::RegisterAppender("splunk", other));
  EXPECT_TRUE(Config::RegisterAppender("console", another));
  EXPECT_EQ(Config::Appenders(), (std::vector<Config::Appender>{another, other}));
  EXPECT_EQ(changes, 2);

  EXPECT_TRUE(Config::UnRegisterAppender("CONSOLE"));
  EXPECT_FALSE(Config::UnRegisterAppender("console"));
  EXPECT_FALSE(Config::RegisterAppender("console", nullptr));
  EXPECT_EQ(Config::Appenders(), std::vector<Config::Appender>{other});
}

TEST_F(LogConfigTest, HasRoomForThirtyOneAppenders) {
  for (int i = 0; i < 31; ++i) EXPECT_TRUE(Config::RegisterAppender(ToText(i), appender));
  EXPECT_FALSE(Config::RegisterAppender("31", appender));
  EXPECT_EQ(Config::Appenders().size(), 31u);
}

TEST_F(LogConfigTest, WritesToTheConsoleUntilOtherRulesAreSet) {
  Config::SetCurrent(nullptr);
  const auto rules = Config::Current()->LogConfigs();
  ASSERT_EQ(rules.size(), 1u);
  EXPECT_EQ(rules[0]->Level, LogLevel::Info);
  EXPECT_EQ(rules[0]->Appenders, std::set<std::string>{"console"});
  EXPECT_EQ(Config::Appenders().size(), 1u);

  const auto rule = std::make_shared<const LogConfig>(true, LogLevel::Trace, "Qorvel.*",
                                                      std::set<std::string>{" Splunk "});
  EXPECT_EQ(rule->Appenders, std::set<std::string>{"splunk"});
  changes = 0;
  EXPECT_TRUE(Config::Current()->AddLogConfig(rule));
  EXPECT_FALSE(Config::Current()->AddLogConfig(rule));
  EXPECT_TRUE(Config::Current()->RemoveLogConfig(rule));
  EXPECT_FALSE(Config::Current()->RemoveLogConfig(rule));
  EXPECT_EQ(changes, 2);
}

TEST_F(LogConfigTest, AMalformedPatternMatchesNobodyAndIsReported) {
  Testing::ConsoleTexts messages;
  const LogConfig rule(true, LogLevel::Info, "(", {"console"});
  EXPECT_FALSE(rule.Enable);
  EXPECT_TRUE(rule.Appenders.empty());
  EXPECT_THAT(messages, testing::ElementsAre(
                            testing::StartsWith("Error while creating LogConfig instance: ")));
  EXPECT_THROW(LogConfig(true, LogLevel::Info, "(", {"console"}, {}, false), std::invalid_argument);
}

TEST_F(LogConfigTest, AGameReadsTheConsoleOfItsEngineAndAToolTheStandardOutput) {
  const auto console = std::make_shared<ConsoleAppender>();
  EXPECT_TRUE(Config::RegisterAppender("console", console));
  EXPECT_TRUE(std::dynamic_pointer_cast<EngineConsoleAppender>(Config::Appenders().at(0)));

  testing::internal::CaptureStdout();
  console->WriteMessage({.Level = LogLevel::Warn,
                         .Name = "Shop",
                         .Message = "closed",
                         .Exception = std::make_exception_ptr(std::runtime_error("no key"))});
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "01/01/1970 00:00:00 Warn [Shop] closed\nno key\n");
}

/// Remembers what loggers write, except for traces.
class Ears final : public LoggerFactoryBase {
 public:
  class Ear final : public LoggerBase {
   public:
    Ear(std::string name, std::string& heard) : _name(std::move(name)), _heard(heard) {}
    bool IsEnabled(LogLevel level) const override { return level > LogLevel::Trace; }

   private:
    void Write(LogLevel level, const std::exception_ptr&, std::string text) override {
      _heard += Format("{0} {1}: {2}\n", level, _name, text);
    }
    const std::string _name;
    std::string& _heard;
  };

  std::shared_ptr<LoggerBase> ForName(std::string name) override {
    return std::make_shared<Ear>(std::move(name), heard);
  }
  std::string heard;
};

struct Bakery {};
struct Florist {};

TEST(Logger, IsSilentUntilTheGameListens) {
  Log<Bakery>().Error("{0} is no format", "{");
  const auto ears = std::make_shared<Ears>();
  LoggerFactory::SetInstance(ears);
  Log<Florist>().Info("{0} roses", 12);
  Log<Florist>().Trace("{0} is no format", "{");
  LoggerFactory::SetInstance(nullptr);
  EXPECT_THAT(ears->heard, testing::MatchesRegex("Info .*::Florist: 12 roses\n"));
}

TEST(PrintUtil, PrintsCollectionsOfCollections) {
  using Numbers = std::vector<std::optional<int>>;
  EXPECT_EQ(PrintUtil::CollectionToString(Numbers{1, {}}), "[ { 1 } { (null) } ]");
  EXPECT_EQ(PrintUtil::CollectionToString(Numbers()), "[ ]");
  EXPECT_EQ(PrintUtil::CollectionToString(std::map<std::string, Numbers>{{"a", {1}}, {"b", {}}}),
            "[ { a=[ { 1 } ] }, { b=[ ] } ]");
  EXPECT_EQ(PrintUtil::CollectionToString(std::map<int, int>()), "[  ]");
  EXPECT_EQ(PrintUtil::CollectionToString(std::unique_ptr<Numbers>()), "(null)");
}

TEST(LogSampler, ByUserTheFirstAnswerStays) {
  LogSampler by_user(0.5, true);
  EXPECT_FALSE(by_user.IsSampled({}));
  int sampled = 0;
  for (int i = 0; i < 1000; ++i) {
    const bool is_sampled = by_user.IsSampled(ToText(i));
    EXPECT_EQ(by_user.IsSampled({}), is_sampled);
    sampled += is_sampled;
  }
  EXPECT_NEAR(sampled, 500, 60);
}

}  // namespace
}  // namespace Qorvel::Core::QLogger
