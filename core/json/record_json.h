#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/json/json_fragment.h"
#include "core/json/json_reader.h"
#include "core/json/record.h"

namespace Qorvel {

namespace Detail {

using Core::JsonUtil::JsonFragment;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonReader;
using Core::JsonUtil::JsonString;
using Core::JsonUtil::JsonToken;
using Core::JsonUtil::JsonValue;

struct NoForm {};

template <class T>
inline constexpr bool IsDictionary = false;
template <class T>
inline constexpr bool IsDictionary<std::map<std::string, T>> = true;

template <class Form, class T>
concept Reads =
    requires(const Form& form, const JsonValue& json, T& value) { form.Read(json, value); };
template <class Form, class T>
concept Writes = requires(const Form& form, const T& value) { form.Write(value); };

template <HasEnumTexts T>
bool FromEnumText(std::string_view text, T& value) {
  const auto texts = EnumTexts(value);
  for (std::size_t i = 0; i < texts.size(); ++i) {
    if (texts[i] != text) continue;
    value = static_cast<T>(i);
    return true;
  }
  return false;
}

/// Reads values from the JSON text itself, once from front to back.
struct TextSource {
  JsonReader& json;

  JsonValue Value() const { return json.ReadObject(); }

  template <class T, class Form>
  bool ReadList(std::vector<T>& list, const Form& form) const;
  template <class T, class Form>
  bool ReadDictionary(std::map<std::string, T>& dictionary, const Form& form) const;
  template <Record T>
  bool ReadRecord(T& record) const;

  template <class T>
  bool ReadSimple(T& value) const {
    const auto take = [&value](const auto& read) {
      if (read) value = static_cast<T>(*read);
      return read.has_value();
    };
    if constexpr (std::same_as<T, bool>) {
      return take(json.ReadBool());
    } else if constexpr (std::same_as<T, std::string>) {
      return take(json.ReadString());
    } else if constexpr (std::floating_point<T>) {
      return take(json.ReadDouble());
    } else if constexpr (std::same_as<T, int>) {
      return take(json.ReadInt());
    } else if constexpr (std::same_as<T, std::int64_t>) {
      return take(json.ReadLong());
    } else {
      return take(Value().To<T>());
    }
  }
};

/// Reads values from JSON that has been turned into a `JsonValue` before.
struct ValueSource {
  const JsonValue& json;

  const JsonValue& Value() const { return json; }

  template <class T, class Form>
  bool ReadList(std::vector<T>& list, const Form& form) const;
  template <class T, class Form>
  bool ReadDictionary(std::map<std::string, T>& dictionary, const Form& form) const;
  template <Record T>
  bool ReadRecord(T& record) const;

  template <class T>
  bool ReadSimple(T& value) const {
    auto converted = json.To<T>();
    if (converted) value = *std::move(converted);
    return converted.has_value();
  }
};

/// False when there is no value, or none that fits: then `value` stays as it is.
template <class Source, class T, class Form>
bool ReadValue(const Source& source, T& value, const Form& form) {
  if constexpr (Reads<Form, T>) {
    return form.Read(source.Value(), value);
  } else if constexpr (IsOptional<T>) {
    typename T::value_type read{};
    if (!ReadValue(source, read, form)) return false;
    value = std::move(read);
    return true;
  } else if constexpr (IsList<T>) {
    return source.ReadList(value, form);
  } else if constexpr (IsDictionary<T>) {
    return source.ReadDictionary(value, form);
  } else if constexpr (Record<T>) {
    return source.ReadRecord(value);
  } else if constexpr (std::same_as<T, JsonValue>) {
    value = source.Value();
    return true;
  } else if constexpr (std::same_as<T, JsonObject>) {
    const JsonValue json = source.Value();
    const auto* object = json.template As<JsonObject>();
    if (object) value = *object;
    return object != nullptr;
  } else if constexpr (HasEnumTexts<T>) {
    const auto text = source.Value().template To<std::string>();
    return text && FromEnumText(*text, value);
  } else if constexpr (std::is_enum_v<T>) {
    int number = 0;
    if (!source.ReadSimple(number)) return false;
    value = static_cast<T>(number);
    return true;
  } else {
    static_assert(
        requires(JsonValue json) { json.To<T>(); },
        "no record, and nothing that JSON knows: give the member a form");
    return source.ReadSimple(value);
  }
}

/// What `Members` calls while a record is read: it takes the value of the key that has just come.
class TextMember {
 public:
  TextMember(JsonReader& json, const JsonString& key) : _json(json), _key(key) {}

  static constexpr bool Reads() { return true; }
  bool IsDone() const { return _is_done; }

  template <class T, class Form = NoForm>
  void operator()(std::string_view key, T&& value, const Form& form = {}) {
    if constexpr (!std::is_const_v<std::remove_reference_t<T>> && std::is_lvalue_reference_v<T>) {
      if (_is_done || !(_key == key)) return;
      _is_done = true;
      ReadValue(TextSource{_json}, value, form);
    }
  }

 private:
  JsonReader& _json;
  const JsonString& _key;
  bool _is_done = false;
};

class ObjectMember {
 public:
  explicit ObjectMember(const JsonObject& object) : _object(object) {}

  static constexpr bool Reads() { return true; }

  template <class T, class Form = NoForm>
  void operator()(std::string_view key, T&& value, const Form& form = {}) {
    if constexpr (!std::is_const_v<std::remove_reference_t<T>> && std::is_lvalue_reference_v<T>) {
      const JsonValue* json = _object.Find(key);
      if (json && !json->IsNull()) ReadValue(ValueSource{*json}, value, form);
    }
  }

