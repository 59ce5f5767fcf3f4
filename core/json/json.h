#pragma once

#include <string>
#include <string_view>

#include "core/json/json_value.h"

/// Between JSON text and values.
namespace Qorvel::Core::JsonUtil::Json {

/// The first value of the text. Forgives what it can: commas too many or too few, unknown words
/// (null). An object, a list or a text that doesn't end is null, as is a text with a "\u" but
/// without its four digits, and everything when it is nested too deeply. Whole numbers come as
/// integers, others as doubles.
JsonValue Deserialize(std::string_view text);

/// In one line, and in ASCII: everything else is escaped.
std::string Serialize(const JsonValue& value);
/// The same with a line for each member of an object.
std::string SerializeHumanReadable(const JsonValue& value);

}  // namespace Qorvel::Core::JsonUtil::Json

namespace Qorvel::Core::JsonUtil {

/// An object for a log line: it is written, readably, only if the line is.
struct JsonToStringWrapper {
  const JsonObject& Object;
  std::string ToString() const { return Json::SerializeHumanReadable(Object); }
};

}  // namespace Qorvel::Core::JsonUtil
