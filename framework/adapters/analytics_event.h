#pragma once

#include <cstdint>
#include <string>

namespace Qtr::Tracking {

/// An event that is counted, with five levels that say what it belongs to, from the broadest to the
/// narrowest.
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
