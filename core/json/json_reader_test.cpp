/*
 * Runs `JsonReader` over short texts and checks the values, the exact error messages and the
 * places they report. A small record shows how a caller combines keys, values and skipping. Some
 * cases fix how lenient the reader is, such as with missing commas, and how its numbers round, so
 * a stricter or more exact parser would fail here.
 */
#include "core/json/json_reader.h"

#include <functional>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <stdexcept>

#include "core/json/parse_exception.h"

namespace Qorvel::Core::JsonUtil {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct Player {
  std::optional<std::string> Name;
  int Score = 0;
  std::vector<int> Boosters;
};

// Works as the element parser of `ParseList`. It has to consume exactly one value, null included,
// or the list would go on at the wrong place.
Player ReadPlayer(JsonReader& reader) {
  Player player;
  if (!reader.ReadObjectStart()) return player;
  while (const auto key = reader.ReadKey()) {
    if (*key == "name") {
      player.Name = reader.ReadString();
    } else if (*key == "score") {
      // A null gives -1, while a missing key leaves the 0 of the record, so the tests can tell the
      // two apart.
      player.Score = reader.ReadInt().value_or(-1);
    } else if (*key == "boosters") {
      player.Boosters = *ParseList(reader, [](JsonReader& r) { return *r.ReadInt(); });
    } else {
      reader.IgnoreObject();
    }
  }
  return player;
}

/// What the reader says when it can't go on, or nothing.
std::string ErrorOf(std::string_view text, const std::function<void(JsonReader&)>& read) {
  JsonReader reader(text);
  try {
    read(reader);
  } catch (const ParseException& error) {
    return error.what();
  }
  return {};
}

// The skipped "club" has a brace inside a string, which mustn't end the object early.
TEST(JsonReader, ReadsRecordsAndSkipsWhatTheyDontKnow) {
  JsonReader reader(R"( [ {"name" : "K\u00f6nig", "club": {"id":[1,{"a":"}"}]}, "score":7},
                          null, {"boosters":[3 , 1],"name":null,"score":null} ] )");
  const auto players = ParseList(reader, ReadPlayer);
  ASSERT_EQ(players->size(), 3);
  EXPECT_EQ(players->at(0).Name, "König");
  EXPECT_EQ(players->at(0).Score, 7);
  EXPECT_EQ(players->at(1).Score, 0);
  EXPECT_EQ(players->at(2).Name, std::nullopt);
  EXPECT_EQ(players->at(2).Score, -1);
  EXPECT_THAT(players->at(2).Boosters, ElementsAre(3, 1));
}

TEST(JsonReader, ReadsDictionariesAndNothingForNull) {
  const auto read_long = [](JsonReader& reader) { return reader.ReadLong(); };
  JsonReader reader(R"({"b":2,"a":1,"b":3})");
  // The second "b" replaces the first, and the map puts the keys in order.
  EXPECT_THAT(*ParseDictionary(reader, read_long), ElementsAre(Pair("a", 1), Pair("b", 3)));

  // Each call consumes one null and leaves the reader at the next, so four calls of different
  // kinds use up the text.
  JsonReader nulls("null null null null");
  EXPECT_FALSE(ParseDictionary(nulls, read_long));
  EXPECT_FALSE(nulls.ReadObjectStart());
  EXPECT_FALSE(nulls.ReadList());
  nulls.ReadNull();
}

TEST(JsonReader, ForgivesCommasBeforeKeysOnly) {
  JsonReader reader(R"({,"a":1 "b":2})");
  EXPECT_EQ(reader.ReadDictionary(), (JsonObject{{"a", 1.0}, {"b", 2.0}}));
  // The two errors differ because a comma in an object is followed by a request for a string, but
  // in a list by a read of any value.
  EXPECT_EQ(ErrorOf(R"({"a":1,})", [](JsonReader& r) { r.ReadObject(); }),
            "Unexpected token 'ObjectEnd' expected 'String'");
  EXPECT_EQ(ErrorOf("[1,]", [](JsonReader& r) { r.ReadObject(); }), "Unexpected token: ArrayEnd");
}

TEST(JsonReader, ReadsNumbers) {
  // The values for 0.3 and 0.7 are those of multiplying by a power of ten, not the nearest
  // doubles. The cases with exponents of 4294967296 have to end in 0 or infinity, without overflow
  // or NaN. The last one ends its number with a no-break space.
  const std::pair<const char*, double> cases[] = {
      {"5", 5},
      {"-0", 0},
      {"0.3", 0.30000000000000004},
      {"0.7", 0.7000000000000001},
      {"-12.25", -12.25},
      {"4294967296", 4294967296.0},
      {"1.e2,", 100},
      {"1e,", 1},
      {"1e-+5", 1e-5},
      {"2E3", 2000},
      {"0.0e4294967296", 0},
      {"1e4294967296", HUGE_VAL},
      {"1e-4294967296", 0},
      {"7\u00A0", 7},
  };
  for (const auto& [text, number] : cases) {
    EXPECT_EQ(JsonReader(text).ReadDouble(), number) << text;
    EXPECT_EQ(JsonReader(text).ReadObject(), number) << text;
  }

  // The limits of both integer types have to be read exactly, including the negative one, which
  // has no positive counterpart.
  JsonReader integers("[2147483647,-2147483648,9223372036854775807,-0,8]");
  integers.ReadArrayStart();
  EXPECT_EQ(integers.ReadInt(), 2147483647);
  integers.ReadArrayNext();
  EXPECT_EQ(integers.ReadInt(), -2147483648);
  integers.ReadArrayNext();
  EXPECT_EQ(integers.ReadLong(), 9223372036854775807);
  integers.ReadArrayNext();
  EXPECT_EQ(integers.ReadInt(), 0);
  // The comma after -0 is still there: a number ends before the character that terminates it, and
  // peeking doesn't consume it.
  EXPECT_EQ(integers.Peek(), JsonToken::Comma);
}

