/*
 * Turns JSON patch text into a list of operations and back. Reading goes through `JsonReader` and
 * takes the members of a step in any order, while writing goes through `JsonFragment` in one fixed
 * order. Both directions share the table of names, whose index is the value of the enumeration.
 */
#include "core/json/json_patch.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "core/json/json.h"
#include "core/text/text.h"

namespace Qorvel::Core::JsonUtil {

namespace {

// In the order of the enumeration.
constexpr std::array<std::string_view, 6> Names = {"add",  "remove", "replace",
                                                   "copy", "move",   "test"};

}  // namespace

std::optional<JsonPatchOperation> JsonPatchOperation::Parse(JsonReader& reader) {
  if (!reader.ReadObjectStart()) return {};
  std::string op;
  JsonPatchOperation operation{};
  while (const auto key = reader.ReadKey()) {
    if (*key == "op") {
      // A null here makes `value()` throw, as it does for the path; only "from" and "value" may be
      // null.
      op = reader.ReadString().value();
    } else if (*key == "path") {
      operation.Path = reader.ReadString().value();
    } else if (*key == "from") {
      if (const auto from = reader.ReadString()) operation.From = *from;
    } else if (*key == "value") {
      const JsonValue value = reader.ReadObject();
      // A null value is left out, so it can't be told from a missing one afterwards.
      if (!value.IsNull()) operation.Value = JsonFragment(Json::Serialize(value));
    } else {
      reader.IgnoreObject();
    }
  }
  // Looked up only after the loop, because "op" may come after the other members. A step without
  // it fails here too.
  const auto name = std::ranges::find(Names, op);
  if (name == Names.end()) {
    throw std::runtime_error(Format("Unexpected operation type: {0}", op));
  }
  // For example, "copy" is found at index 3, which is `Type::Copy`.
  operation.Op = static_cast<Type>(name - Names.begin());
  return operation;
}

void JsonPatchOperation::WriteTo(JsonFragment& json) const {
  json.ObjectBegin();
  json.Put("op", Names[static_cast<std::size_t>(Op)]);
  if (Op == Type::Copy || Op == Type::Move) json.Put("from", From);
  json.Put("path", Path);
  if (Op == Type::Add || Op == Type::Replace || Op == Type::Test) json.Put("value", Value);
  json.ObjectEnd();
}

std::optional<JsonPatch> ParseJsonPatch(std::string_view text) {
  JsonReader reader(text);
  // A null element makes `value()` throw, since a list of steps has no place for an absent one.
  return ParseList(reader, [](JsonReader& r) { return JsonPatchOperation::Parse(r).value(); });
}

JsonFragment ToJson(const JsonPatch& patch) {
  JsonFragment json;
  json.ArrayBegin();
  for (const auto& operation : patch) operation.WriteTo(json);
  json.ArrayEnd();
  return json;
}

}  // namespace Qorvel::Core::JsonUtil
