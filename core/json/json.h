#pragma once

#include <string>
#include <string_view>

#include "core/json/json_value.h"

/// Turns JSON text into values, and values into JSON text.
namespace Qorvel::Core::JsonUtil::Json {

/// Reads the first value of the text. It tolerates missing and extra commas, and reads unknown
/// words as null. An object, a list or a text that doesn't end is null, and so is a text with a
/// "\u" that isn't followed by four digits. A text that is nested too deeply is null as a whole.
/// Whole numbers become integers, others doubles.
JsonValue Deserialize(std::string_view text);

/// In one line. Characters outside ASCII are escaped.
std::string Serialize(const JsonValue& value);
/// The same with a line for each member of an object.
std::string SerializeHumanReadable(const JsonValue& value);

}  // namespace Qorvel::Core::JsonUtil::Json

namespace Qorvel::Core::JsonUtil {

/// An object for a log line. It is turned into text, with line breaks, only if the line is really
/// logged.
struct JsonToStringWrapper {
  const JsonObject& Object;
  std::string ToString() const { return Json::SerializeHumanReadable(Object); }
};

}  // namespace Qorvel::Core::JsonUtil
