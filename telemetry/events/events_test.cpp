#include <gmock/gmock.h>

#include "telemetry/events/attribution_events.h"
#include "telemetry/events/calls.h"
#include "telemetry/events/client_events.h"
#include "telemetry/events/device_events.h"
#include "telemetry/events/economy_calls.h"
#include "telemetry/events/facade_events.h"
#include "telemetry/events/facade_guild_events.h"
#include "telemetry/events/game_events.h"
#include "telemetry/events/guild_events.h"
#include "telemetry/events/install_calls.h"
#include "telemetry/events/schema_events.h"
#include "telemetry/events/social_calls.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace std::chrono_literals;
using std::chrono::March;

class EventsTest : public testing::Test {
 protected:
  EventsTest() { main.clock.SetUtcNow(Engine::UtcTime(5s)); }

  /// Name, version and data.
  template <class T>
  static std::string Written(const T& event) {
    const TrackEvent written = ToTrackEvent(event);
    return written.Name + ' ' + written.Version + ' ' + written.Data;
  }

  Testing::SteppedLoop main;
};

TEST_F(EventsTest, AreSortedAsPeopleSort) {
  EXPECT_EQ(
      MakeTrackEvent("a", "1", {{"SNUid", "x"}, {"isActive", false}, {"class", nullptr}}).Data,
      R"("clientDeviceTs":5,"isActive":false,"SNUid":"x")");
  EXPECT_EQ(MakeTrackEvent("a", "1", {{"clientDeviceTs", 7}}).Data, R"("clientDeviceTs":7)");
  EXPECT_FALSE(MakeTrackEvent("a", "1", {{"class", nullptr}, {"", 1}}).IsValid());
}

TEST_F(EventsTest, SayTheLastValueOfARepeatedKey) {
  std::vector<Core::JsonUtil::JsonObject::Member> members{{"clientDeviceTs", 7}};
  std::string data = R"("clientDeviceTs":7)";
  for (char key = 'd'; key <= 'z'; ++key) {
    members.emplace_back(std::string(1, key), 1);
    data += Core::Format(",\"{0}\":2", key);
  }
  for (char key = 'd'; key <= 'z'; ++key) members.emplace_back(std::string(1, key), 2);
  EXPECT_EQ(MakeTrackEvent("a", "1", members).Data, data);
}

TEST_F(EventsTest, SendEmptyTextsOnlyWhereTheServiceWantsThem) {
  EXPECT_EQ(
      Written(QTrackClientMemory{.ClientMemory = ""}),
      R"(count.client_memory 1.0.0 "clientDeviceTs":5,"counter":"client_memory","kingdom":"")");
  EXPECT_EQ(Written(QTrackClientMemory()),
            R"(count.client_memory 1.0.0 "clientDeviceTs":5,"counter":"client_memory")");
  EXPECT_EQ(Written(QTrackPlayerDemographics{.City = "", .Country = "", .FirstName = ""}),
            "demographic.player_demographics 1.0.0 "
            R"("city":"","clientDeviceTs":5,"firstName":"")");
  EXPECT_EQ(Written(QTrackFriendList{.Recipient = std::vector<std::int64_t>()}),
            R"(message.friend_list 1.0.1 "clientDeviceTs":5,"targetPlayerIds":[])");
}

TEST_F(EventsTest, OfOwnNamesAreEventsWithNothingButTheirTime) {
  EXPECT_EQ(Written(QTrackEconomy{.EventName = "economy.own", .EventVersion = "2"}),
            R"(economy.own 2 "clientDeviceTs":5)");
  EXPECT_EQ(Written(QTrackDemographic{.EventName = "own", .City = "", .Country = "", .MaxAge = 0}),
            R"(own 1.0.0 "city":"","clientDeviceTs":5,"max_age":0)");
  EXPECT_FALSE(ToTrackEvent(QTrackSocial{.EventName = "social.own"}).IsValid());
  EXPECT_FALSE(ToTrackEvent(QTrackCount{.Counter = "c"}).IsValid()) << "it has no name";
  EXPECT_FALSE(ToTrackEvent(QTrackCount{.EventName = "own", .EventVersion = ""}).IsValid());
}

