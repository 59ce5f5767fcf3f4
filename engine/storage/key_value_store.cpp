#include "engine/storage/key_value_store.h"

#include <array>
#include <charconv>
#include <optional>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/files.h"

namespace Engine {

// One value a line: its type, its key and the value itself, with tabs between them.

namespace {

constexpr std::array TypeNames = {"int", "float", "text"};  // in the order of the variant

void AppendEscaped(std::string& line, std::string_view text) {
  for (const char letter : text) {
    switch (letter) {
      case '\t':
        line += "\\t";
        break;
      case '\n':
        line += "\\n";
        break;
      case '\\':
        line += "\\\\";
        break;
      default:
        line += letter;
    }
  }
}

std::string Unescaped(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\' || i + 1 == text.size()) {
      plain += text[i];
      continue;
    }
    const char letter = text[++i];
    plain += letter == 't' ? '\t' : letter == 'n' ? '\n' : letter;
  }
  return plain;
}

template <class Number>
void AppendNumber(std::string& line, Number number) {
  std::array<char, 32> digits;
  line.append(digits.data(), std::to_chars(digits.begin(), digits.end(), number).ptr);
}

template <class Number>
std::optional<Number> ReadNumber(std::string_view text) {
  Number number;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

}  // namespace

KeyValueStore::KeyValueStore(std::filesystem::path file) : _file(std::move(file)) {
  Load();
}

KeyValueStore::~KeyValueStore() {
  Save();
}

void KeyValueStore::Load() {
  const std::string text = ReadFile(_file, _unreadable);
  if (_unreadable == std::errc::no_such_file_or_directory) {
    _unreadable.clear();
  } else if (_unreadable) {
    Console::Error("Can't read " + _file.string() + ": " + _unreadable.message());
  }
  std::string_view rest = text;
  while (!rest.empty()) {
    std::string_view value = TakeUntil(rest, "\n");
    const std::string_view type = TakeUntil(value, "\t");
    const std::string key = Unescaped(TakeUntil(value, "\t"));
    if (type == TypeNames[2]) {
      _values[key] = Unescaped(value);
    } else if (const auto whole = ReadNumber<std::int32_t>(value); whole && type == TypeNames[0]) {
      _values[key] = *whole;
    } else if (const auto number = ReadNumber<float>(value); number && type == TypeNames[1]) {
      _values[key] = *number;
    } else {
      Console::Warning(_file.string() + " holds no readable value for \"" + key + '"');
    }
  }
}

std::error_code KeyValueStore::Save() {
  if (_file.empty()) _has_changed = false;
  if (!_has_changed) return {};
  std::string text;
  for (const auto& [key, value] : _values) {
    text += TypeNames[value.index()];
    text += '\t';
    AppendEscaped(text, key);
    text += '\t';
    if (const auto* plain = std::get_if<std::string>(&value)) {
      AppendEscaped(text, *plain);
    } else if (const auto* whole = std::get_if<std::int32_t>(&value)) {
      AppendNumber(text, *whole);
    } else {
      AppendNumber(text, std::get<float>(value));
    }
    text += '\n';
  }
  const std::error_code error = _unreadable ? _unreadable : ReplaceFile(_file, text);
  if (error) {
    Console::Error("Can't write " + _file.string() + ": " + error.message());
  } else {
    _has_changed = false;
  }
  return error;
}

template <class T>
const T* KeyValueStore::Find(std::string_view key) const {
  const auto found = _values.find(key);
  return found == _values.end() ? nullptr : std::get_if<T>(&found->second);
}

std::int32_t KeyValueStore::GetInt(std::string_view key, std::int32_t absent) const {
  const auto* value = Find<std::int32_t>(key);
  return value ? *value : absent;
}

float KeyValueStore::GetFloat(std::string_view key, float absent) const {
  const auto* value = Find<float>(key);
  return value ? *value : absent;
}

std::string KeyValueStore::GetText(std::string_view key, std::string_view absent) const {
  const auto* value = Find<std::string>(key);
  return value ? *value : std::string(absent);
}

void KeyValueStore::Set(std::string_view key, Value value) {
  _values.insert_or_assign(std::string(key), std::move(value));
  _has_changed = true;
}

void KeyValueStore::DeleteKey(std::string_view key) {
  const auto found = _values.find(key);
  if (found == _values.end()) return;
  _values.erase(found);
  _has_changed = true;
}

void KeyValueStore::DeleteAll() {
  _values.clear();
  _has_changed = true;
}

}  // namespace Engine
