#include "engine/storage/texts.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <re2/re2.h>

#include "core/text/text.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"
#include "testing/console_texts.h"

namespace Engine {
namespace {

std::string Read(const std::filesystem::path& file) {
  std::error_code error;
  std::string text = ReadFile(file, error);
  EXPECT_FALSE(error) << file;
  return text;
}

TEST(TextsOfTheGame, AreThereWhereverCodeNamesThem) {
  const re2::RE2 key("\"((?:Friends|League|Lobby|Popups|Settings)/\\w+)\"");
  const Testing::ConsoleTexts missing;
  Texts texts;
  for (const auto& file : std::filesystem::recursive_directory_iterator("game")) {
    if (!file.is_regular_file()) continue;
    const std::string code = Read(file);
    re2::StringPiece rest(code);
    for (std::string found; re2::RE2::FindAndConsume(&rest, key, &found);) texts.Get(found);
  }
  EXPECT_THAT(missing, testing::IsEmpty());
}

TEST(TextsOfTheGame, CanBeFilledInEveryLanguage) {
  for (const std::string& language : Texts::Languages()) {
    const std::string all = Read(AssetsFolder() / "texts" / (language + ".txt"));
    EXPECT_NO_THROW(Qorvel::Core::Format(all, 1, 2, 3)) << language;
  }
}

}  // namespace
}  // namespace Engine
