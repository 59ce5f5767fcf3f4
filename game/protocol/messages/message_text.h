#pragma once

#include <string>
#include <typeinfo>

#include "core/text/text.h"
#include "core/text/type_name.h"
#include "game/protocol/messages/message_codec.h"

/// Texts of messages for the log.
namespace Glintara::Network::Socket {

/// The text of a message, like "[MoveResponse Command: 6, Error: 0, MoveData: [5,1], ...]", unless
/// it has a `ToString` of its own. Missing members are left out, and secrets are hidden.
template <Qorvel::Record T>
std::string Describe(const T& record);

namespace Detail {

void AppendValue(std::string& text, const auto& value);

void AppendList(std::string& text, const auto& list) {
  const auto start = text.size();
  for (const auto& element : list) {
    if (text.size() > start) text += ',';
    AppendValue(text, element);
  }
}

void AppendValue(std::string& text, const auto& value) {
  using T = std::remove_cvref_t<decltype(value)>;
  if constexpr (IsOptional<T>) {
    if (value) AppendValue(text, *value);
  } else if constexpr (IsList<T>) {
    text += '[';
    AppendList(text, value);
    text += ']';
  } else if constexpr (Qorvel::Record<T>) {
    text += Describe(value);
  } else {
    Qorvel::Core::AppendText(text, value);
  }
}

class MemberText {
 public:
  explicit MemberText(std::string& text) : _text(text) {}

  static constexpr bool Reads() { return false; }

  template <class Form = int>
  void operator()(const char* name, const auto& value, const Form& = {}) {
    if (!_is_first) _text += ", ";
    _is_first = false;
    _text += name;
    _text += ": ";
    if constexpr (std::same_as<Form, Qorvel::MaskedForm>) {
      _text += "***";
    } else {
      AppendValue(_text, value);
    }
  }

 private:
  std::string& _text;
  bool _is_first = true;
};

}  // namespace Detail

template <Qorvel::Record T>
std::string Describe(const T& record) {
  if constexpr (requires { record.ToString(); }) {
    return record.ToString();
  } else {
    std::string text = "[";
    if constexpr (Message<T>) text += Qorvel::Core::ShortName(typeid(T)) + ' ';
    Detail::MemberText member(text);
    Detail::AllMembers<T>(record, member);
    return text + ']';
  }
}

/// The beginning of every message's text, like "Command: 6, Error: 0".
template <Message T>
std::string Head(const T& message) {
  std::string text = "Command: " + std::to_string(T::Command);
  if constexpr (requires { message.Error; }) text += ", Error: " + std::to_string(message.Error);
  return text;
}

/// The entries of a list like "5,1", without brackets, for messages that write their own.
template <class T>
std::string Joined(const std::optional<std::vector<T>>& list) {
  std::string text;
  if (list) Detail::AppendList(text, *list);
  return text;
}

/// A list like "[5,1]". Empty when there is none.
template <class T>
std::string ListText(const std::optional<std::vector<T>>& list) {
  return list ? '[' + Joined(list) + ']' : "";
}

}  // namespace Glintara::Network::Socket
