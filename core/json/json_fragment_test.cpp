/*
 * Builds JSON text through the writing calls of `JsonFragment` and compares the finished string or
 * the error. The fragment tracks which objects and lists are open and places the commas itself,
 * and ready-made text spliced into it takes part in the same state. Misplaced calls are expected
 * to throw a `std::logic_error`, and bad spliced text a `std::invalid_argument`.
 */
#include "core/json/json_fragment.h"

#include <cmath>
#include <gtest/gtest.h>
#include <stdexcept>

namespace Qorvel::Core::JsonUtil {
namespace {

TEST(JsonFragment, WritesObjectsAndLists) {
  JsonFragment json;
  json.ObjectBegin();
  json.Put("text", "é/\"\\\n\x0B");
  json.Put("flag", true);
  json.Put("number", std::int64_t{-5'000'000'000});
  json.Put("club", std::optional<std::string>());
  json.ObjectKey("list");
  json.ArrayBegin();
  // As a double this sum is 0.30000000000000004, but the text has to be 0.3, so fewer digits are
  // written than an exact round trip would need.
  json.Write(0.1 + 0.2);
  json.Write(1e20);
  json.Write(0.1f);
  // JSON has no infinity, so null takes its place and the list keeps its length.
  json.Write(INFINITY);
  json.ArrayEnd();
  json.ObjectEnd();
  EXPECT_EQ(json.ToString(),
            R"({"text":"é/\"\\\n\u000B","flag":true,"number":-5000000000,"club":null,)"
            R"("list":[0.3,1E+20,0.1,null]})");
}

TEST(JsonFragment, PrettyPrints) {
  JsonFragment json;
  json.PrettyPrint();
  json.ObjectBegin();
  json.Put("a", 1);
  json.ObjectKey("b");
  // An empty object still gets a line of its own between its braces, holding only the deeper
  // indentation.
  json.ObjectBegin();
  json.ObjectEnd();
  // Spliced text is laid out again: its own spaces go, and its elements are indented like written
  // ones.
  json.PutSerialized("c", "[1 , 2]");
  json.ObjectEnd();
  EXPECT_EQ(json.ToString(),
            "{\n\t\"a\":1,\n\t\"b\":{\n\t\t\n\t},\n\t\"c\":[\n\t\t1,\n\t\t2\n\t]\n}");
}

TEST(JsonFragment, MembersCanBeWrittenIntoAnObjectLater) {
  // This fragment holds members without braces around them, which is only complete once it is
  // written into an object.
  JsonFragment members;
  members.Put("a", 1);
  members.Put("b", "x");

  JsonFragment json;
  json.ObjectBegin();
  json.Write(members);
  // An empty fragment adds neither text nor a comma here, whereas `Put` below has a key that needs
  // a value and so writes null.
  json.Write(JsonFragment());
  // The spaces of the text are dropped, but the number keeps its spelling: -1.5e-3 isn't turned
  // into -0.0015.
  json.WriteSerialized(R"( "c" : { "d" : [ true , -1.5e-3 ] } )");
  json.Put("none", JsonFragment());
  json.ObjectEnd();
  EXPECT_EQ(json.ToString(), R"({"a":1,"b":"x","c":{"d":[true,-1.5e-3]},"none":null})");
  EXPECT_EQ(JsonFragment(json.ToString()), json);
}

TEST(JsonFragment, SplicedTextMayLeaveGroupsOpen) {
  // The open object and list are taken over from the text, so the calls below can add to them and
  // close them.
  JsonFragment json(R"({"a":[)");
  json.Write(1);
  json.ArrayEnd();
  json.Put("b", 2);
  json.ObjectEnd();
  EXPECT_EQ(json.ToString(), R"({"a":[1],"b":2})");
}

TEST(JsonFragment, SplicedTextAddsNothingBesideTheValueOfItsKey) {
  // Each text would fit in by its characters alone, but would add more than one value: the first
  // closes the object and opens another, the second adds a member, and the third brings a key of
  // its own.
  for (const char* json : {R"(1},"admin":{"is":true)", R"(1,"admin":true)", R"("a":1)"}) {
    JsonFragment object;
    object.ObjectBegin();
    EXPECT_THROW(object.PutSerialized("name", json), std::invalid_argument) << json;
  }
}

TEST(JsonFragment, RefusesMisuse) {
  JsonFragment json;
  EXPECT_THROW(json.ObjectEnd(), std::logic_error);
  json.ObjectBegin();
  // Inside an object a value needs a key first. The refused call leaves the fragment usable, as
  // the calls after it show.
  EXPECT_THROW(json.Write(1), std::logic_error);
  EXPECT_THROW(json.ArrayEnd(), std::logic_error);
  json.ObjectKey("a");
  json.ObjectBegin();
  // The key "a" was used up by the inner object, which now waits for a key of its own.
  EXPECT_THROW(json.Write(1), std::logic_error);
}

TEST(JsonFragment, SaysWhatIsWrongWithSplicedText) {
  // The index counts UTF-16 units from 0. In the case with two colons the emoji takes two units,
  // which puts the second colon at 7; counted in UTF-8 bytes it would be at 9. Text that ends
  // within an escape is reported at its last character, as in the final case.
  const std::pair<std::string, std::string> cases[] = {
      {R"({"a":1,)", "Ending comma in serialized JSON string."},
      {R"({"a)", "String unterminated in serialized JSON string."},
      {"[1,,2]", "Unexpected comma in serialized JSON string at index 3."},
      {"[😀]", "Unexpected character '😀' in serialized JSON string at index 1."},
      {"\"😀\":1 :2",
       "Unexpected colon not after a string terminator for an object key at index 7."},
      {"[\"a\":1]", "Unexpected colon not after a string terminator for an object key at index 4."},
      {"1 2", "Unexpected number start 2 in serialized json string at index 2."},
      {"1 \"a\"", "Unexpected string start in serialized json string at index 2."},
      {"{}[]", "Unexpected array start in serialized JSON string at index 2."},
      {"[]{}", "Unexpected object start in serialized JSON string at index 2."},
      {"[1,]", "Serialized JSON string will unexpectedly terminate an array at index 3."},
      {"[}", "Serialized JSON string will unexpectedly terminate an object at index 1."},
      {"trie", "Unexpected token in serialized JSON string at index 0."},
      {"1.2.3", "Serialized json string has an unexpected decimal at index 3."},
      {"1e2e3", "Serialized JSON string has a number with multiple exponents at index 3."},
      {"1+2",
       "Serialized json string has + not at beginning or immediately after exponent at index 1."},
      {"1x", "Unexpected character x in serialized JSON string at index 1."},
      {"[1. 2]", "Unexpected character . in serialized JSON string at index 2."},
      {"-", "Unexpected character - in serialized JSON string at index 0."},
      {"\"\n\"", "Unescaped control character 10 found in JSON string at index 1."},
      {R"("\x")", "Unexpected escape sequence \\x in JSON string at index 2."},
      {R"("\u12x4")",
       "Unexpected character x where hex digit expected in serialized JSON string at index 5."},
      {R"("\u12)",
       "Unexpected end of string where hex digit is expected in serialized JSON string at index "
       "4."},
  };
  for (const auto& [json, error] : cases) {
    try {
      JsonFragment fragment(json);
      ADD_FAILURE() << json;
    } catch (const std::invalid_argument& exception) {
      // Every message ends with the whole text that was refused, after two spaces.
      EXPECT_EQ(exception.what(), error + "  String: " + json);
    }
  }
}

}  // namespace
}  // namespace Qorvel::Core::JsonUtil
