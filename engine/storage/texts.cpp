/*
 * Reads a language's file into a flat map of "table/key" and answers from two of them, the chosen
 * language before English. A choice by the player goes through `SetLanguage`, which remembers it
 * in the store; the constructor and `FollowDevice` call `Speak` directly, so that they don't count
 * as one. `Speak` swaps the table before it tells the listeners, who can thus ask for the new
 * texts at once.
 */
#include "engine/storage/texts.h"

#include <algorithm>
#include <filesystem>

#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"
#include "engine/storage/key_value_store.h"

namespace Engine {

namespace {

constexpr auto English = "English";
constexpr auto LanguageKey = "gl-lang";

std::filesystem::path Folder() {
  return AssetsFolder() / "texts";
}

std::string WithLineBreaks(std::string_view written) {
  std::string text(written);
  // Files write a line break as a backslash and an n. Each search goes on from the last
  // replacement, not from the start.
  for (auto at = text.find("\\n"); at != std::string::npos; at = text.find("\\n", at)) {
    text.replace(at, 2, "\n");
  }
  return text;
}

}  // namespace

Texts& Texts::Current() {
  // Without a chosen one, a shared instance is made at the first call. It speaks English and has
  // no store.
  if (Texts* chosen = current<Texts>) return *chosen;
  static Texts usual;
  return usual;
}

Texts::Texts() : _language(English), _english(Read(English)) {}

Texts::Texts(KeyValueStore& store) : Texts() {
  _store = &store;
  const auto languages = Languages();
  const auto chosen = std::ranges::find(languages, store.GetText(LanguageKey));
  // A remembered language whose file has gone isn't in the list, and English stays. The store is
  // kept as a pointer, so it must outlive this.
  if (chosen != languages.end()) Speak(*chosen);
}

void Texts::FollowDevice(std::string_view locale) {
  if (_store && !_store->GetText(LanguageKey).empty()) return;
  // "de-AT" and "de_AT" both give "de". It is compared as a whole, so "del" doesn't match German.
  const std::string_view code = TakeUntil(locale, "-_");
  for (const std::string& language : Languages()) {
    if (Read(language)["Language/code"] == code) return Speak(language);
  }
}

Texts::Table Texts::Read(std::string_view language) {
  const auto file = Folder() / (std::string(language) + ".txt");
  std::error_code error;
  const std::string bytes = ReadFile(file, error);
  if (error) Console::Error("Can't read " + file.string() + ": " + error.message());

  Table texts;
  std::string table;
  // `TakeUntil` removes what it returns from `rest`, which is why the loop ends, also through
  // `continue`.
  for (std::string_view rest = bytes; !rest.empty();) {
    std::string_view line = Trimmed(TakeUntil(rest, "\n"));
    if (line.empty() || line.starts_with('#')) continue;
    if (line.starts_with('[') && line.ends_with(']')) {
      table = line.substr(1, line.size() - 2);
      continue;
    }
    // Cuts at the first "=" and leaves the remainder in `line`: "sum = 1 + 1 = 2" gives the key
    // "sum" and the text "1 + 1 = 2". If a key comes twice, the later text wins.
    const std::string_view key = Trimmed(TakeUntil(line, "="));
    texts.insert_or_assign(table + '/' + std::string(key), WithLineBreaks(Trimmed(line)));
  }
  return texts;
}

std::string Texts::Get(std::string_view key) {
  for (const Table* texts : {&_own, &_english}) {
    if (const auto found = texts->find(key); found != texts->end()) return found->second;
  }
  Console::Error("There is no text " + std::string(key));
  return std::string(key);
}

std::string Texts::Translated(const std::string& name) const {
  // English isn't asked, since the name itself is the English text.
  const auto found = _own.find("Names/" + name);
  return found == _own.end() ? name : found->second;
}

std::vector<std::string> Texts::Languages() {
  std::vector<std::string> languages;
  std::error_code error;
  for (const auto& file : std::filesystem::directory_iterator(Folder(), error)) {
    languages.push_back(file.path().stem().string());
  }
  std::ranges::sort(languages, {}, [](const std::string& language) {
    // False sorts before true, so English comes first and the others follow by name.
    return std::pair(language != English, language);
  });
  return languages;
}

void Texts::SetLanguage(std::string language) {
  if (_store) _store->SetText(LanguageKey, language);
  Speak(std::move(language));
}

void Texts::Speak(std::string language) {
  _language = std::move(language);
  // For English this stays empty, and `Get` falls through to `_english` instead of holding the
  // same texts twice.
  _own = _language == English ? Table() : Read(_language);
  _language_changed.Call();
}

}  // namespace Engine
