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

/// Splits the query of an absolute URI into names and values, without decoding them. None for a
/// relative URI.
std::optional<QueryInfoList> GetQueryInfoList(std::string_view uri);

/// Adds these to the query of the URI, without encoding them.
std::string AddQueryInfoList(std::string_view uri, const QueryInfoList& query);

/// Whether it is a whole address with http or https. What comes from outside has to be one before
/// it is fetched or opened.
bool IsWebAddress(std::string_view uri);

}  // namespace UriUtils

}  // namespace Qorvel::Core::Util