TEST_F(EventsTest, ComposeWhatTheirMembersSayTogether) {
  EXPECT_EQ(Written(QTrackPlayerDemographics{
                .SourceAppId = "123",
                .SurfaceLocation = "lobby",
                .SourceLocation = QTrackPlayerDemographics::ESourceLocation::External,
                .BirthDate = Engine::UtcTime(std::chrono::sys_days{March / 5 / 1990}) + 7h}),
            "demographic.player_demographics 1.0.0 "
            R"("birthDate":"1990-03-05","channel":"123_lobby_external","clientDeviceTs":5)");
  EXPECT_EQ(Written(QTrackPlayerDemographics{.BirthDate = Core::Util::TimeUtil::EarliestDate}),
            R"(demographic.player_demographics 1.0.0 "clientDeviceTs":5)");
  EXPECT_EQ(Written(QTrackWarmAppLoadId{.Action = "resume"}),
            "count.warm_app_load_id 1.0.0 "
            R"("clientDeviceTs":5,"counter":"warm_app_load_id","phylum":"resume")");
  EXPECT_EQ(Written(QTrackWarmAppLoadId{.Action = "resume", .IsAnalyticsTriggered = true}),
            "count.warm_app_load_id 1.0.0 "
            R"("clientDeviceTs":5,"counter":"warm_app_load_id","kingdom":"resume")");
  EXPECT_EQ(Written(QTrackComplianceAgeGateSubmit{.ComplianceSuccess = false}),
            R"(count.compliance_age_gate_submit 1.0.0 "clientDeviceTs":5,)"
            R"("counter":"compliance_age_gate_submit","kingdom":"submit","value":0)");

  QTrackGameEconomy economy{.AggregateTotalEndingBalance = -3};
  economy.Amount = 1500;
  economy.Family = 1500;
  economy.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Mixed;
  EXPECT_EQ(Written(economy),
            R"(economy.game_economy 1.0.2 "amount1":1500,"clientDeviceTs":5,"currency4":"-3",)"
            R"("currencyFlow":"mixed","family":"1500")");

  QTrackAppsflyerDeviceTracking device{.Afid = ""};
  device.DeviceIdType = static_cast<DeviceTrackingEvent::EDeviceIdType>(9);
  device.PlayerId = 7;
  EXPECT_EQ(Written(device),
            R"(associate.appsflyer_device_tracking 1.0.2 "attribute":"appsflyer_device_tracking",)"
            R"("clientDeviceTs":5,"family":"idfv","playerId":7)");
}

TEST_F(EventsTest, OfTheFacadeAlwaysSendSomeMembers) {
  using namespace Metrics::QTrack;
  EXPECT_EQ(Written(QTrackGameEconomyAction{.Currency = "", .Action = "a", .SourceType = ""}),
            "economy.game_economy 1.0.0 "
            R"("amount2":0,"clientDeviceTs":5,"currency1":"","kingdom":"a")");
  EXPECT_EQ(Written(QTrackScheduledNotificationAction()),
            R"(message.messaging_notification_scheduled 1.0.0 "clientDeviceTs":5,)"
            R"("fromPlayerId":"0","overrideClass":":","overrideFamily":":",)"
            R"("overrideKingdom":"scheduled")");
  EXPECT_EQ(Written(QTrackPlayerGraphAction{.Sender = Pid(42),
                                            .Recipients = std::vector{Pid(7), Pid(8)}}),
            R"(message.friend_list 1.0.1 "channel":"game_client","clientDeviceTs":5,)"
            R"("fromPlayerId":"42","targetPlayerIds":["7","8"])");
  EXPECT_EQ(Written(QTrackInAppPurchaseEvent{.PaymentProvider = PaymentProvider::GOOGLE_PLAY,
                                             .PackagePrice = 0.99}),
            R"(payment.payment_iap 1.0.0 "amount1":0,"amount2":0,"clientDeviceTs":5,)"
            R"("local_amount":0,"phylum":0.99,"provider":"GOOGLE_PLAY","receiptId":0)");
  EXPECT_FALSE(ToTrackEvent(QTrackInAppPurchaseEvent()).IsValid()) << "nobody is paid";
  EXPECT_EQ(Written(QTrackPlayerActiveEvent{.SNUId = "QisGameAccount"}),
            R"(visit.player_active 1.0.0 "clientDeviceTs":5,"isActive":false,)"
            R"("SNUid":"QisGameAccount")");
}

TEST_F(EventsTest, AboutGuildsSayTheirActionInTheirName) {
  QTrackGuildsKickOut kick;
  kick.MemberCount = 12;
  kick.TargetPlayer = 7;
  kick.GuildSource = static_cast<QTrackGuildSource>(9);
  EXPECT_EQ(Written(kick),
            R"(count.guilds_kick_out 1.0.0 "clientDeviceTs":5,"counter":"guilds_service",)"
            R"("family":"7","genus":"12","kingdom":"kick_out")");
  const auto role_of = [](QTrackGuildsRoleRank player) {
    QTrackGuildsJoin join;
    join.RoleRank = player;
    return *join.RoleRank;
  };
  using enum QTrackGuildsRoleRank::GuildRole;
  EXPECT_EQ(role_of({Member, -1}), "MEMBER:-1");
  EXPECT_EQ(role_of({static_cast<QTrackGuildsRoleRank::GuildRole>(9), 2}), "SYSTEM:2");
  using namespace Metrics::QTrack;
  QTrackGuildPlayerSystemBanEvent ban{.Action = "System_Ban"};
  ban.Role = "MEMBER";
  ban.Rank = 4;
  EXPECT_EQ(Written(ban),
            R"(count.guilds_player_system_ban 1.0.0 "clientDeviceTs":5,"counter":"game_client",)"
            R"("kingdom":"System_Ban","phylum":"SYSTEM:4","value":0)");
  EXPECT_EQ(Written(QTrackGuildMemberRoleEvent{.TargetPlayerRole = "MEMBER"}),
            R"(count.guilds_member_role 1.0.0 "clientDeviceTs":5,"counter":"game_client",)"
            R"("family":"0","genus":"MEMBER:","phylum":":0","value":0)");
}

