/*
 * Keeps typed values in memory and writes them as text to one file. Setting and deleting raise a
 * change count; Save hands the text and its count to a worker, SaveNow writes on the calling
 * thread, and both end in File::Replace, which drops a text that isn't newer than the saved one.
 * Jobs share ownership of the File, so it may outlive the store. The constructor loads the file,
 * and one that can't be read, or is damaged and can't be copied, is not written over.
 */
#include "engine/storage/key_value_store.h"

#include <array>
#include <charconv>
#include <optional>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/workers.h"
#include "engine/storage/files.h"

namespace Engine {

// One value a line: its type, its key and the value itself, with tabs between them. Without values
// it is an empty line: a file without an end has been damaged.

namespace {

// Text picks the name by the index of the variant, and Load compares with the same places. Another
// order would give the lines of existing files another type.
constexpr std::array TypeNames = {"int", "float", "text"};  // in the order of the variant

// Leaves no bare tab or newline in a key or text, so Load can split at them before it unescapes: a
// tab becomes a backslash and "t".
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
    // A backslash at the very end has nothing to escape and is kept. Before a letter other than
    // "t" or "n" it is dropped, which also turns a doubled one back into one.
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
  // Room enough for both types: the longest whole number, -2147483648, takes 11 characters, and a
  // float in its shortest exact form stays well below 32.
  std::array<char, 32> digits;
  line.append(digits.data(), std::to_chars(digits.begin(), digits.end(), number).ptr);
}

}  // namespace

KeyValueStore::KeyValueStore(std::filesystem::path file)
    : _file(std::make_shared<File>(std::move(file))) {
  // Without a path the values live in memory alone, and Replace counts them as saved without
  // writing.
  if (!_file->path.empty()) Load();
}

KeyValueStore::~KeyValueStore() {
  SaveNow();
}

void KeyValueStore::Load() {
  const std::string text = ReadFile(_file->path, _file->unreadable);
  // A missing file is the usual first launch. The error is cleared because Replace would otherwise
  // refuse to create the file.
  if (_file->unreadable == std::errc::no_such_file_or_directory) {
    return _file->unreadable.clear();
  }
  if (_file->unreadable) {
    return Console::Error("Can't read " + _file->path.string() + ": " +
                          _file->unreadable.message());
  }
  // The last line ends with a newline, too, so a file without one was cut off. This holds for a
  // file of no bytes as well.
  bool is_damaged = !text.ends_with('\n');
  std::string_view rest = text;
  while (!rest.empty()) {
    std::string_view value = TakeUntil(rest, "\n");
    if (value.empty()) continue;
    const std::string_view type = TakeUntil(value, "\t");
    const std::string key = Unescaped(TakeUntil(value, "\t"));
    if (type == TypeNames[2]) {
      _values[key] = Unescaped(value);
    } else if (const auto whole = ToNumber<std::int32_t>(value); whole && type == TypeNames[0]) {
      _values[key] = *whole;
    } else if (const auto number = ToNumber<float>(value); number && type == TypeNames[1]) {
      _values[key] = *number;
    } else {
      // A line of unknown type or with a malformed number is left out, but the lines after it are
      // still read.
      is_damaged = true;
    }
  }
  if (!is_damaged) return;
  _was_damaged = true;
  // If the copy fails, the error stays here and Replace writes nothing, so the damaged file
  // remains the one source for a rescue.
  _file->unreadable = KeepDamagedFile(_file->path);
  ++_changes;  // so that it is written anew, and the next launch finds no damage
}

void KeyValueStore::Save() {
  if (!HasChanged()) return;
  // The job takes copies and not the store itself, which may change or be destroyed before a
  // worker gets to it.
  Workers::Current().Run([file = _file, text = Text(), changes = _changes] {  //
    file->Replace(text, changes);
  });
}

void KeyValueStore::SaveNow() {
  if (HasChanged()) _file->Replace(Text(), _changes);
}

void KeyValueStore::File::Replace(std::string_view text, std::uint64_t changes) {
  const std::scoped_lock lock(mutex);
  // If SaveNow has written count 5 and a job with count 3 comes later, 3 <= 5 and the old text is
  // dropped. The lock is held during the write, so two texts can't overtake each other between
  // check and rename.
  if (changes <= saved_changes) return;  // a newer text was quicker
  std::error_code error = unreadable;
  if (!error && !path.empty()) error = ReplaceFile(path, text);
  if (error) {
    Console::Error("Can't write " + path.string() + ": " + error.message());
  } else {
    // Not reached after a failure, so a text with the same count may be tried again.
    saved_changes = changes;
  }
}

std::string KeyValueStore::Text() const {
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
  return text.empty() ? "\n" : text;
}

template <class T>
const T* KeyValueStore::Find(std::string_view key) const {
  const auto found = _values.find(key);
  // Null also when the key holds another type: GetInt on a stored float returns `absent` and
  // converts nothing.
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
  // Counts even when the value is the same as before, whereas deleting an absent key counts
  // nothing.
  ++_changes;
}

void KeyValueStore::DeleteKey(std::string_view key) {
  const auto found = _values.find(key);
  if (found == _values.end()) return;
  _values.erase(found);
  ++_changes;
}

void KeyValueStore::DeleteAll() {
  _values.clear();
  ++_changes;
}

}  // namespace Engine
