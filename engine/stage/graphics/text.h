#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/stage/graphics/graphic.h"
#include "engine/stage/pixels/text_layout.h"

namespace Engine {

/// Writes a text into the rectangle of its object. In a layout, "{Popups/ok}" stands for a text by
/// table and key, in the player's language.
class Text final : public Graphic {
 public:
  const std::string& GetText() const { return _text; }
  void SetText(std::string text);
  /// What `write` returns, now and whenever the language has changed.
  void SetText(std::function<std::string()> write);
  /// The text by its table and key, also when the language changes later.
  void SetKey(std::string key);

  const TextStyle& Style() const { return _style; }
  void SetStyle(const TextStyle& style);

  /// The width of its widest line, in the size of its style.
  float Width();

  /// A rim around the characters with a solid lip below, for light text on a colour; none on cream.
  void SetOutline(std::optional<Color> color) { _outline = color; }

  /// Where a caret stands after so many characters, on the base line and in the space of the
  /// object.
  Vector2 CaretPlace(std::size_t characters);
  /// The number of characters before the caret when it stands as near to `place` as possible.
  std::size_t CaretNear(Vector2 place);

  void Draw(const Brush& brush) override;

 protected:
  void Bind(Fields& fields) override;

 private:
  void Replace(std::string text);
  void Place();
  void DrawGlyphs(const Brush& brush, const Typeface::Outline& outline, Color color) const;

  std::string _text;
  Handle _following_language;
  TextStyle _style;
  std::optional<float> _smallest_size;  // how small it may become to fit into the rectangle
  std::optional<Color> _outline;

  std::optional<float> _width;
  PlacedText _placed;
  float _placed_size = 0;             // of its characters
  std::optional<Vector2> _placed_in;  // the size of the rectangle it is placed for
};

}  // namespace Engine
