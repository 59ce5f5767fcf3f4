#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core::Platform {

/// "14.0", with up to two more numbers.
struct Version {
  int Major = 0;
  int Minor = 0;
  int Build = -1;  // -1 when it is not given
  int Revision = -1;

  /// None unless the text is two to four numbers with points between them.
  static std::optional<Version> Parse(std::string_view text);

  std::string ToString() const;
  auto operator<=>(const Version&) const = default;
};

}  // namespace Qorvel::Core::Platform
