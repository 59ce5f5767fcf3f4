#pragma once

#include <array>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core {

/// Two to four numbers: "2023.1", "2023.1.0". The second of these is the greater one.
class Version {
 public:
  constexpr Version(int major, int minor, int build = None, int revision = None)
      : _numbers{major, minor, build, revision} {}

  static std::optional<Version> Parse(std::string_view text);

  int Major() const { return _numbers[0]; }
  int Minor() const { return _numbers[1]; }
  /// -1 when the version doesn't have this number.
  int Build() const { return _numbers[2]; }
  int Revision() const { return _numbers[3]; }

  std::string ToString() const;

  auto operator<=>(const Version&) const = default;

 private:
  static constexpr int None = -1;

  std::array<int, 4> _numbers;
};

}  // namespace Qorvel::Core
