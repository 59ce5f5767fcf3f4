#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/json/record.h"
#include "game/protocol/messages/message_base.h"
#include "game/protocol/messages/message_reader.h"
#include "game/protocol/messages/message_writer.h"

/// Messages are records with a `Command`. They are sent as an array: this code, the error code if
/// it is a response, and the members in their order. A member that may be missing is optional, and
/// then sent as nil.
namespace Glintara::Network::Socket {

template <class T>
concept Message = Qorvel::Record<T> && requires {
  { T::Command } -> std::convertible_to<int>;
};

namespace Detail {

using Qorvel::Detail::IsList;
using Qorvel::Detail::IsOptional;

/// Whether an entry of a list may be nil. It is read as an empty one. Numbers never are nil.
template <class T>
inline constexpr bool MayBeNil = !std::is_arithmetic_v<T> && !std::is_enum_v<T>;

template <Qorvel::Record T>
void ReadRecord(MessageReader& reader, T& record);
template <Qorvel::Record T>
void WriteRecord(MessageWriter& writer, const T& record);

template <class T>
void ReadValue(MessageReader& reader, T& value) {
  if constexpr (IsOptional<T>) {
    if (!reader.ReadNil()) ReadValue(reader, value.emplace());
  } else if constexpr (std::same_as<T, Bytes>) {
    const std::string_view bytes = reader.ReadBytes();
    value.assign(bytes.begin(), bytes.end());
  } else if constexpr (IsList<T>) {
    value.resize(reader.ReadArrayStart());
    for (auto& element : value) {
      if (MayBeNil<typename T::value_type> && reader.ReadNil()) continue;
      ReadValue(reader, element);
    }
  } else if constexpr (Qorvel::Record<T>) {
    ReadRecord(reader, value);
  } else if constexpr (std::same_as<T, std::string>) {
    value = reader.ReadText();
  } else if constexpr (std::same_as<T, bool>) {
    value = reader.ReadBool();
  } else if constexpr (std::is_enum_v<T>) {
    value = static_cast<T>(reader.ReadInteger<std::underlying_type_t<T>>());
  } else {
    static_assert(std::integral<T>, "messages don't know this type");
    value = reader.ReadInteger<T>();
  }
}

template <class T>
void WriteValue(MessageWriter& writer, const T& value) {
  if constexpr (IsOptional<T>) {
    value ? WriteValue(writer, *value) : writer.WriteNil();
  } else if constexpr (std::same_as<T, Bytes>) {
    writer.WriteBytes(value);
  } else if constexpr (IsList<T>) {
    writer.WriteArrayStart(value.size());
    for (const auto& element : value) WriteValue(writer, element);
  } else if constexpr (Qorvel::Record<T>) {
    WriteRecord(writer, value);
  } else if constexpr (std::same_as<T, std::string>) {
    writer.WriteText(value);
  } else if constexpr (std::same_as<T, bool>) {
    writer.WriteBool(value);
  } else {
    static_assert(std::integral<T> || std::is_enum_v<T>, "messages don't know this type");
    writer.WriteInteger(static_cast<std::int64_t>(value));
  }
}

/// Reads the elements of an array one after the other, as long as there are any.
class MemberReader {
 public:
  explicit MemberReader(MessageReader& reader) : _reader(reader), _left(reader.ReadArrayStart()) {}

  static constexpr bool Reads() { return true; }

  void operator()(const char*, auto& value, auto&&...) {
    if (_left == 0) return;
    --_left;
    ReadValue(_reader, value);
  }

  void SkipRest() {
    for (; _left > 0; --_left) _reader.Skip();
  }

 private:
  MessageReader& _reader;
  std::size_t _left;
};

class MemberCounter {
 public:
  static constexpr bool Reads() { return false; }
  void operator()(const char*, const auto&, auto&&...) { ++_count; }
  std::size_t Count() const { return _count; }

 private:
  std::size_t _count = 0;
};

class MemberWriter {
 public:
  explicit MemberWriter(MessageWriter& writer) : _writer(writer) {}

  static constexpr bool Reads() { return false; }
  void operator()(const char*, const auto& value, auto&&...) { WriteValue(_writer, value); }

 private:
  MessageWriter& _writer;
};

/// All elements of a message: those in front of its members, and the members.
template <class T>
void AllMembers(auto& record, auto& member) {
  if constexpr (Message<T>) {
    int command = T::Command;
    member("Command", command);
  }
  if constexpr (requires { record.Error; }) member("Error", record.Error);
  T::Members(record, member);
}

template <Qorvel::Record T>
void ReadRecord(MessageReader& reader, T& record) {
  MemberReader member(reader);
  AllMembers<T>(record, member);
  member.SkipRest();
}

template <Qorvel::Record T>
void WriteRecord(MessageWriter& writer, const T& record) {
  MemberCounter counter;
  AllMembers<T>(record, counter);
  writer.WriteArrayStart(counter.Count());
  MemberWriter member(writer);
  AllMembers<T>(record, member);
}

}  // namespace Detail

/// Reads the code at the beginning of a message, which says what kind of message it is.
int ReadCommand(std::string_view bytes);

/// Missing elements keep their defaults, and what follows the last one is ignored. Throws a
/// `MessageError` when an element has another type than its member.
template <Message T>
T ReadMessage(std::string_view bytes) {
  MessageReader reader(bytes);
  T message;
  Detail::ReadRecord(reader, message);
  return message;
}

template <Message T>
std::string WriteMessage(const T& message) {
  MessageWriter writer;
  Detail::WriteRecord(writer, message);
  return writer.TakeBytes();
}

/// The messages of one direction. `Base` is what they have in common.
template <class Base, Message... Messages>
struct Union {};

/// Hands the message that has this code to `receive`. False when there is none.
template <class Base, class... Messages>
bool ReadMessage(Union<Base, Messages...>, int command, std::string_view bytes, auto&& receive) {
  return ((command == Messages::Command && (receive(ReadMessage<Messages>(bytes)), true)) || ...);
}

/// The same for a message that has its code in front, as `WriteUnion` writes it. Nil is no message.
template <class Base, class... Messages>
bool ReadUnion(Union<Base, Messages...> messages, std::string_view bytes, auto&& receive) {
  MessageReader reader(bytes);
  if (reader.ReadNil()) return false;
  if (reader.ReadArrayStart() != 2) {
    throw MessageError(std::string("Invalid Union data was detected. Type:global::") +
                       Base::FullName);
  }
  const int command = reader.ReadInteger<int>();
  return ReadMessage(messages, command, reader.Rest(), receive);
}

template <Message T>
std::string WriteUnion(const T& message) {
  MessageWriter writer;
  writer.WriteArrayStart(2);
  writer.WriteUnionKey(T::Command);
  Detail::WriteRecord(writer, message);
  return writer.TakeBytes();
}

}  // namespace Glintara::Network::Socket
