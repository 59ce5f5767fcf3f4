#pragma once

#include <cstdint>

#include "core/dispatchers/time_util.h"
#include "core/json/json_value.h"

namespace Qorvel::Qdk::Services::Identity {

/// Writes a time as a text with the seconds since 1970.
inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, Engine::UtcTime& time) const {
    const auto seconds = json.To<std::int64_t>();
    if (seconds) time = Core::Util::TimeUtil::TimestampToDateTime(static_cast<double>(*seconds));
    return seconds.has_value();
  }
  Core::JsonUtil::JsonValue Write(Engine::UtcTime time) const {
    return std::to_string(Core::Util::TimeUtil::DateTimeToTimestamp(time));
  }
} AsUnixText;

}  // namespace Qorvel::Qdk::Services::Identity
