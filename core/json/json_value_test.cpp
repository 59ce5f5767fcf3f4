#include "core/json/json_value.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Qorvel::Core::JsonUtil {
namespace {

using testing::ElementsAre;
using Util::Decimal;

enum class Club { None, Gold };

TEST(JsonObject, KeepsItsOrderAndEachKeyOnce) {
  std::vector<JsonObject::Member> members;
  for (int i = 0; i < 100; ++i) members.emplace_back(std::to_string(i % 40), i);
  const JsonObject object(std::move(members));
  ASSERT_EQ(object.Count(), 40);
  EXPECT_EQ(*object.begin(), JsonObject::Member("0", 80));

  JsonObject small{{"b", 1}, {"a", 2}, {"b", 3}};
  small["c"] = JsonArray{"", Club::Gold, 0.5};
  small["a"] = nullptr;
  EXPECT_EQ(small.ToString(), "{ b = 3, a = null, c = [ , Gold, 0.5 ] }");
  EXPECT_EQ(small, (JsonObject{{"c", JsonArray{"", "Gold", 0.5}}, {"a", nullptr}, {"b", 3}}));
  small.Remove("b");
  EXPECT_NE(small, (JsonObject{{"a", nullptr}, {"d", 1}}));
  EXPECT_EQ(small.Find("b"), nullptr);
}

TEST(JsonObject, GettersConvertWhatTheyCan) {
  const struct {
    JsonValue value;
    std::optional<int> whole;
    std::optional<double> number;
    std::optional<bool> flag;
    std::optional<std::string> text;
  } cases[] = {
      {3.5, 4, 3.5, true, "3.5"},
      {2.5, 2, 2.5, true, "2.5"},
      {-0.5, 0, -0.5, true, "-0.5"},
      {" 42 ", 42, 42, {}, " 42 "},
      {"4.2", {}, 4.2, {}, "4.2"},
      {"1,234.5e1", {}, 12345, {}, "1,234.5e1"},
      {true, 1, 1, true, "True"},
      {"fALSE", {}, {}, false, "fALSE"},
      {"yes", {}, {}, {}, "yes"},
      {0, 0, 0, false, "0"},
      {3'000'000'000, {}, 3e9, true, "3000000000"},
      {1e300, {}, 1e300, true, "1E+300"},
      {Decimal(250, 2), 2, 2.5, true, "2.50"},
      {nullptr, {}, {}, {}, {}},
      {JsonArray{1}, {}, {}, {}, "[ 1 ]"},
  };
  for (const auto& [value, whole, number, flag, text] : cases) {
    const JsonObject object{{"key", value}};
    EXPECT_EQ(object.Get<int>("key"), whole) << value.ToString();
    EXPECT_EQ(object.Get<double>("key"), number) << value.ToString();
    EXPECT_EQ(object.Get<bool>("key"), flag) << value.ToString();
    EXPECT_EQ(object.Get<std::string>("key"), text) << value.ToString();
  }
  EXPECT_EQ(JsonValue(255).To<std::uint8_t>(), 255);
  EXPECT_EQ(JsonValue(-1).To<std::uint8_t>(), std::nullopt);
  EXPECT_EQ(JsonValue("x").To<char>(), 'x');
  EXPECT_EQ(JsonValue(65).To<char>(), 'A');
  for (const JsonValue& no_character : {JsonValue("xy"), JsonValue("é"), JsonValue(-1),
                                        JsonValue(128), JsonValue(65.0), JsonValue()}) {
    EXPECT_EQ(no_character.To<char>(), std::nullopt);
  }
  EXPECT_EQ(JsonValue(18446744073709551615u).To<std::uint64_t>(), 18446744073709551615u);
  EXPECT_EQ(JsonValue(9223372036854775808.0).To<std::int64_t>(), std::nullopt);
  EXPECT_EQ(JsonValue("4.90").To<Decimal>(), Decimal(49, 1));
  EXPECT_EQ(JsonValue(0.1 + 0.2).To<Decimal>(), Decimal(3, 1));
}

TEST(JsonObject, GettersFallBackAndGoDeep) {
  const JsonObject reply{{"player", JsonObject{{"score", 7}, {"club", nullptr}}},
                         {"list", JsonArray{1, "2", "x", nullptr}}};
  EXPECT_EQ(reply.GetDictionary("player").GetInt("score"), 7);
  EXPECT_EQ(reply.GetDictionary("player").GetString("club", "none"), "none");
  EXPECT_EQ(reply.GetDictionary("list").GetDictionary("x").GetLong("y", -1), -1);
  EXPECT_THAT(reply.GetList<int>("list"), ElementsAre(1, 2));
  EXPECT_THAT(reply.GetList<int>("player"), ElementsAre());
}

TEST(JsonObject, ThrowsWhatIsWrongWhereAsked) {
  const JsonObject object{{"a", "x"}, {"b", nullptr}, {"list", JsonArray{1, "x"}}};
  const auto error_of = [&](auto get) -> std::string {
    try {
      get();
    } catch (const std::runtime_error& error) {
      return error.what();
    }
    return {};
  };
  EXPECT_EQ(object.GetOrThrow<std::string>("a"), "x");
  EXPECT_EQ(error_of([&] { object.GetOrThrow<int>("c"); }),
            "The given dictionary does not have an entry for c");
  EXPECT_EQ(error_of([&] { object.GetObjectOrThrow<JsonObject>("b"); }),
            "The value for b in the dictionary was null.");
  EXPECT_EQ(error_of([&] { object.GetOrThrow<int>("a"); }),
            "The value for a is not of type integer: x, actual type: string");
  EXPECT_EQ(error_of([&] { object.GetListOrThrow<int>("list"); }),
            "The value for list is not of type integer: x, actual type: string");
}

}  // namespace
}  // namespace Qorvel::Core::JsonUtil
