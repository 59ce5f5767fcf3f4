#include "engine/stage/pixels/text_layout.h"

#include "engine/runtime/utf8.h"

namespace Engine {

namespace {

float Share(Alignment alignment) {
  return static_cast<float>(alignment) / 2;
}

/// Sets characters side by side, and lines below each other.
class Typesetter {
 public:
  Typesetter(const Fonts& fonts, const TextStyle& style, float width,
             std::vector<PlacedCharacter>& placed)
      : _fonts(fonts), _style(style), _width(width), _placed(placed) {}

  void Add(char32_t character) {
    const Typeface& typeface = _fonts.For(_style.font, character);
    if (&typeface == _typeface) {
      _pen.x += typeface.Kerning(_placed.back().character, character) * _style.size;
    }
    _typeface = &typeface;
    _placed.push_back({character, _pen});
    _pen.x += typeface.Advance(character) * _style.size;

    if (character == ' ') {
      _word = _placed.size();
      _end_before_word = _end;
      return;
    }
    _end = _pen.x;
    if (_end > _width && _word > _line) MoveWordToNextLine();
  }

  void EndLine() {
    _placed.push_back({'\n', _pen});
    AlignLine(_placed.size(), _end);
    _pen = {0, _pen.y - _style.line_height};
    _typeface = nullptr;
    _word = _line;
    _end = 0;
  }

  float LastLine() const { return _pen.y + _style.line_height; }

 private:
  void MoveWordToNextLine() {
    AlignLine(_word, _end_before_word);
    const Vector2 way{-_placed[_word].place.x, -_style.line_height};
    for (std::size_t i = _word; i < _placed.size(); ++i) _placed[i].place += way;
    _pen += way;
    _end += way.x;
  }

  /// Ends the line before the character `next`.
  void AlignLine(std::size_t next, float width) {
    const float indent = (_width - width) * Share(_style.horizontal);
    for (; _line < next; ++_line) _placed[_line].place.x += indent;
  }

  const Fonts& _fonts;
  const TextStyle& _style;
  const float _width;
  std::vector<PlacedCharacter>& _placed;

  Vector2 _pen;
  const Typeface* _typeface = nullptr;  // of the character before the pen, in this line
  std::size_t _line = 0;                // first character of the line, and of its last word
  std::size_t _word = 0;
  float _end = 0;  // where the line's last character ends, spaces aside
  float _end_before_word = 0;
};

}  // namespace

void LayOutText(const Fonts& fonts, std::string_view text, const TextStyle& style, Vector2 area,
                std::vector<PlacedCharacter>& placed) {
  placed.clear();
  Typesetter typesetter(fonts, style, area.x, placed);
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text);
    if (character == '\n') {
      typesetter.EndLine();
    } else {
      typesetter.Add(character);
    }
  }
  typesetter.EndLine();

  // Capital letters stand in the middle of their line.
  const float height = style.line_height - typesetter.LastLine();
  const float top = area.y - (area.y - height) * Share(style.vertical);
  const float base = top - (style.line_height + fonts.Get(style.font).CapHeight() * style.size) / 2;
  for (auto& character : placed) character.place.y += base;
}

}  // namespace Engine
