/*
 * Fills a record of settings from the texts of a configuration. `ReadSettings` goes through the
 * record's members, builds the key from group and name, and hands a text that is there to
 * `ReadSetting`, which chooses how to read it at compile time by the member's type. A member
 * without a text keeps its value. When a text can't be read, the members before it have already
 * changed.
 */
#pragma once

#include <concepts>
#include <stdexcept>
#include <string>

#include "core/json/record_json.h"
#include "core/values/string_util.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/configuration.h"

namespace Qorvel::Metrics {

namespace Detail {

template <class T>
bool ReadSetting(const std::string& text, T& value) {
  using Core::Util::StringUtil::TryParseInvariant;
  if constexpr (std::same_as<T, std::string>) {
    value = text;
    return true;
  } else if constexpr (Qorvel::Detail::HasEnumTexts<T>) {
    // Upper and lower case make no difference here: `High` reads like `high`.
    return Qorvel::Detail::FromEnumText(Engine::InLowerCase(text), value);
  } else if constexpr (std::same_as<T, Engine::Seconds>) {
    // Fractions are possible: `0.5` is half a second.
    const auto seconds = TryParseInvariant<double>(text);
    if (seconds) value = Engine::Seconds{*seconds};
    return seconds.has_value();
  } else {
    const auto read = TryParseInvariant<T>(text);
    if (read) value = *read;
    return read.has_value();
  }
}

}  // namespace Detail

/// Changes what the configuration has for the members of a record, with times in seconds:
/// `analytics.MaxFrameTimeStored = 0`. Throws an `std::invalid_argument` for a value that can't be
/// read.
template <class Settings>
void ReadSettings(const Engine::Configuration& configuration, const std::string& group,
                  Settings& settings) {
  Settings::Members(settings, [&](const char* name, auto& value) {
    const std::string key = group + '.' + name;
    const auto text = configuration.Get(key);
    if (text && !Detail::ReadSetting(*text, value)) {
      throw std::invalid_argument("Can't read this " + key + " of the configuration: " + *text);
    }
  });
}

}  // namespace Qorvel::Metrics
