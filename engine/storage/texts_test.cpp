/*
 * Runs the texts on small language files in temporary assets, with a store that has no file.
 * Short-lived `Texts` on the same store stand for one launch after another, so what a later one
 * speaks shows what an earlier one has remembered.
 */
#include "engine/storage/texts.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <utility>

#include "engine/storage/key_value_store.h"
#include "testing/console_texts.h"
#include "testing/temporary_assets.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(Texts, SpeakEveryLanguageThatHasAFileAndEnglishWhereItLacksAText) {
  const Testing::TemporaryAssets assets;
  // Covers a comment, an empty line, spaces around "=" or none, a second "=" within a text, and
  // the same key in two tables.
  assets.Write("texts/English.txt",
               "# A comment\n[Popups]\nok = OK\nsum = 1 + 1 = 2\n\n[Lobby]\nok=Play\\nnow\n");
  assets.Write("texts/Deutsch.txt", "[Popups]\nok = Gut\n[Names]\nStar Hill = Sternhügel\n");
  assets.Write("texts/Español.txt", "");
  Texts texts;
  EXPECT_EQ(texts.Get("Popups/ok"), "OK");
  EXPECT_EQ(texts.Get("Popups/sum"), "1 + 1 = 2");
  EXPECT_EQ(texts.Get("Lobby/ok"), "Play\nnow");
  EXPECT_THAT(Texts::Languages(), ElementsAre("English", "Deutsch", "Español"));

  int changes = 0;
  const Handle listening = texts.OnLanguageChanged([&] { ++changes; });
  texts.SetLanguage("Deutsch");
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(texts.Get("Popups/ok"), "Gut");
  // Deutsch has no "sum", so the English one answers.
  EXPECT_EQ(texts.Get("Popups/sum"), "1 + 1 = 2");
  EXPECT_EQ(texts.Translated("Star Hill"), "Sternhügel");
  EXPECT_EQ(texts.Translated("New Hill"), "New Hill");
  texts.SetLanguage("English");
  EXPECT_EQ(texts.Get("Popups/ok"), "OK");

  KeyValueStore store;
  Texts(store).SetLanguage("Deutsch");
  // Marks the choice as saved, so that the check below can tell whether building another `Texts`
  // writes to the store.
  store.SaveNow();
  EXPECT_EQ(Texts(store).Get("Popups/ok"), "Gut");
  EXPECT_FALSE(store.HasChanged()) << "nobody has chosen anything";
  // The store still remembers Deutsch, but a language without a file can't be spoken.
  std::filesystem::remove(assets.Path() / "texts/Deutsch.txt");
  EXPECT_EQ(Texts(store).Language(), "English");

  const Testing::ConsoleTexts messages;
  EXPECT_EQ(texts.Get("Popups/gone"), "Popups/gone");
  EXPECT_THAT(messages, ElementsAre(HasSubstr("Popups/gone")));
}

// `FollowDevice` leaves the store untouched, so the rows share one without affecting each other.
// "del" shows that a code which merely begins like another doesn't count.
TEST(Texts, FollowTheDeviceUntilThePlayerChooses) {
  const Testing::TemporaryAssets assets;
  assets.Write("texts/English.txt", "[Language]\ncode = en\n");
  assets.Write("texts/Deutsch.txt", "[Language]\ncode = de\n");
  KeyValueStore store;
  for (const auto& [locale, language] : {std::pair{"de-AT", "Deutsch"},
                                         {"de", "Deutsch"},
                                         {"en_GB", "English"},
                                         {"del", "English"},
                                         {"", "English"}}) {
    Texts texts(store);
    texts.FollowDevice(locale);
    EXPECT_EQ(texts.Language(), language) << locale;
  }
  // English is what it would speak anyway, yet choosing it must be remembered, or the device's
  // "de-AT" would win below.
  Texts(store).SetLanguage("English");
  Texts texts(store);
  texts.FollowDevice("de-AT");
  EXPECT_EQ(texts.Language(), "English");
}

}  // namespace
}  // namespace Engine
