#pragma once

#include <string>
#include <string_view>

#include "core/text/uri_utils.h"

/// How texts are written in addresses, forms and pages. Texts are UTF-8, and bytes go the same way.
namespace Qorvel::Core::Util::HttpUtility {

/// As in a form: a space becomes "+".
std::string UrlEncode(std::string_view text);
/// The same, but for characters outside ASCII, which become "%u" and their 16-bit units.
std::string UrlEncodeUnicode(std::string_view text);
/// Only what can't stand in a path; a query behind it stays as it is.
std::string UrlPathEncode(std::string_view text);
/// Of all three. What is no escape stays.
std::string UrlDecode(std::string_view text);

std::string HtmlEncode(std::string_view text);
/// For a value between quotes.
std::string HtmlAttributeEncode(std::string_view text);
std::string HtmlDecode(std::string_view text);

/// For between the quotes of a string in a script, inside a page as well.
std::string JavaScriptStringEncode(std::string_view text);

/// The query of an address inside a page. What has no "=" is a value without a name.
QueryInfoList ParseQueryString(std::string_view text);
std::string ToQueryString(const QueryInfoList& query);

}  // namespace Qorvel::Core::Util::HttpUtility
