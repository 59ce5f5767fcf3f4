#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Qorvel::Core::JsonUtil {

enum class Escape { Decoded, UnknownLetter, BadHexDigit };

/// Decodes the escape whose backslash stands before `position`, and moves behind it. When it is
/// bad, `position` stops at the letter or digit that is wrong, or at the end that came too early.
Escape AppendEscaped(std::string& text, std::string_view written, std::size_t& position);

/// Writes a JSON string that shows the text as it is, but for control characters.
void AppendQuoted(std::string& json, std::string_view text);
/// Writes a JSON string in ASCII alone.
void AppendQuotedAscii(std::string& json, std::string_view text);
/// Writes a JSON string that does no harm in a script inside a page.
void AppendQuotedForScript(std::string& json, std::string_view text);

}  // namespace Qorvel::Core::JsonUtil