TEST_F(EventsTest, CallsKeepTheirOrder) {
  EXPECT_EQ(Written(CountCall{.Counter = "x"}),
            R"(count  "counter":"x","clientDeviceTs":5,"value":null)");
  EXPECT_EQ(Written(CountCall{.Counter = "é\v",
                              .Value = 0,
                              .Classes = {.Kingdom = "", .Genus = "g"},
                              .Attribute = "",
                              .SampleByUser = false,
                              .SampleRate = 0.5,
                              .Time = Engine::UtcTime(9s)}),
            R"(count  "counter":"é\u000B","clientDeviceTs":9,"value":0,"sampleByUser":false,)"
            R"("sampleRate":0.5,"genus":"g")");
  EXPECT_FALSE(ToTrackEvent(CountCall()).IsValid());
  EXPECT_EQ(
      Written(PaymentCall{.Currency1 = "USD", .Provider = static_cast<PaymentCall::EProvider>(99)}),
      R"(payment  "amount1":0,"currency1":"USD","provider":"","clientDeviceTs":5)");
  EXPECT_EQ(Written(AssociateCall{.Attribute = "a",
                                  .Classes = {.Class = "c"},
                                  .Value2 = 24,
                                  .Value4 = "v",
                                  .OverrideSnid = Core::Util::Snid::Facebook,
                                  .Qid = Common::Qid(7)}),
            R"(associate  "attribute":"a","value1":null,"clientDeviceTs":5,"class":"c",)"
            R"("value2":24,"value4":"v","overrideSnid":"1","qid":7)");
}

TEST_F(EventsTest, CallsThatLackSomethingAreNotSent) {
  const auto accounts = std::vector{Common::Qid(1), Common::Qid(2)};
  const auto players = std::vector{Common::Pid(3)};
  EXPECT_EQ(Written(CountDetailCall{.StringValues = {"a", std::nullopt}, .NumberValues = {7}}),
            R"(countDetail  "clientDeviceTs":5,"string1":"a","string2":null,"number1":7)");
  EXPECT_FALSE(ToTrackEvent(CountDetailCall{.StringValues = std::vector<CallText>(9)}).IsValid());
  EXPECT_EQ(Written(AppFriendCall{.Friends = {.Players = players}}),
            R"(appFriend  "action":"add","clientDeviceTs":5,"friendPlayerIds":["3"])");
  EXPECT_FALSE(ToTrackEvent(AppFriendCall()).IsValid());
  EXPECT_FALSE(
      ToTrackEvent(AppFriendCall{.Friends = {.Accounts = accounts, .Players = players}}).IsValid());
  EXPECT_TRUE(
      ToTrackEvent(EncryptAssociateCall{.EncryptFields = {"genus"}, .Key = "k", .Value = "v"})
          .IsValid());
  EXPECT_FALSE(
      ToTrackEvent(EncryptAssociateCall{.EncryptFields = {"phylum"}, .Key = "k", .Value = "v"})
          .IsValid());
  std::string education;
  for (int i = 0; i < 45; ++i) education += "é";
  EXPECT_TRUE(ToTrackEvent(DemographicCall{.Education = education}).IsValid());
  EXPECT_FALSE(ToTrackEvent(DemographicCall{.Education = education + 'x'}).IsValid());
  EXPECT_EQ(Written(MessageClickSendKeyCall{.SendKey = "s", .SendPrimaryQid = Common::Qid(4)}),
            R"(messageClickSendKey  "sendKey":"s","clientDeviceTs":5,"sendPrimaryQid":4)");
  GoodsUseCall use{.UseType = "u"};
  use.GoodsName = "hammer";
  use.Amount1 = 2.5;
  EXPECT_EQ(Written(use),
            R"(goodsUse  "goodsName":"hammer","goodsType":"consumable",)"
            R"("goodsSubType":"perpetual","clientDeviceTs":5,"amount1":2.5,"useType":"u")");
  EXPECT_TRUE(ToTrackEvent(EconomyCall{.Amount1 = 2, .Currency1 = "c"}).IsHighPriority);
}

TEST_F(EventsTest, AreFoundByTheirTexts) {
  EXPECT_EQ(DemographicCall::StringToGender("Female"), DemographicCall::EGender::Female);
  EXPECT_EQ(DemographicCall::StringToGender("f"), DemographicCall::EGender::Unknown);
  using Status = IosAttConsentEvent::EAttAuthStatus;
  EXPECT_EQ(ParseOrFirst<Status>("denied"), Status::Denied);
  EXPECT_EQ(ParseOrFirst<Status>("Denied"), Status::NotDetermined);
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
