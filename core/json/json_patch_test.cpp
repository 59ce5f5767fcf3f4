/*
 * Checks patches by reading them, writing them and reading the result again, and checks that bad
 * operation names are refused.
 */
#include "core/json/json_patch.h"

#include <gtest/gtest.h>
#include <stdexcept>

namespace Qorvel::Core::JsonUtil {
namespace {

TEST(JsonPatch, IsReadAndWrittenInItsOrder) {
  // The members are shuffled on purpose, and the unknown "note" has to be skipped.
  const auto patch = ParseJsonPatch(R"([
      {"value":{"b":[1,2.5]},"path":"/a","op":"add","note":{}},
      {"op":"test","path":"/b","value":null,"from":null},
      {"op":"remove","path":"/c"},
      {"path":"/d","from":"/e","op":"move"}])");
  EXPECT_EQ(ToJson(*patch).ToString(), R"([{"op":"add","path":"/a","value":{"b":[1,2.5]}},)"
                                       R"({"op":"test","path":"/b","value":null},)"
                                       R"({"op":"remove","path":"/c"},)"
                                       R"({"op":"move","from":"/e","path":"/d"}])");
  // Reading back what was written has to give equal steps, including the null value that is stored
  // as absent.
  EXPECT_EQ(ParseJsonPatch(ToJson(*patch).ToString()), patch);
  EXPECT_EQ(ParseJsonPatch("null"), std::nullopt);
}

TEST(JsonPatch, RefusesUnknownOperations) {
  EXPECT_THROW(ParseJsonPatch(R"([{"op":"swap","path":"/a"}])"), std::runtime_error);
  // The null fails when the name is read, before any lookup, so only the general exception type is
  // expected.
  EXPECT_THROW(ParseJsonPatch(R"([{"op":null,"path":"/a"}])"), std::exception);
}

}  // namespace
}  // namespace Qorvel::Core::JsonUtil
