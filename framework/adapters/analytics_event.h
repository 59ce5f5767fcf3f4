#pragma once

#include <cstdint>
#include <string>

#include "core/text/text.h"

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

  std::string ToString() const {
    return Qorvel::Core::Format(
        " Counter = {0}\n Value = {1}\n Attribute = {2}\n Kingdom = {3}\n Phylum = {4}\n"
        " Class = {5}\n Family = {6}\n Genus = {7}\n",
        Counter, Value, Attribute, Kingdom, Phylum, Class, Family, Genus);
  }
};

}  // namespace Qtr::Tracking
