#pragma once

#include <string>

#include "engine/runtime/current.h"

namespace Qtr::Build {

/// The version of the running program, which the build writes into a resource file; "0" when that
/// is missing.
class GameVersion {
 public:
  static constexpr auto ResourceName = "BuildConfig";

  static const GameVersion& Current() { return *Engine::current<GameVersion>; }

  explicit GameVersion(const std::string& resource_name = ResourceName, bool is_debug = false);

  const std::string& BuildVersion() const { return _version; }
  const std::string& BuildNumber() const { return _number; }
  /// The version and the build number, "1.4.2.317".
  std::string Version() const;

 private:
  std::string _version = "0";
  std::string _number = "0";
  bool _is_debug;
  Engine::MakeCurrent<GameVersion> _current{*this};
};

}  // namespace Qtr::Build
