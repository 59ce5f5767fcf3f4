#pragma once

#include <exception>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/record_json.h"
#include "engine/network/http.h"

namespace Glintara::Servers {

/// Reads a record from JSON. None when the text doesn't hold one.
template <Qorvel::Record T>
std::optional<T> ReadJson(std::string_view text) {
  try {
    return Qorvel::FromJson<T>(text);
  } catch (const std::exception&) {  // never log it: it quotes the text, which may be secret
    return {};
  }
}

/// A request as the end points see it.
struct WebCall {
  const Engine::HttpRequest& request;
  /// The parts of the path for which its end point has a "*".
  std::vector<std::string> parts;

  /// The value of a header, whose name may be in capitals or not. Empty when it is missing.
  std::string_view Header(std::string_view name) const;
  /// The token in the "Authorization" header, without its scheme, such as "Bearer ".
  std::string_view Token(std::string_view scheme) const;
  /// The decoded value of "name=" in the query of the address.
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
