/*
 * Turns the layout fields of a rectangle, such as anchor, size and margin, into a placement. Words
 * are first gathered as a side, a part of the parent and a length in units for each axis. The
 * arithmetic at the end then folds margin, pivot and offset into anchors, extra size and position.
 */
#include "engine/stage/read_placement.h"

#include <algorithm>
#include <charconv>

#include "engine/stage/fields.h"

namespace Engine {

namespace {

/// Takes the first word from the text; empty when there is none.
std::string_view TakeWord(std::string_view& text) {
  // The search gives npos for a text of nothing but spaces; the minimum then empties the text
  // instead of cutting beyond its end.
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  const std::string_view word = text.substr(0, text.find(' '));
  text.remove_prefix(word.size());
  return word;
}

/// "100%" is a part of the parent, "96" are units.
bool ReadLength(std::string_view word, float& part, float& units) {
  float number = 0;
  const char* end = word.data() + word.size();
  const auto [rest, error] = std::from_chars(word.data(), end, number);
  if (error != std::errc()) return false;
  // The number ends at the first character that can't belong to it, so what is left must be
  // exactly "%" or nothing: "96px" fails.
  const bool is_part = std::string_view(rest, end) == "%";
  (is_part ? part : units) = is_part ? number / 100 : number;
  return is_part || rest == end;
}

void ReadSize(Fields& fields, Vector2& part, Vector2& units) {
  const auto text = fields.Text("size");
  if (!text) return;
  std::string_view rest = *text;
  // "100% 96" sets part.x to 1 and units.y to 96. The other two values stay as they were, so a
  // part set by "stretch" outlasts a size in units.
  if (!ReadLength(TakeWord(rest), part.x, units.x) ||
      !ReadLength(TakeWord(rest), part.y, units.y) || !TakeWord(rest).empty()) {
    fields.Refuse("size", "a width and a height like 100% 96");
  }
}

void ReadAnchor(Fields& fields, Vector2& side, Vector2& part) {
  const auto text = fields.Text("anchor");
  if (!text) return;
  std::string_view rest = *text;
  // An axis that no word names stays centred, and of two words for one axis the later wins.
  for (auto word = TakeWord(rest); !word.empty(); word = TakeWord(rest)) {
    if (word == "left") {
      side.x = 0;
    } else if (word == "right") {
      side.x = 1;
    } else if (word == "bottom") {
      side.y = 0;
    } else if (word == "top") {
      side.y = 1;
    } else if (word == "stretch") {
      part = {1, 1};
    } else if (word != "center") {
      fields.Refuse("anchor", "stretch, center, or sides like top left");
    }
  }
}

}  // namespace

Placement ReadPlacement(Fields& fields) {
  Vector2 side{0.5f, 0.5f};  // 0 keeps to the left or lower side of the parent, 1 to the other
  Vector2 part;              // of the parent's size
  Vector2 units;             // beyond that part
  Edges margin;
  Vector2 offset;
  Placement place;

  // Goes before the size, whose percentages replace the part that "stretch" sets.
  ReadAnchor(fields, side, part);
  ReadSize(fields, part, units);
  fields.Value("margin", margin);
  fields.Value("offset", offset);
  fields.Value("pivot", place.pivot);
  fields.Value("rotation", place.rotation);
  fields.Value("scale", place.scale);

  const Vector2 begin{margin.left, margin.bottom};
  const Vector2 margins = begin + Vector2{margin.right, margin.top};
  // With side 1 and part 0.25 the anchors are 0.75 and 1, the last quarter of the parent.
  place.anchor_min = side - side * part;
  place.anchor_max = place.anchor_min + part;
  // Margins take from the size only as far as it follows the parent: 20 and 30 make a stretched
  // width 50 smaller, but leave one in units alone.
  place.extra_size = units - part * margins;
  // For side 1, part 0, a right margin of 20, a width of 100 and a pivot of 0.5 this is -20 - 50 =
  // -70, so the right edge ends 20 inside the parent.
  place.anchored_position =
      begin - side * margins + (place.pivot - side) * place.extra_size + offset;
  return place;
}

}  // namespace Engine
