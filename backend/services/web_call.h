#pragma once

#include <exception>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/record_json.h"
#include "engine/network/http.h"

namespace Glintara::Servers {

/// None for a text that can't be read as such a record.
template <Qorvel::Record T>
std::optional<T> ReadJson(std::string_view text) {
  try {
    return Qorvel::FromJson<T>(text);
  } catch (const std::exception&) {  // nobody may log it: it says what stands in the text
    return {};
  }
}

/// A request as the end points see it.
struct WebCall {
  const Engine::HttpRequest& request;
  /// What stands in the path where its end point has a "*".
  std::vector<std::string> parts;

  /// Empty when it isn't there. Names are matched without regard to case.
  std::string_view Header(std::string_view name) const;
  /// What follows the scheme, such as "Bearer ", in the header for that.
  std::string_view Token(std::string_view scheme) const;
  /// What follows "name=" behind the "?", decoded.
  std::string Parameter(std::string_view name) const;

  template <Qorvel::Record T>
  std::optional<T> Body() const {
    return ReadJson<T>(request.body);
  }
};

/// An answer of JSON text.
Engine::HttpResponse Json(int status, std::string text);
template <Qorvel::Record T>
Engine::HttpResponse Json(int status, const T& record) {
  return Json(status, Qorvel::ToJson(record));
}

}  // namespace Glintara::Servers
