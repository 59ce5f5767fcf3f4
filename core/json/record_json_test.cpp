#include "core/json/record_json.h"

#include <array>
#include <cstdio>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/json/json.h"
#include "core/json/parse_exception.h"

namespace Qorvel {
namespace {

using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;
using Core::JsonUtil::Json::Deserialize;
using testing::ElementsAre;
using testing::Pair;

enum class Status { Open, Closed };
constexpr auto EnumTexts(Status) {
  return std::array{"open", "closed"};
}
enum class Fruit { Apple = 1, Pear = 2 };

/// "3 of 5"
inline constexpr struct {
  bool Read(const JsonValue& json, std::pair<int, int>& share) const {
    const auto* text = json.As<std::string>();
    return text && std::sscanf(text->c_str(), "%d of %d", &share.first, &share.second) == 2;
  }
  JsonValue Write(const std::pair<int, int>& share) const {
    return Core::Format("{0} of {1}", share.first, share.second);
  }
} AsShare;

struct Login {
  std::optional<std::string> Name;
  std::optional<std::string> Secret;

  static void Members(auto& r, auto&& member) {
    member("name", r.Name);
    member("secret", r.Secret, Masked);
  }
};

struct Event {
  int Version = 1;

  static void Members(auto& r, auto&& member) { member("version", r.Version); }
};

struct Visit : Event {
  std::int64_t Player = 0;
  std::optional<std::int64_t> Guest;
  Status State = Status::Closed;
  std::vector<Status> States;
  Fruit Kind = Fruit::Pear;
  Fruit Named = Fruit::Apple;
  std::pair<int, int> Share;
  std::optional<Login> Account;
  std::vector<Login> Accounts;
  std::map<std::string, double> Prices;
  std::optional<std::string> Club;
  JsonObject Attributes;

  int Total() const { return Share.second; }

  static void Members(auto& r, auto&& member) {
    Event::Members(r, member);
    member("kind", "visit");
    member("player", r.Player, AsText);
    member("guest", r.Guest, AsText);
    member("state", r.State);
    member("states", r.States);
    member("fruit", r.Kind);
    member("named", r.Named, AsName);
    member("share", r.Share, AsShare);
    member("total", r.Total());
    member("account", r.Account);
    member("accounts", r.Accounts);
    member("prices", r.Prices);
    member("club", JsonValue(r.Club));
    member("attributes", r.Attributes);
  }
};

const std::string Whole =
    R"({"version":2,"kind":"visit","player":"3000101","guest":"7","state":"open",)"
    R"("states":["closed","open"],"fruit":1,"named":"Pear","share":"3 of 5","total":5,)"
    R"("account":{"name":"Élodie","secret":"s3cret"},"accounts":[{},{"name":""}],)"
    R"("prices":{"coins":0.99},"club":null,"attributes":{"a":[1.5,null,"x"]}})";

TEST(RecordJson, WritesWhatItReadsInTheOrderOfTheMembers) {
  const auto visit = FromJson<Visit>(Whole);
  ASSERT_TRUE(visit);
  EXPECT_EQ(visit->Version, 2);
  EXPECT_EQ(visit->Player, 3000101);
  EXPECT_EQ(visit->Guest, 7);
  EXPECT_THAT(visit->States, ElementsAre(Status::Closed, Status::Open));
  EXPECT_EQ(visit->Kind, Fruit::Apple);
  EXPECT_EQ(visit->Named, Fruit::Pear);
  EXPECT_EQ(visit->Share, std::pair(3, 5));
  EXPECT_EQ(visit->Accounts.at(1).Name, "");
  EXPECT_THAT(visit->Prices, ElementsAre(Pair("coins", 0.99)));

  EXPECT_EQ(ToJson(*visit), Whole);
  EXPECT_EQ(ToJson(FromObject<Visit>(*Deserialize(Whole).As<JsonObject>())), Whole);
}

TEST(RecordJson, HidesSecretsFromLogsAtAnyDepth) {
  const Visit visit{.Account = Login{.Secret = "s3cret"},
                    .Accounts = {{.Name = "Sam", .Secret = "s3cret"}, {.Name = "Mira"}}};
  const std::string text = ToMaskedJson(visit);
  EXPECT_THAT(text, testing::HasSubstr(R"("account":{"secret":"***"})"));
  EXPECT_THAT(text, testing::HasSubstr(R"([{"name":"Sam","secret":"***"},{"name":"Mira"}])"));
  EXPECT_THAT(text, testing::Not(testing::HasSubstr("s3cret")));
}

TEST(RecordJson, LeavesMembersAloneThatAreMissingNullOrUnknown) {
  const auto visit = FromJson<Visit>(
      R"({"future":[{}],"version":null,"state":"ajar","states":["ajar","open"],"named":"Plum",)"
      R"("guest":null,"account":"none","accounts":[null,{"name":"Sam","more":1}],"kind":"other"})");
  ASSERT_TRUE(visit);
  EXPECT_EQ(visit->Version, 1);
  EXPECT_EQ(visit->State, Status::Closed);
  EXPECT_THAT(visit->States, ElementsAre(Status::Open));
  EXPECT_EQ(visit->Named, Fruit::Apple);
  EXPECT_FALSE(visit->Guest);
  EXPECT_FALSE(visit->Account);
  ASSERT_EQ(visit->Accounts.size(), 1);
  EXPECT_EQ(visit->Accounts[0].Name, "Sam");
}

TEST(RecordJson, IsStrictWithTextAndForgivesValues) {
  EXPECT_FALSE(FromJson<Event>("null"));
  EXPECT_FALSE(FromJson<Event>("[1]"));
  EXPECT_THROW(FromJson<Event>(R"({"version":"2"})"), Core::JsonUtil::ParseException);
  EXPECT_THROW(FromJson<Event>(R"({"version":2)"), Core::JsonUtil::ParseException);

  EXPECT_EQ(FromObject<Event>({{"version", "2"}}).Version, 2);
  EXPECT_EQ(FromObject<Event>({{"version", "two"}}).Version, 1);
}

}  // namespace
}  // namespace Qorvel
