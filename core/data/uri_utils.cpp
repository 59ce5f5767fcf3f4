#include "core/data/uri_utils.h"

#include <algorithm>

namespace Qorvel::Core::Util::UriUtils {

std::optional<QueryInfoList> GetQueryInfoList(std::string_view uri) {
  const std::size_t scheme_end = uri.find_first_of(":/?#");
  if (scheme_end == std::string_view::npos || scheme_end == 0 || uri[scheme_end] != ':') return {};
  uri = uri.substr(0, uri.find('#'));
  std::string_view query = uri.substr(std::min(uri.find('?'), uri.size()));
  query.remove_prefix(std::min(query.find_first_not_of('?'), query.size()));

  QueryInfoList list;
  while (!query.empty()) {
    const std::string_view part = query.substr(0, query.find_first_of("&;"));
    query.remove_prefix(std::min(part.size() + 1, query.size()));
    if (part.empty()) continue;
    const std::size_t name_end = std::min(part.find('='), part.size());
    list.emplace_back(part.substr(0, name_end), part.substr(std::min(name_end + 1, part.size())));
  }
  return list;
}

std::string AddQueryInfoList(std::string_view uri, const QueryInfoList& query) {
  const std::size_t fragment = std::min(uri.find('#'), uri.size());
  std::string extended(uri.substr(0, fragment));
  char separator = extended.find('?') == std::string::npos ? '?' : '&';
  for (const auto& [name, value] : query) {
    extended += separator + name + '=' + value;
    separator = '&';
  }
  return extended += uri.substr(fragment);
}

}  // namespace Qorvel::Core::Util::UriUtils
