#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/runtime/current.h"

namespace Engine {

/// Addresses, ids and keys of the services behind the program, which aren't part of its source. A
/// service whose value is missing is switched off. `config/example.conf` lists them all.
class Configuration {
 public:
  /// Read from the file that GLINTARA_CONFIG names, otherwise from "glintara/glintara.conf" in the
  /// user's configuration folder.
  static const Configuration& Current();

  /// Lines of "name = value"; those that begin with a "#" are comments.
  explicit Configuration(std::string_view text);

  std::optional<std::string> Get(std::string_view name) const;

  /// Adds the values that are missing.
  void Complete(Configuration others) { _values.merge(others._values); }

 private:
  std::map<std::string, std::string, std::less<>> _values;
};

}  // namespace Engine
