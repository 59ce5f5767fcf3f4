/*
 * Finds the headers, tokens and query values that end points need in a raw request, and builds
 * their JSON answers. Header and Token return views into the request, so it must outlive them,
 * while Parameter returns a copy. A missing value looks the same as an empty one.
 */
#include "backend/services/web_call.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "core/text/http_utility.h"
#include "core/text/uri_utils.h"

namespace Glintara::Servers {

namespace HttpUtility = Qorvel::Core::Util::HttpUtility;

std::string_view WebCall::Header(std::string_view name) const {
  const auto is_same = [](char left, char right) {
    // The casts are needed because tolower is undefined for negative values, which a plain char
    // may have beyond ASCII.
    return std::tolower(static_cast<unsigned char>(left)) ==
           std::tolower(static_cast<unsigned char>(right));
  };
  for (const auto& [key, value] : request.headers) {
    if (std::ranges::equal(key, name, is_same)) return value;
  }
  return {};
}

std::string_view WebCall::Token(std::string_view scheme) const {
  const std::string_view shown = Header("Authorization");
  // The scheme must match exactly: "Bearer " turns "Bearer abc" into "abc", but "bearer abc" into
  // nothing.
  return shown.starts_with(scheme) ? shown.substr(scheme.size()) : std::string_view();
}

std::string WebCall::Parameter(std::string_view name) const {
  const auto query = request.url.find('?');
  if (query == std::string::npos) return {};
  for (const auto& [key, value] : HttpUtility::ParseQueryString(request.url.substr(query + 1))) {
    if (key == name) return value;
  }
  return {};
}

Engine::HttpResponse Json(int status, std::string text) {
  return {
      .status = status, .headers = {{"Content-Type", "application/json"}}, .body = std::move(text)};
}

}  // namespace Glintara::Servers
