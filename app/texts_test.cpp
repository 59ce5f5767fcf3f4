/*
 * Checks the texts of the game in two ways. The first tests compare the text files with the keys
 * in the sources and with each other; the others start a game with an additional, longer language
 * and measure whether the words stay within their places. For that they put a layout on a canvas,
 * switch the language or set the text, and walk the places of the caret.
 */
#include "engine/storage/texts.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <gmock/gmock.h>
#include <optional>
#include <re2/re2.h>
#include <set>
#include <string>

#include "app/game.h"
#include "core/text/text.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/tap.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"
#include "engine/storage/temporary_folder.h"
#include "framework/screens/popup_system.h"
#include "game/settings/settings.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Qtr::Popups::PopupSystem;

// A file that can't be read fails the test by name, but the caller goes on with what ReadFile
// gave.
std::string Read(const std::filesystem::path& file) {
  std::error_code error;
  std::string text = ReadFile(file, error);
  EXPECT_FALSE(error) << file;
  return text;
}

/// "{0}" and the like.
std::multiset<std::string> Placeholders(const std::string& text) {
  // A multiset, so that a placeholder used twice must be there twice in a translation, while the
  // order is free: "{0} of {1}" matches "{1}: {0}".
  std::multiset<std::string> placeholders;
  re2::StringPiece rest(text);
  for (std::string found; re2::RE2::FindAndConsume(&rest, R"((\{[^}]*\}))", &found);) {
    placeholders.insert(found);
  }
  return placeholders;
}

TEST(TextsOfTheGame, AreThereWhereverCodeNamesThem) {
  // The last character must be a letter or a digit. So "Game/mine_hit" is looked up, but
  // "Game/turn_" is not, as it is only the beginning of a key.
  const re2::RE2 key("\"([A-Z][a-z]+/[a-z0-9_]*[a-z0-9])\"");
  // What Get returns is ignored below: a missing text shows in what is written to the console,
  // which this gathers.
  const Testing::ConsoleTexts missing;
  Texts texts;
  for (const char* folder : {"framework", "game"}) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      if (!file.is_regular_file()) continue;
      const std::string code = Read(file);
      re2::StringPiece rest(code);
      for (std::string found; re2::RE2::FindAndConsume(&rest, key, &found);) texts.Get(found);
    }
  }
  EXPECT_THAT(missing, testing::IsEmpty());
}

TEST(TextsOfTheGame, AreTheSameInEveryLanguage) {
  const Texts::Table english = Texts::Read("English");
  for (const std::string& language : Texts::Languages()) {
    SCOPED_TRACE(language);
    const Texts::Table own = Texts::Read(language);
    for (const auto& [key, text] : english) {
      const auto found = own.find(key);
      if (found == own.end()) {
        ADD_FAILURE() << key << " is missing";
        continue;
      }
      // Compared as sets, since a lost or invented placeholder would show the player a wrong text.
      EXPECT_EQ(Placeholders(found->second), Placeholders(text)) << key;
      // Three arguments, so a text may use {0} to {2}; a malformed one throws.
      EXPECT_NO_THROW(Qorvel::Core::Format(found->second, 1, 2, 3)) << key;
    }
    // The other direction: a key that English doesn't have is a leftover or a misspelling.
    for (const auto& [key, text] : own) EXPECT_TRUE(english.contains(key)) << key << " is unknown";
  }
}

/// The game with one more language, in which every English word is 40 % longer.
class TextsInTheirPlaces : public testing::Test {
 protected:
  // The other folders are links to the real ones, but the texts are copied, so that Longer.txt is
  // written into the temporary folder and not through a link into the real one. It must be there
  // before the game starts.
  TextsInTheirPlaces() {
    for (const char* kind : {"layouts", "pictures", "resources", "sounds", "music"}) {
      std::filesystem::create_directory_symlink(folder / kind, assets.Path() / kind);
    }
    for (const auto& file : std::filesystem::directory_iterator(folder / "texts")) {
      assets.Write("texts/" + file.path().filename().string(), Read(file));
    }
    assets.Write("texts/Longer.txt", Lengthened(Read(folder / "texts/English.txt")));
    game.emplace(main.loop, screen, "LobbyScene");
    main.Run(2s);
  }

