/*
 * Writes into a field of one line and one of several by handing made-up SDL events to
 * TextField::Read, with taps to choose the field and the caret. It checks the text, the calls to
 * listeners, the state of the keyboard and where the caret stands. Events reach a field only after
 * a tap has given it the focus, and the caret is measured only after a frame has laid it out.
 */
#include "engine/stage/touch/text_field.h"

#include <cstring>
#include <gtest/gtest.h>
#include <string>

#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touch_fixture.h"

namespace Engine {
namespace {

constexpr Vector2 OnLine{540, 1400};
constexpr Vector2 OnArea{540, 800};
constexpr Vector2 Beside{540, 1700};

class TextFieldTest : public Testing::TouchTest {
 protected:
  TextFieldTest() {
    // Places count from a corner of the screen, local positions from its middle: OnLine becomes
    // {0, 440}.
    line.Owner().SetLocalPosition(OnLine - Vector2{540, 960});
    area.Owner().SetLocalPosition(OnArea - Vector2{540, 960});
    Run();
  }

  void Write(const std::string& text, std::uint32_t type = SDL_TEXTINPUT) {
    SDL_Event event{.text = {.type = type}};
    // SDL has 32 bytes for the text, and the last one stays zero to end it. Events for writing and
    // for composing hold the text at the same place, so filling one serves both.
    std::strncpy(event.text.text, text.c_str(), sizeof(event.text.text) - 1);
    TextField::Read(event);
  }

  void Press(SDL_Keycode key) {
    SDL_Event event{.key = {.type = SDL_KEYDOWN, .keysym = {.sym = key}}};
    TextField::Read(event);
  }

  /// Where the caret stands, from the lower left of the field.
  Vector2 Caret(const TextField& field) {
    // The caret gets its place in OnLayout, so a frame has to pass first.
    Run();
    const Object& caret = *field.Owner().Child("Caret");
    return field.Owner().ToWorld().Inverse() * caret.Position() - field.Owner().Area().Min();
  }

  TextField& line = *Template("InputField").Make(canvas).Get<TextField>();
  TextField& area = *Template("InputArea").Make(canvas).Get<TextField>();
};

TEST_F(TextFieldTest, TakesWhatIsWrittenWhileItIsInUse) {
  int changes = 0;
  const Handle listener = line.OnChange([&] { ++changes; });
  line.SetText("mi");
  Write("lost");
  EXPECT_EQ(line.GetText(), "mi");
  EXPECT_EQ(changes, 0);

  Tap(OnLine);
  EXPECT_TRUE(SDL_IsTextInputActive());
  Write("ra\u00e9");
  EXPECT_EQ(line.GetText(), "mira\u00e9");
  Press(SDLK_BACKSPACE);
  EXPECT_EQ(line.GetText(), "mira");
  // One call for the writing and one for the backspace, though that removed two bytes; SetText
  // made none.
  EXPECT_EQ(changes, 2);

  Tap(OnArea);
  Write("Hello");
  Press(SDLK_RETURN);
  Write("you");
  EXPECT_EQ(area.GetText(), "Hello\nyou");
  // There are only 9 characters; the other presses find nothing before the caret and do nothing.
  for (int i = 0; i < 20; ++i) Press(SDLK_BACKSPACE);
  EXPECT_EQ(area.GetText(), "");

  Tap(Beside);
  EXPECT_FALSE(SDL_IsTextInputActive());
  Write("lost");
  EXPECT_EQ(area.GetText() + line.GetText(), "mira");
}

TEST_F(TextFieldTest, ShowsWhatTheKeyboardPutsTogether) {
  Tap(OnLine);
  const Vector2 empty = Caret(line);
  Write("ni", SDL_TEXTEDITING);
  EXPECT_GT(Caret(line).x, empty.x);
  EXPECT_EQ(line.GetText(), "");
  // The keyboard clears what it was composing before it sends the finished character.
  Write("", SDL_TEXTEDITING);
  Write("\u4f60");
  EXPECT_EQ(line.GetText(), "\u4f60");

  Write("hao", SDL_TEXTEDITING);
  Press(SDLK_RETURN);  // the composed text stays
  EXPECT_EQ(line.GetText(), "\u4f60hao");
}

TEST_F(TextFieldTest, WritesWhereItIsTapped) {
  area.SetText("\u00c9lodie won\nagain");
  Tap(OnArea);  // far below the last line
  Write("!");
  EXPECT_EQ(area.GetText(), "\u00c9lodie won\nagain!");

  // Its first line lies 66 below the upper edge, its text 36 from the left.
  const Vector2 corner = OnArea + Vector2{-436 + 36, 240 - 50};
  // Far to the right of the first line, the caret lands before the line break.
  Tap(corner + Vector2{800, 0});
  Write("?");
  Tap(corner);
  Write("C");
  // One line further down, the caret stands at the start of "again", so the backspace removes the
  // line break and joins the lines.
  Tap(corner + Vector2{0, -62});
  Press(SDLK_BACKSPACE);
  EXPECT_EQ(area.GetText(), "C\u00c9lodie won?again!");
}

TEST_F(TextFieldTest, TheCaretBlinksWhileTheFieldIsInUse) {
  const auto shown = [&] {
    int frames = 0;
    for (int i = 0; i < 20; ++i) {
      main.Frame(Seconds{0.1});
      frames += line.Owner().Child("Caret")->IsActive();
    }
    return frames;
  };
  EXPECT_EQ(shown(), 0);
  Tap(OnLine);
  // 20 frames of 0.1 seconds make two seconds, and the caret is shown for the first half of each:
  // about 10 frames.
  EXPECT_NEAR(shown(), 10, 2);
  Tap(Beside);
  EXPECT_EQ(shown(), 0);
}

TEST_F(TextFieldTest, KeepsTheCaretInView) {
  Tap(OnLine);
  const Vector2 first = Caret(line);
  Write("m");
  EXPECT_GT(Caret(line).x, first.x);
  // Two events, as one holds no more than 31 bytes.
  Write(std::string(30, 'm'));
  Write(std::string(30, 'm'));
  EXPECT_NEAR(Caret(line).x, 872 - 36 - 5, 1);
  EXPECT_EQ(Caret(line).y, first.y);

  Tap(OnArea);
  EXPECT_GT(Caret(area).y, 380);
  for (int i = 0; i < 12; ++i) Press(SDLK_RETURN);
  EXPECT_NEAR(Caret(area).y, 20 + 52 * 0.2f, 1);
  Tap(Beside);
  // Without the focus the text returns to its unshifted place, and its last line, with the caret,
  // lies below the field.
  EXPECT_LT(Caret(area).y, 0);
}

TEST_F(TextFieldTest, FullLinesStayWhereTheyAre) {
  Tap(OnArea);
  for (int i = 0; i < 60; ++i) {
    Write("m");
    const Object& text = *area.Owner().Child("Text");
    Run();
    // Checked after every letter, as the text could shift just when a line is full and the caret
    // would stand beyond its edge.
    ASSERT_EQ(text.AnchoredPosition().x, 0) << "after " << i;
  }
}

TEST_F(TextFieldTest, LosesTheKeyboardWhenItGoes) {
  Tap(OnLine);
  // Destroying the field disables it, and that makes it leave and stop the text input.
  line.Owner().DestroyNow();
  EXPECT_FALSE(SDL_IsTextInputActive());
  Write("lost");
}

}  // namespace
}  // namespace Engine
