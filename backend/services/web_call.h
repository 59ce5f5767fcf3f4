#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/network/http.h"

namespace Glintara::Servers {

/// A request as the end points see it.
struct WebCall {
  const Engine::HttpRequest& request;
  /// Without what follows a "?".
  std::string path;
  std::string query;
  /// What stands in the path where its end point has a "*".
  std::vector<std::string> parts;

  /// Empty when it isn't there. Names are matched without regard to case.
  std::string_view Header(std::string_view name) const;
};

/// An answer of JSON text.
Engine::HttpResponse Json(int status, std::string text);

}  // namespace Glintara::Servers
