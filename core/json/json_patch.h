#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/json_fragment.h"
#include "core/json/json_reader.h"

namespace Qorvel::Core::JsonUtil {

/// One step of a JSON patch. It can be read and written; this program never applies one.
struct JsonPatchOperation {
  enum class Type { Add, Remove, Replace, Copy, Move, Test };

  Type Op;
  std::string Path;
  std::string From;                   // for Copy and Move
  std::optional<JsonFragment> Value;  // for Add, Replace and Test; written as null when absent

  /// None for a `null`. An unknown operation throws a `std::runtime_error`.
  static std::optional<JsonPatchOperation> Parse(JsonReader& reader);

  void WriteTo(JsonFragment& json) const;

  bool operator==(const JsonPatchOperation& other) const = default;
};

using JsonPatch = std::vector<JsonPatchOperation>;

/// None for "null".
std::optional<JsonPatch> ParseJsonPatch(std::string_view text);
JsonFragment ToJson(const JsonPatch& patch);

}  // namespace Qorvel::Core::JsonUtil
