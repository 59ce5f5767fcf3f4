#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Qorvel::Core::JsonUtil {

enum class Escape { Decoded, UnknownLetter, BadHexDigit };

/// Decodes the escape whose backslash is just before `position`, and moves `position` to its end.
/// When the escape is wrong, `position` stops at the character that is wrong, or at the end of the
/// text.
Escape AppendEscaped(std::string& text, std::string_view written, std::size_t& position);

/// Writes a JSON string in which only control characters, quotes and backslashes are escaped.
void AppendQuoted(std::string& json, std::string_view text);
/// Writes a JSON string in which everything outside ASCII is escaped.
void AppendQuotedAscii(std::string& json, std::string_view text);
/// Writes a JSON string that is safe inside a script in an HTML page.
void AppendQuotedForScript(std::string& json, std::string_view text);

}  // namespace Qorvel::Core::JsonUtil
