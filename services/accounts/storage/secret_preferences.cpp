/*
 * Stores preferences sealed under a random key, with the preference's own name bound into the
 * sealed text. Get and Set ask Key for the key, which is read from its file or made on first use
 * and then stays in memory. While there is no key, Set leaves the stored values alone. A sealed
 * text that does not open is moved to a numbered name instead of being lost.
 */
#include "services/accounts/storage/secret_preferences.h"

#include "core/text/text.h"
#include "engine/runtime/console.h"
#include "engine/storage/files.h"
#include "services/accounts/storage/sealed_text.h"

namespace Qorvel::Authentication {

using Core::ToText;
using Engine::Console;

namespace {

std::string NameAside(const std::string& key, int number) {
  return key + "_unreadable_" + ToText(number);
}

}  // namespace

std::optional<std::string> SecretPreferences::Get(const std::string& key) {
  const std::string stored = _preferences->GetString(key);
  if (stored.empty()) return {};
  if (!SealedText::IsSealed(stored)) {
    // Seals the plain text in place. Without a key Set does nothing, and the plain text is still
    // returned.
    Set(key, stored);
    return stored;
  }
  if (!Key()) return {};
  auto text = SealedText::Open(stored, key, *Key());
  if (!text) KeepAside(key);
  return text;
}

void SecretPreferences::Set(const std::string& key, std::string_view text) {
  if (!Key()) return;
  _preferences->SetString(key, SealedText::Seal(text, key, *Key()));
  _preferences->Save();
}

void SecretPreferences::Delete(const std::string& key) {
  _preferences->DeleteKey(key);
  _preferences->Save();
}

bool SecretPreferences::HasLost(const std::string& key) {
  // Get comes first because it may itself move the text aside. KeepAside fills number 1 first, so
  // that name is the one to look for.
  if (Get(key)) return false;
  return _preferences->HasKey(key) || _preferences->HasKey(NameAside(key, 1)) ||
         _preferences->WereDamaged();
}

void SecretPreferences::KeepAside(const std::string& key) {
  // Counts up to the first free name: if "a_unreadable_1" is taken, the text of "a" goes to
  // "a_unreadable_2".
  int number = 1;
  const auto name = [&] { return NameAside(key, number); };
  while (_preferences->HasKey(name())) ++number;
  Console::Error("[SecretPreferences]::KeepAside Can't read " + key + ", kept as " + name());
  _preferences->SetString(name(), _preferences->GetString(key));
  Delete(key);
}

const std::optional<std::string>& SecretPreferences::Key() {
  KeepKey();
  if (_key) return _key;
  std::error_code error;
  std::string key = Engine::ReadFile(_key_file, error);
  const bool is_missing = error == std::errc::no_such_file_or_directory;
  const bool is_damaged = !error && key.size() != SealedText::KeySize;
  if (is_damaged) error = Engine::KeepDamagedFile(_key_file);
  // A new key is made only if there was no file or the damaged one was put aside. After another
  // error `_key` stays empty, and the next call tries to read the file again.
  if (is_missing || (is_damaged && !error)) {
    _key = SealedText::NewKey();
    // Must be set before KeepKey, which otherwise returns without writing the file.
    _is_key_kept = false;
    KeepKey();
  } else if (error) {
    Console::Error("[SecretPreferences]::Key " + _key_file.string() + ": " + error.message());
  } else {
    _key = std::move(key);
  }
  return _key;
}

void SecretPreferences::KeepKey() {
  if (_is_key_kept) return;
  const std::error_code error = Engine::ReplaceFile(_key_file, *_key);
  _is_key_kept = !error;
  if (!error) return;
  Console::Error("[SecretPreferences]::KeepKey " + _key_file.string() + ": " + error.message());
}

}  // namespace Qorvel::Authentication
