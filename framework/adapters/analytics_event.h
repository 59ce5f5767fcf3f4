#pragma once

#include <cstdint>
#include <string>

namespace Qtr::Tracking {

/// Something that is counted, and where it belongs: five levels, from the broadest on.
struct AnalyticsEvent {
  std::string Counter;
  std::int64_t Value = 0;
  std::string Attribute;
  std::string Kingdom;
  std::string Phylum;
  std::string Class;
  std::string Family;
  std::string Genus;
};

}  // namespace Qtr::Tracking
