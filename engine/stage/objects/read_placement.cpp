/*
 * Turns the layout fields of an object into a `Placement`. The anchor is read first, as "stretch"
 * sets a size that the `size` field may replace. The margin is worked in last, as it adds to the
 * size and the offset already read.
 */
#include "engine/stage/objects/read_placement.h"

#include <cmath>
#include <string>
#include <string_view>
#include <vector>

#include "engine/runtime/plain_text.h"
#include "engine/stage/objects/fields.h"

namespace Engine {

namespace {

/// "100%" is a part of the parent, "96" are units.
bool ReadLength(std::string_view text, float& part, float& units) {
  const bool is_percent = text.ends_with('%');
  if (is_percent) text.remove_suffix(1);
  const auto number = ToNumber<float>(text);
  if (!number || !std::isfinite(*number)) return false;
  // Both are written, so "96" also clears the part that "stretch" has set.
  part = is_percent ? *number / 100 : 0;
  units = is_percent ? 0 : *number;
  return true;
}

void ReadSize(Fields& fields, Placement& place) {
  std::vector<std::string> lengths;
  fields.Value("size", lengths);
  // Without a size, what the anchor has set stays.
  if (lengths.empty()) return;
  if (lengths.size() != 2 || !ReadLength(lengths[0], place.part.x, place.units.x) ||
      !ReadLength(lengths[1], place.part.y, place.units.y)) {
    fields.Refuse("size", "a width and a height like 100% 96");
  }
}

void ReadAnchor(Fields& fields, Placement& place) {
  std::vector<std::string> words;
  fields.Value("anchor", words);
  for (const std::string& word : words) {
    float part = 0;
    float units = 0;
    // The first word is the horizontal part, a later one the vertical: "25% 100%" gives the side
    // (0.25, 1).
    if (word.ends_with('%') && ReadLength(word, part, units)) {
      (&word == &words.front() ? place.side.x : place.side.y) = part;
    } else if (word == "left") {
      place.side.x = 0;
    } else if (word == "right") {
      place.side.x = 1;
    } else if (word == "bottom") {
      place.side.y = 0;
    } else if (word == "top") {
      place.side.y = 1;
    } else if (word == "stretch") {
      place.part = {1, 1};
    } else if (word != "center") {
      fields.Refuse("anchor", "center, stretch, sides like top left, or parts like 25% 100%");
    }
  }
}

}  // namespace

Placement ReadPlacement(Fields& fields) {
  Placement place;
  Edges margin;
  ReadAnchor(fields, place);
  ReadSize(fields, place);
  fields.Value("margin", margin);
  fields.Value("offset", place.anchored_position);
  fields.Value("pivot", place.pivot);
  fields.Value("rotation", place.rotation);
  fields.Value("scale", place.scale);

  const Vector2 lower_left{margin.left, margin.bottom};
  const Vector2 margins = lower_left + Vector2{margin.right, margin.top};
  // A size in units stays as it is. When stretched, a margin of "24 48 24 0" adds up to (48, 48),
  // so the units become -48 both ways.
  place.units -= place.part * margins;
  // Side 0 moves in by the left or bottom margin, side 1 back by the right or top one. In the
  // middle, the same margin moves it by 24 - 24 = 0 and 0 - 24 = -24.
  place.anchored_position += lower_left - place.side * margins;
  return place;
}

}  // namespace Engine
