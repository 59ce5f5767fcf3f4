#include "engine/stage/pixels/line_breaks.h"

#include <cstddef>
#include <utility>

namespace Engine {

namespace {

constexpr std::u32string_view NeverFirst =
    U"、。，．・：；？！ー〜～…‥゛゜ヽヾゝゞ々）」』】〉》〕］｝％"
    U"ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ!?),.:;%";
constexpr std::u32string_view NeverLast = U"（「『【〈《〔［｛(";

bool IsIdeograph(char32_t character) {
  return (character >= 0x3400 && character < 0xA000) ||
         (character >= 0xF900 && character < 0xFB00) ||
         (character >= 0x20000 && character < 0x40000);
}

bool IsEastAsian(char32_t character) {
  return IsIdeograph(character) || (character >= 0x3000 && character < 0x3100) ||
         (character >= 0xFF00 && character < 0xFFF0);
}

bool IsKatakana(char32_t character) {
  return character >= 0x30A0 && character < 0x3100;
}

bool IsDigit(char32_t character) {
  return character >= '0' && character <= '9';
}

bool IsOneOf(std::u32string_view characters, char32_t character) {
  return characters.find(character) != std::u32string_view::npos;
}

bool CanBreakBetween(char32_t before, char32_t after) {
  if (before == ' ' || after == ' ') return before == ' ' && after != ' ';
  if (after == '/') return !IsDigit(before) && before != '/';  // in a path, not in "3/10"
  if (!IsEastAsian(before) && !IsEastAsian(after)) return false;
  // What is written in katakana is mostly one word.
  if (IsKatakana(before) && IsKatakana(after)) return false;
  // A number stays with what it counts.
  return !IsDigit(before) && !IsOneOf(NeverLast, before) && !IsOneOf(NeverFirst, after);
}

/// Breaks the text into lines, with as much on each as there is room for.
std::vector<std::u32string_view> Fill(std::u32string_view text, std::span<const float> widths,
                                      float width) {
  std::vector<std::u32string_view> lines;
  std::size_t line = 0;  // first character of the line, and of its last word
  std::size_t word = 0;
  float word_begin = 0;  // from the beginning of the line
  float pen = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (i > 0 && CanBreakBetween(text[i - 1], text[i])) {
      word = i;
      word_begin = pen;
    }
    pen += widths[i];
    if (text[i] == ' ' || pen <= width || word == line) continue;
    lines.push_back(text.substr(line, word - line));
    line = word;
    pen -= word_begin;
    word_begin = 0;
  }
  lines.push_back(text.substr(line));
  return lines;
}

}  // namespace

std::vector<std::u32string_view> BreakLines(std::u32string_view text, std::span<const float> widths,
                                            float width, bool is_even) {
  auto lines = Fill(text, widths, width);
  if (!is_even) return lines;
  // Looks for the smallest width that takes no more lines.
  float narrower = width / 2;
  for (float step = width / 4; step > width / 100; step /= 2) {
    auto even = Fill(text, widths, narrower);
    const bool is_enough = even.size() <= lines.size();
    if (is_enough) lines = std::move(even);
    narrower += is_enough ? -step : step;
  }
  return lines;
}

}  // namespace Engine
