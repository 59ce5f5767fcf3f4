#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Formats and checks texts that players see or type.
namespace Qtr::Utils::TextUtils {

constexpr std::string_view DefaultLocalizedTimeFormat = "{0:00}:{1:00}:{2:00}";
constexpr std::string_view SpacedTimeFormat = "{0:00} {1:00} {2:00}";

/// Whether this can be an e-mail address, with an ending like ".com".
bool ValidateEmail(std::string_view text);

/// What is left of a day and more, as days and hours where `show_days` says so; else as hours,
/// minutes and seconds.
std::string FormatTime(std::int64_t seconds, bool show_days, std::string_view day_format,
                       std::string_view time_format = DefaultLocalizedTimeFormat);

// These follow the rules of the player's language.

/// "6d 23h"
std::string FormatTime(std::int64_t seconds, bool show_days);
/// For counters and scores: 12500 is "12,500".
std::string FormatCount(std::int64_t count);
/// "METEOR", for texts of the game. Those of servers are in any language: `ToUpper`.
std::string InCapitals(std::string_view text);

/// "Alexandria Beta Gamma" is "Alexandria B. G.", and "Friend 30" needn't be shorter.
std::string GetShortName(std::string_view name);
std::string GetShortName(std::string_view first, std::string_view second);
/// For sentences, which have room for 16 characters of a name. Longer ones are shortened.
std::string GetNameForSentence(std::string_view name);

/// The first characters of the text; all when `limit` is negative.
std::string_view LimitCharacters(std::string_view text, int limit);

}  // namespace Qtr::Utils::TextUtils
