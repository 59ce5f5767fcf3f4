/*
 * Takes queries apart, extends them and checks web addresses, working on the text alone without
 * decoding or encoding. The fragment after "#" is never treated as part of the query.
 */
#include "core/text/uri_utils.h"

#include <algorithm>

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Util::UriUtils {

std::optional<QueryInfoList> GetQueryInfoList(std::string_view uri) {
  const std::size_t scheme_end = uri.find_first_of(":/?#");
  // A scheme needs a colon before any of the other marks, so "/a:b" counts as relative.
  if (scheme_end == std::string_view::npos || scheme_end == 0 || uri[scheme_end] != ':') return {};
  uri = uri.substr(0, uri.find('#'));
  // Without a "?" the position is cut to the size, which leaves an empty query and an empty list.
  std::string_view query = uri.substr(std::min(uri.find('?'), uri.size()));
  query.remove_prefix(std::min(query.find_first_not_of('?'), query.size()));

  QueryInfoList list;
  while (!query.empty()) {
    std::string_view value = Engine::TakeUntil(query, "&;");
    // Skips empty pieces, as in "a=1&&b=2".
    if (value.empty()) continue;
    const std::string_view name = Engine::TakeUntil(value, "=");
    list.emplace_back(name, value);
  }
  return list;
}

std::string AddQueryInfoList(std::string_view uri, const QueryInfoList& query) {
  // New pairs go before the fragment: "x?a=1#top" with b=2 becomes "x?a=1&b=2#top".
  const std::size_t fragment = std::min(uri.find('#'), uri.size());
  std::string extended(uri.substr(0, fragment));
  char separator = extended.find('?') == std::string::npos ? '?' : '&';
  for (const auto& [name, value] : query) {
    extended += separator + name + '=' + value;
    separator = '&';
  }
  return extended += uri.substr(fragment);
}

bool IsWebAddress(std::string_view uri) {
  const std::string begin = Engine::InLowerCase(uri.substr(0, 8));
  if (begin != "https://" && !begin.starts_with("http://")) return false;
  const std::string_view host = uri.substr(begin == "https://" ? 8 : 7);
  const auto is_printable = [](unsigned char character) { return character > ' '; };
  // This view runs to the end of the address, so a space or control character in the path or query
  // is refused too.
  return !host.empty() && host.find_first_of("/?#") != 0 && std::ranges::all_of(host, is_printable);
}

}  // namespace Qorvel::Core::Util::UriUtils
