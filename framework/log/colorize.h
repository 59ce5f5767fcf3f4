#pragma once

#include <string>
#include <string_view>

#include "core/text/text.h"

/// Marks a part of a log line for tools that show colours:
/// `"lost" % Colorize::Red` is "<color=#FF0000>lost</color>".
namespace Qtr::Systems::Logging::Colorize {

struct Color {
  std::string_view Name;
};

inline std::string operator%(std::string_view text, Color color) {
  return Qorvel::Core::Format("<color={0}>{1}</color>", color.Name, text);
}

inline constexpr Color Red{"#FF0000"}, Yellow{"#FFEB04"}, Green{"#00FF00"}, Blue{"#0000FF"},
    Cyan{"#00FFFF"}, Magenta{"#FF00FF"}, White{"#FFFFFF"}, Orange{"#FFA500"}, Olive{"#808000"},
    Purple{"#800080"}, DarkRed{"#8B0000"}, DarkGreen{"#006400"}, DarkOrange{"#FF8C00"},
    Gold{"#FFD700"};

}  // namespace Qtr::Systems::Logging::Colorize
