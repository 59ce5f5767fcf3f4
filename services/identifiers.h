#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/text/text.h"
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

}  // namespace Qorvel::Qdk::Services::Common