TEST(JsonReader, SaysWhatIsWrong) {
  const auto integer = [](JsonReader& reader) { reader.ReadInt(); };
  const auto large = [](JsonReader& reader) { reader.ReadLong(); };
  const auto number = [](JsonReader& reader) { reader.ReadDouble(); };
  const auto any = [](JsonReader& reader) { reader.ReadObject(); };
  // Each case names its read, since the same mistake is worded differently for an int, a long and
  // a double.
  const struct {
    std::function<void(JsonReader&)> read;
    const char* text;
    const char* error;
  } cases[] = {
      {integer, "2147483648", "The number exceeds the range of int type"},
      {integer, "01", "Leading 0 is detected while parsing an int value"},
      {integer, "1.5", "Unexpected character after int number"},
      {integer, "-x", "ParseInt failed. Invalid char 'x' immediately after a sign char"},
      {integer, "true", "Unexpected token 'True' expected 'Null, Number'"},
      {large, "9223372036854775808", "The number exceeds the range of long type"},
      {number, "0e5", "Leading 0 is detected while parsing a number"},
      {number, "-", "Unexpected end of json after the '-' sign"},
      {number, "1.", "Unexpected end of json in a number"},
      {number, "1e", "Unexpected end of json in a number"},
      {number, "5x", "Unexpected character after number"},
      {any, " ", "Cannot get token"},
      {any, "\"", "Dummy input string"},
      {any, R"("a\")", "Unbalanced input string"},
      {any, "nul", "Unexpected string when null expected at '0'"},
      {any, "[\"😀\",tru]", "Unexpected string when bool expected at '6'"},
      {any, "ö", "Unexpected token: Undefined"},
  };
  for (const auto& [read, text, error] : cases) EXPECT_EQ(ErrorOf(text, read), error) << text;
}

TEST(JsonReader, ErrorsShowTheirPlace) {
  const std::string text =
      "{\"name\":\"😀\",\n\t\"scores\":[1,2,x], \"" + std::string(50, 'z') + "\":1}";
  try {
    JsonReader(text).ReadObject();
    FAIL();
  } catch (const ParseException& error) {
    EXPECT_EQ(error.LastToken(), "x");
    // Counted in UTF-16 units and just behind the x. The x starts at byte 31, but the emoji takes
    // 2 units instead of 4 bytes, so it is unit 29 and the place after it is 30.
    EXPECT_EQ(error.Location().Position, 30);
    // The column comes first and the line second, both counted from 0. The newline and the tab are
    // shown as spaces, and the text after the mark is cut at 32 characters: 4 up to the quote and
    // 28 of the letters.
    EXPECT_EQ(error.Location().ToString(),
              "(16,1) {\"name\":\"😀\",  \"scores\":[1,2,x^], \"" + std::string(28, 'z'));
  }
}

TEST(JsonReader, StringsAreDecodedWhenAsked) {
  JsonReader reader(R"(["\ud83d\ude00\t\/","\u0041","A","\x","\u12g4"])");
  reader.ReadArrayStart();
  // Reads an element and then the comma or bracket behind it, so that the next call finds a string
  // again.
  const auto next = [&] {
    const auto string = reader.ReadString();
    reader.ReadArrayNext();
    return *string;
  };
  const JsonString smile = next();
  EXPECT_EQ(smile.ToString(), "😀\t/");
  // The length is that of the decoded text in UTF-16 units: 2 for the emoji, 1 for the tab and 1
  // for the slash.
  EXPECT_EQ(smile.Length(), 4);

  const JsonString escaped = next();
  const JsonString plain = next();
  EXPECT_EQ(escaped, "A");
  EXPECT_EQ(plain, "A");
  // Both equal the same plain text, yet not each other, so equality isn't transitive between these
  // types.
  EXPECT_NE(escaped, plain);

  // Reading the string succeeds even with a wrong escape; the error comes from `ToString`, and
  // isn't a `ParseException` of the reader's own.
  EXPECT_THROW(next().ToString(), std::invalid_argument);
  EXPECT_THROW(next().ToString(), std::invalid_argument);
  EXPECT_THROW(JsonString("\\u12").ToString(), std::invalid_argument);
}

TEST(JsonReader, NestingHasALimit) {
  const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  // The plus turns each lambda into a function pointer. Without it the two would have different
  // types and couldn't share a list.
  for (const auto& read : {+[](JsonReader& reader) { reader.ReadObject(); },
                           +[](JsonReader& reader) { reader.IgnoreObject(); }}) {
    // The limit is inclusive: level 512 is still read, and the error comes on entering level 513.
    // Skipping has to stop at the same depth as reading.
    EXPECT_EQ(ErrorOf(nested(512), read), "");
    EXPECT_EQ(ErrorOf(nested(513), read), "Nested too deeply");
  }
}

}  // namespace
}  // namespace Qorvel::Core::JsonUtil
