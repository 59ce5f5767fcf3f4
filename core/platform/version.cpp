/*
 * Reads and writes versions of two to four numbers. The numbers not given keep their -1, which
 * ToString leaves out, so "14.0" comes back as "14.0".
 */
#include "core/platform/version.h"

#include <charconv>

namespace Qorvel::Core::Platform {

std::optional<Version> Version::Parse(std::string_view text) {
  Version version;
  int count = 0;
  const char* next = text.data();
  const char* const end = text.data() + text.size();
  for (int Version::* part :
       {&Version::Major, &Version::Minor, &Version::Build, &Version::Revision}) {
    const auto [after, error] = std::from_chars(next, end, version.*part);
    // from_chars accepts a minus sign, but -1 is kept for a number that is not given. Empty parts,
    // as in "14.", and numbers too large for an int fail here too.
    if (error != std::errc() || version.*part < 0) return std::nullopt;
    ++count;
    if (after == end) return count >= 2 ? std::optional(version) : std::nullopt;
    if (*after != '.') return std::nullopt;
    next = after + 1;
  }
  // Reached when a point follows the fourth number, as in "1.2.3.4.5".
  return std::nullopt;
}

std::string Version::ToString() const {
  std::string text = std::to_string(Major) + '.' + std::to_string(Minor);
  if (Build >= 0) text += '.' + std::to_string(Build);
  if (Revision >= 0) text += '.' + std::to_string(Revision);
  return text;
}

}  // namespace Qorvel::Core::Platform
