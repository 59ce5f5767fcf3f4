/*
 * Maps typed reads and writes onto a key-value store that takes 32-bit integers, floats and text.
 * `SetLong` and `SetDouble` go through `SetString`, and their getters parse the text back; flags
 * go through `SetInt`. `Full` appends the ending to a key on the way in and out, so a value is
 * found again only with the same ending. The object holds a reference to the store, which has to
 * outlive it.
 */
#include "core/files/preferences.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <utility>

#include "core/text/text.h"
#include "core/values/string_util.h"
#include "engine/storage/key_value_store.h"

namespace Qorvel::Core::Util {

using StringUtil::TryParseInvariant;

namespace {

/// The shortest text from which the same number is read again.
std::string ExactText(double number) {
  // The short text is kept only if it reads back as the same number; otherwise 17 significant
  // digits are written, enough for any finite double. So 0.1 stays "0.1", but 0.1 + 0.2 becomes
  // "0.30000000000000004".
  const std::string text = ToText(number);
  if (TryParseInvariant<double>(text) == number) return text;
  std::array<char, 32> digits;
  char* const end =
      std::to_chars(digits.begin(), digits.end(), number, std::chars_format::general, 17).ptr;
  std::replace(digits.begin(), end, 'e', 'E');
  return {digits.begin(), end};
}

}  // namespace

Preferences::Preferences(std::string ending)
    : _store(Engine::KeyValueStore::Current()), _ending(std::move(ending)) {}

// The store has no type for long and double numbers, so they are kept as text. Flags are 1 or 0.

std::int32_t Preferences::GetInt(std::string_view key, std::int32_t fallback) const {
  return _store.GetInt(Full(key), fallback);
}

std::int64_t Preferences::GetLong(std::string_view key, std::int64_t fallback) const {
  return TryParseInvariant<std::int64_t>(_store.GetText(Full(key))).value_or(fallback);
}

float Preferences::GetFloat(std::string_view key, float fallback) const {
  return _store.GetFloat(Full(key), fallback);
}

double Preferences::GetDouble(std::string_view key, double fallback) const {
  return TryParseInvariant<double>(_store.GetText(Full(key))).value_or(fallback);
}

bool Preferences::GetBool(std::string_view key, bool fallback) const {
  // The fallback passes through the store as 1 or 0 and comes back as a flag. Any stored integer
  // but 0 reads as true.
  return _store.GetInt(Full(key), fallback) != 0;
}

std::string Preferences::GetString(std::string_view key, std::string_view fallback) const {
  return _store.GetText(Full(key), fallback);
}

void Preferences::SetInt(std::string_view key, std::int32_t value) {
  // The bare key is tested, because with an ending `Full("")` isn't empty.
  if (!key.empty()) _store.SetInt(Full(key), value);
}

void Preferences::SetLong(std::string_view key, std::int64_t value) {
  SetString(key, ToText(value));
}

void Preferences::SetFloat(std::string_view key, float value) {
  if (!key.empty()) _store.SetFloat(Full(key), value);
}

void Preferences::SetDouble(std::string_view key, double value) {
  SetString(key, ExactText(value));
}

void Preferences::SetBool(std::string_view key, bool value) {
  SetInt(key, value);
}

void Preferences::SetString(std::string_view key, std::string value) {
  if (!key.empty()) _store.SetText(Full(key), std::move(value));
}

bool Preferences::HasKey(std::string_view key) const {
  return _store.HasKey(Full(key));
}

void Preferences::DeleteKey(std::string_view key) {
  _store.DeleteKey(Full(key));
}

void Preferences::DeleteAll() {
  // The ending plays no part here: the call is for the whole store, which other objects may share.
  _store.DeleteAll();
}

bool Preferences::WereDamaged() const {
  return _store.WasDamaged();
}
bool Preferences::IsChanged() const {
  return _store.HasChanged();
}

void Preferences::Save() {
  _store.Save();
}

void Preferences::SaveNow() {
  _store.SaveNow();
}

}  // namespace Qorvel::Core::Util
