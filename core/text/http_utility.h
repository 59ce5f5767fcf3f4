#pragma once

#include <string>
#include <string_view>

#include "core/text/uri_utils.h"

/// Encodes and decodes texts in addresses, forms and HTML pages. Texts are UTF-8; bytes are treated
/// the same way.
namespace Qorvel::Core::Util::HttpUtility {

/// As in a form: a space becomes "+".
std::string UrlEncode(std::string_view text);
/// The same, but characters outside ASCII become "%u" and their 16-bit units.
std::string UrlEncodeUnicode(std::string_view text);
/// Encodes only what a path can't hold. A query after the path stays as it is.
std::string UrlPathEncode(std::string_view text);
/// Encodes a name that stands between two slashes of a path. "@" and "+" stay.
std::string UrlSegmentEncode(std::string_view text);
/// Decodes all these forms. What isn't a valid escape stays as it is.
std::string UrlDecode(std::string_view text);

std::string HtmlEncode(std::string_view text);
/// For the value of an attribute, between quotes.
std::string HtmlAttributeEncode(std::string_view text);
std::string HtmlDecode(std::string_view text);

/// For a string literal in a script, also when the script is part of a page.
std::string JavaScriptStringEncode(std::string_view text, bool with_quotes = false);

/// Reads the query of an address that stands in an HTML page. A part without "=" is a value without
/// a name.
QueryInfoList ParseQueryString(std::string_view text);
std::string ToQueryString(const QueryInfoList& query);

}  // namespace Qorvel::Core::Util::HttpUtility
