#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace Engine {

/// The lines of a text, each with the spaces at its end, which may reach beyond `width`. So may a
/// word that is wider. A line ends after a space, within a path or, in Chinese and Japanese,
/// after most characters. `widths` are those of the characters. With `is_even`, the lines are about
/// as long as each other, as far as words allow, but no more in number than otherwise.
std::vector<std::u32string_view> BreakLines(std::u32string_view text, std::span<const float> widths,
                                            float width, bool is_even);

}  // namespace Engine
