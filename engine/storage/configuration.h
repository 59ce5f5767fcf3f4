#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/runtime/current.h"

namespace Engine {

/// Addresses, ids and keys of the services behind the program, which are no part of its source. A
/// value that isn't there leaves the service behind it off. `config/example.conf` lists them all.
class Configuration {
 public:
  /// What the file says that GLINTARA_CONFIG names, or else the user's "glintara/glintara.conf".
  static const Configuration& Current();

  /// Lines of "name = value"; those that begin with a "#" are comments.
  explicit Configuration(std::string_view text);

  std::optional<std::string> Get(std::string_view name) const;

 private:
  std::map<std::string, std::string, std::less<>> _values;
};

}  // namespace Engine
