#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Qorvel::Core::Util {

/// The names and values of a query, in order.
using QueryInfoList = std::vector<std::pair<std::string, std::string>>;

namespace UriUtils {

/// The query of an absolute URI as it is written: nothing is decoded. None of a relative URI.
std::optional<QueryInfoList> GetQueryInfoList(std::string_view uri);

/// The URI with these behind its query, as they are: nothing is encoded.
std::string AddQueryInfoList(std::string_view uri, const QueryInfoList& query);

}  // namespace UriUtils

}  // namespace Qorvel::Core::Util