  // Repeats the start of each word behind it, with 2/5 of its letters, rounded up: "Hello" has 5,
  // (2 * 5 + 4) / 5 = 2, and becomes "HelloHe". A word grows when the character after it comes, so
  // the last one needs a line break behind it. Keys stay as they are, or they wouldn't be found.
  static std::string Lengthened(std::string_view texts) {
    std::string longer;
    std::size_t letters = 0;
    bool is_text = false;
    for (const char next : texts) {
      // The n of a written \n belongs to no word; otherwise "\nYou" would be lengthened as "nYou".
      const bool is_line_break = next == 'n' && longer.ends_with('\\');
      if (is_text && !is_line_break && std::isalpha(static_cast<unsigned char>(next))) {
        ++letters;
      } else {
        longer += longer.substr(longer.size() - letters, (2 * letters + 4) / 5);
        letters = 0;
      }
      longer += next;
      // Text begins at the first '=' and ends with the line. Another '=' within the text changes
      // nothing.
      if (next == '=' || next == '\n') is_text = next == '=';
    }
    return longer;
  }

  /// Checks that all texts in the object fit into their places.
  static void ExpectRoom(Object& object) {
    for (Object* child : object.Children()) ExpectRoom(*child);
    if (auto* text = object.Get<Text>(); text && !text->GetText().empty()) ExpectRoom(*text);
  }
  static void ExpectRoom(Text& text) {
    // Follows the caret through the text, with a tolerance of one unit on each side. With letters
    // of size 20 a capital is 14 high, so in a room of 30 the caret must be above 17, as 17 + 14
    // is no longer less than 31.
    const Rect room = text.Bounds();
    const float height = 0.7f * text.Style().size;  // of a capital
    // Bytes of the form 10xxxxxx continue a character, so "ü" with its two bytes counts once.
    const auto characters = std::ranges::count_if(
        text.GetText(), [](char byte) { return (byte & 0xC0) != 0x80; });  // of UTF-8
    // There is one more place than characters, since the caret can also stand behind the last one.
    for (std::size_t i = 0; i <= static_cast<std::size_t>(characters); ++i) {
      const Vector2 place = text.CaretPlace(i) - room.position;
      if (place.x > -1 && place.x < room.size.x + 1 && place.y > -1 &&
          place.y + height < room.size.y + 1) {
        continue;
      }
      ADD_FAILURE() << text.GetText();
      // One failure for each text is enough.
      return;
    }
  }

  Object& AddCanvas() {
    Object& canvas = game->stage.Root().AddChild("Canvas");
    canvas.Add<Canvas>();
    return canvas;
  }

  // Taken before the temporary assets are made, so it is the real folder that gets linked and
  // copied.
  const std::filesystem::path folder = AssetsFolder();
  const Testing::TemporaryAssets assets;
  const TemporaryDataFolder data_folder;
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(270, 480);
  // The last member, so the game ends before the loop, the screen and the folders it uses.
  std::optional<Game> game;
};

TEST_F(TextsInTheirPlaces, ChangeWithTheLanguageThatThePlayerChooses) {
  PopupSystem::Current().ShowPopup<Views::Popup::Settings>("Popup - Settings",
                                                           Views::Popup::Settings::Screenshot());
  main.Run(1s);
  // Asks anew each time, because the list of languages takes the place of the settings and later
  // gives it back.
  const auto popup = [] { return &PopupSystem::Current().CurrentPopup()->Owner(); };
  Object& settings = *popup();
  const auto text = [&](const char* name) { return settings.Child(name)->Get<Text>()->GetText(); };
  EXPECT_EQ(text("Language/Name"), "English");
  EXPECT_EQ(text("Connect/Text"), "Connect");
  EXPECT_EQ(text("PlayerId"), "Player ID: player");

  Testing::Tap(*settings.Child("Language"));
  main.Run(1s);
  const auto rows = popup()->Child("Languages/Rows")->Children();
  // Counts only the active rows. It also has to hold before rows[1] is used.
  ASSERT_EQ(std::ranges::count_if(rows, &Object::IsActive), Texts::Languages().size());
  Testing::Tap(*rows[1]);
  main.Run(1s);
  EXPECT_EQ(popup(), &settings);
  EXPECT_EQ(text("Language/Name"), "Deutsch");
  EXPECT_EQ(text("Connect/Text"), "Verbinden");
  EXPECT_EQ(text("PlayerId"), "Spieler-ID: player");

  // The new game shares the data folder with the old one but not its memory, so the language must
  // have been stored.
  game.reset();
  game.emplace(main.loop, screen);
  EXPECT_EQ(Texts::Current().Language(), "Deutsch");
}

