#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/text/text.h"
#include "core/values/snid.h"
#include "core/values/string_util.h"

namespace Qorvel::Qdk::Services::Common {

/// The id of a player: a positive number. 0 means none, and so does any invalid text or number.
template <class Kind>
class Identifier {
 public:
  constexpr Identifier() = default;
  constexpr explicit Identifier(std::int64_t value) : _value(value > 0 ? value : 0) {}
  explicit Identifier(std::string_view text)
      : Identifier(Core::Util::StringUtil::TryParseInvariant<std::int64_t>(text).value_or(0)) {}

  constexpr std::int64_t Value() const { return _value; }
  std::string ToString() const { return Core::ToText(_value); }

  auto operator<=>(const Identifier&) const = default;

 private:
  std::int64_t _value = 0;
};

/// The id of an account.
using Qid = Identifier<struct QidKind>;
/// The id of a player within one game.
using Pid = Identifier<struct PidKind>;

/// The id of somebody within a social network. "0" and "1" stand for nobody.
class Snuid {
 public:
  Snuid() = default;
  explicit Snuid(std::string_view text) : _text(text == "0" || text == "1" ? "" : text) {}

  std::string ToString() const { return _text.empty() ? "not set" : _text; }

  auto operator<=>(const Snuid&) const = default;

 private:
  std::string _text;
};

/// A player, and the network of the account.
struct PidInfo {
  Core::Util::Snid Snid;
  Pid PlayerId;

  std::string ToString() const { return Core::Format("snid = {0}, pid = {1}", Snid, PlayerId); }
};

/// The same with the id of the account.
struct QidInfo {
  Core::Util::Snid Snid;
  Common::Qid Qid;

  std::string ToString() const { return Core::Format("snid = {0}, qid = {1}", Snid, Qid); }
};

}  // namespace Qorvel::Qdk::Services::Common
