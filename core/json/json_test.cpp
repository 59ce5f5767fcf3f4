/*
 * Checks reading and writing of JSON by comparing whole values or whole texts. Reading is expected
 * to forgive: malformed input gives a null or a partial value and no exception. Writing is checked
 * both in the compact form and in the one for people. Comparisons between values are strict about
 * the stored type, so an integer 1 and a double 1.0 would not match.
 */
#include "core/json/json.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace Qorvel::Core::JsonUtil {

// GoogleTest finds this by argument-dependent lookup to print values in failures, so it has to
// stay in the namespace of JsonValue.
void PrintTo(const JsonValue& value, std::ostream* out) {
  *out << Json::Serialize(value);
}

namespace {

TEST(Json, ReadsValuesInOrder) {
  const JsonValue value = Json::Deserialize(R"( {"a":1,"b":1.5, "c":2e3 , "d":"x\u00e9\/\n",
      "list":[true,false,null,[],{}],"a":-9223372036854775808} and more)");
  const JsonObject expected{{"a", std::numeric_limits<std::int64_t>::min()},
                            {"b", 1.5},
                            {"c", 2000.0},
                            {"d", "xé/\n"},
                            {"list", JsonArray{true, false, nullptr, JsonArray(), JsonObject()}}};
  EXPECT_EQ(value, expected);
  // Objects are equal in any order, so only the written text shows that the repeated "a" kept its
  // first place.
  EXPECT_EQ(Json::Serialize(value), Json::Serialize(expected));
}

TEST(Json, ForgivesWhatIsMalformed) {
  // Damage inside a complete list costs one element, but a list or object that is never closed
  // becomes null as a whole.
  const std::pair<std::string_view, JsonValue> cases[] = {
      {"", nullptr},
      {"[1,,2]", JsonArray{1, 2}},
      {"[1,x,2]", JsonArray{1, nullptr, 2}},
      {"[1:2]", JsonArray{1, nullptr, 2}},
      {"[1,2", nullptr},
      {R"({"a":1 "b":2})", JsonObject{{"a", 1}, {"b", 2}}},
      {R"({"a":1,})", JsonObject{{"a", 1}}},
      {R"({"a" 1})", nullptr},
      {R"({"a":"b)", nullptr},
      {R"("a\qb")", "ab"},
      {R"(["\u12g4",1])", JsonArray{nullptr, 1}},
      {"[-,9223372036854775808,1e999,-nan(e)]", JsonArray{nullptr, nullptr, nullptr, nullptr}},
      {"[true\r\n,5\r\n]", JsonArray{true, 5}},
  };
  for (const auto& [text, value] : cases) EXPECT_EQ(Json::Deserialize(text), value) << text;
}

TEST(Json, NestingHasALimit) {
  const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_EQ(Json::Serialize(Json::Deserialize(nested(512))), nested(512));
  EXPECT_EQ(Json::Deserialize(nested(513)), JsonValue());
  // Depth 512 is the last that is read. A million open brackets must also end in a null, not in an
  // exhausted stack.
  EXPECT_EQ(Json::Deserialize(std::string(1'000'000, '[')), JsonValue());
}

TEST(Json, WritesAsciiAndShortNumbers) {
  // As a double, 0.1 + 0.2 is 0.30000000000000004, which is shortened to 0.3. The largest 64-bit
  // unsigned number doesn't fit std::int64_t, so it is stored as a Decimal and keeps its digits.
  const std::pair<JsonValue, std::string_view> cases[] = {
      {"é\t\"\\/\x7F😀", R"("\u00e9\t\"\\/\u007f\ud83d\ude00")"},
      {"\xFF", R"("\ufffd")"},
      {0.1 + 0.2, "0.3"},
      {0.1f, "0.1"},
      {1e20, "1E+20"},
      {0.00001, "1E-05"},
      {0.0001, "0.0001"},
      {-0.0, "0"},
      {NAN, "null"},
      {std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
      {Util::Decimal(490, 2), "4.90"},
      {'x', R"("x")"},
      {std::optional<std::string>(), "null"},
      {std::vector<std::string>{"a", "b"}, R"(["a","b"])"},
      {std::map<int, bool>{{7, true}}, R"({"7":true})"},
  };
  for (const auto& [value, json] : cases) EXPECT_EQ(Json::Serialize(value), json);
}

TEST(Json, WritesForPeople) {
  const JsonObject value{{"a", 1}, {"b", JsonArray()}, {"c", JsonObject{{"d", JsonArray{1, 2}}}}};
  EXPECT_EQ(Format("{0}", JsonToStringWrapper{value}),
            "{\n\t\"a\" : 1,\n\t\"b\" : [],\n\t\"c\" : {\n\t\t\"d\" : [1,2]\n\t}\n}");
  EXPECT_EQ(Json::SerializeHumanReadable(JsonObject()), "{\n\n}");
}

}  // namespace
}  // namespace Qorvel::Core::JsonUtil