TEST_F(TextsInTheirPlaces, HaveRoomInEveryLanguage) {
  Object& canvas = AddCanvas();
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    const std::string name = file.path().stem();
    if (!name.starts_with("Popup - ") && !name.ends_with("Page") && !name.ends_with("Menu"))
      continue;
    Object& made = Template(name).Make(canvas);
    main.Run(0.5s);
    for (const std::string& language : Texts::Languages()) {
      SCOPED_TRACE(name + " in " + language);
      Texts::Current().SetLanguage(language);
      // A frame lets the texts take on the language before they are measured.
      main.Frame();
      ExpectRoom(made);
    }
    // Gone at once, so the next layout has the canvas to itself.
    made.DestroyNow();
  }
}

TEST_F(TextsInTheirPlaces, HaveRoomAsNamesOfBoosters) {
  Object& hidden = AddCanvas().AddChild("Hidden");
  hidden.SetActive(false);
  Text& title = *Template("GameScene").Make(hidden).Child("Brief/Title")->Get<Text>();
  for (const std::string& language : Texts::Languages()) {
    const auto texts = Texts::Read(language);
    for (const auto& [key, name] : texts) {
      // A booster is recognized by its description: the key "Boosters/x" counts if
      // "Boosters/x_info" exists too.
      if (!texts.contains(key + "_info")) continue;
      SCOPED_TRACE(language);
      title.SetText(name);
      ExpectRoom(title);
    }
  }
}

TEST_F(TextsInTheirPlaces, HaveRoomWhereCodeWritesThem) {
  struct Place {
    const char* layout;
    const char* text;
    const char* keys;
  };
  Object& hidden = AddCanvas().AddChild("Hidden");
  hidden.SetActive(false);
  // The last entry is the beginning of the keys: "Talk/" stands for each text under it,
  // "Game/mine_hit" for those that start so. A layout comes up again for each kind of text that is
  // written into it.
  for (const auto& [layout, place, keys] : {Place{"Board", "Texts/Mine/Text", "Game/mine_hit"},
                                            {"GameScene", "Banner/Banner/Text", "Game/turn_"},
                                            {"BirdInFront", "Words", "Talk/"},
                                            {"GameScene", "Brief/Text", "Boosters/"},
                                            {"GameScene", "Guide/Text", "Game/hint_"},
                                            {"GameScene", "RivalAway/Time", "Game/technical_"},
                                            {"Popup - Booster Coin Buy", "Info", "Boosters/"},
                                            {"Popup - Info", "Message", "Friends/"},
                                            {"Popup - Info", "Message", "League/"},
                                            {"Popup - Info", "Message", "Lobby/"},
                                            {"TableSpeech", "GirlSays/Words", "Talk/"},
                                            {"TooltipBubble", "Text", "Boosters/locked"},
                                            {"TooltipBubble", "Text", "Lobby/streak_"},
                                            {"Tutorial", "Speech/Words", "Tutorial/"}}) {
    Object& made = Template(layout).Make(hidden);
    Text& text = *made.Child(place)->Get<Text>();
    for (const std::string& language : Texts::Languages()) {
      for (const auto& [key, words] : Texts::Read(language)) {
        if (!key.starts_with(keys)) continue;
        SCOPED_TRACE(std::string(layout) + " in " + language);
        // Placeholders are measured with numbers in them: {0} becomes 25 and {1} becomes 1.
        text.SetText(Qorvel::Core::Format(words, 25, 1));
        ExpectRoom(text);
      }
    }
    made.DestroyNow();
  }
}

}  // namespace
}  // namespace Glintara