 private:
  const JsonObject& _object;
};

template <class T, class Form>
bool TextSource::ReadList(std::vector<T>& list, const Form& form) const {
  if (!json.ReadArrayStart()) return false;
  list.clear();
  for (bool has_next = json.ReadArrayInitial(); has_next; has_next = json.ReadArrayNext()) {
    T element{};
    if (ReadValue(*this, element, form)) list.push_back(std::move(element));
  }
  return true;
}

template <class T, class Form>
bool TextSource::ReadDictionary(std::map<std::string, T>& dictionary, const Form& form) const {
  if (!json.ReadObjectStart()) return false;
  dictionary.clear();
  while (const auto key = json.ReadKey()) {
    T element{};
    if (ReadValue(*this, element, form)) dictionary[*key] = std::move(element);
  }
  return true;
}

template <Record T>
bool TextSource::ReadRecord(T& record) const {
  if (json.Peek() != JsonToken::ObjectBegin) {
    json.IgnoreObject();
    return false;
  }
  json.ReadObjectStart();
  while (const auto key = json.ReadKey()) {
    TextMember member(json, *key);
    T::Members(record, member);
    if (!member.IsDone()) json.IgnoreObject();
  }
  return true;
}

template <class T, class Form>
bool ValueSource::ReadList(std::vector<T>& list, const Form& form) const {
  const auto* elements = json.As<Core::JsonUtil::JsonArray>();
  if (!elements) return false;
  list.clear();
  for (const JsonValue& json_element : *elements) {
    T element{};
    if (ReadValue(ValueSource{json_element}, element, form)) list.push_back(std::move(element));
  }
  return true;
}

template <class T, class Form>
bool ValueSource::ReadDictionary(std::map<std::string, T>& dictionary, const Form& form) const {
  const auto* members = json.As<JsonObject>();
  if (!members) return false;
  dictionary.clear();
  for (const auto& [key, json_element] : *members) {
    T element{};
    if (ReadValue(ValueSource{json_element}, element, form)) dictionary[key] = std::move(element);
  }
  return true;
}

template <Record T>
bool ValueSource::ReadRecord(T& record) const {
  const auto* object = json.As<JsonObject>();
  if (!object) return false;
  ObjectMember member(*object);
  T::Members(record, member);
  return true;
}

void Write(JsonFragment& json, const JsonValue& value);

/// What `Members` calls while a record is written. What is absent is left out.
class MemberWriter {
 public:
  MemberWriter(JsonFragment& json, bool is_for_log) : _json(json), _is_for_log(is_for_log) {}

  static constexpr bool Reads() { return false; }

  template <class T, class Form = NoForm>
  void operator()(std::string_view key, const T& value, const Form& form = {}) {
    if constexpr (IsOptional<T>) {
      if (value) (*this)(key, *value, form);
    } else {
      _json.ObjectKey(key);
      WriteValue(value, form);
    }
  }

  template <Record T>
  void WriteRecord(const T& record) {
    _json.ObjectBegin();
    T::Members(record, *this);
    _json.ObjectEnd();
  }

 private:
  template <class T, class Form>
  void WriteValue(const T& value, const Form& form) {
    if constexpr (std::same_as<Form, MaskedForm>) {
      if (_is_for_log) return _json.Write("***");
      WriteValue(value, NoForm());
    } else if constexpr (Writes<Form, T>) {
      Write(_json, form.Write(value));
    } else if constexpr (IsOptional<T>) {
      value ? WriteValue(*value, form) : _json.WriteNull();
    } else if constexpr (IsList<T>) {
      _json.ArrayBegin();
      for (const auto& element : value) WriteValue(element, form);
      _json.ArrayEnd();
    } else if constexpr (IsDictionary<T>) {
      _json.ObjectBegin();
      for (const auto& [key, element] : value) {
        _json.ObjectKey(key);
        WriteValue(element, form);
      }
      _json.ObjectEnd();
    } else if constexpr (Record<T>) {
      WriteRecord(value);
    } else if constexpr (HasEnumTexts<T>) {
      _json.Write(std::string_view(TextOf(value, "")));
    } else if constexpr (std::is_enum_v<T>) {
      _json.Write(static_cast<std::int64_t>(value));
    } else if constexpr (requires { _json.Write(value); }) {
      _json.Write(value);
    } else {
      Write(_json, JsonValue(value));
    }
  }

  JsonFragment& _json;
  const bool _is_for_log;
};

template <Record T>
std::string WriteJson(const T& record, bool is_for_log) {
  JsonFragment json;
  MemberWriter(json, is_for_log).WriteRecord(record);
  return json.ToString();
}

}  // namespace Detail

/// None when the text holds no object. A member that is missing, null or unknown to its enumeration
/// keeps its value; text that is no JSON, or holds another type, throws as `JsonReader` does.
template <Record T>
std::optional<T> FromJson(std::string_view text) {
  Core::JsonUtil::JsonReader json(text);
  T record;
  if (!Detail::TextSource{json}.ReadRecord(record)) return {};
  return record;
}

/// Forgives wrong types: it converts what it can, and leaves other members as they are.
template <Record T>
T FromObject(const Core::JsonUtil::JsonObject& object) {
  T record;
  Detail::ObjectMember member(object);
  T::Members(record, member);
  return record;
}

template <Record T>
std::string ToJson(const T& record) {
  return Detail::WriteJson(record, false);
}

/// For logs: without the members that are `Masked`.
template <Record T>
std::string ToMaskedJson(const T& record) {
  return Detail::WriteJson(record, true);
}

}  // namespace Qorvel
