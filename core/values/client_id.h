/*
 * Pairs a client's number with a name for display. Comparing and hashing go through the number, so
 * an id made from a bare number equals the constant with that number, though its text differs. The
 * constants are declared in the class and defined after it, because a class can't hold complete
 * constants of its own type before its end.
 */
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/text/text.h"

namespace Qorvel::Core::Util {

/// The kind of client that a request comes from. Two ids are equal when their numbers are.
class ClientId {
 public:
  // The numbers have gaps and start at -1, so they can't serve as an index.
  static const ClientId Unknown;
  static const ClientId Web;
  static const ClientId iPhone;
  static const ClientId AndroidPhone;
  static const ClientId AndroidTablet;
  static const ClientId Kindle;
  static const ClientId iPad;
  static const ClientId WP8;
  static const ClientId Metro;
  static const ClientId PC;
  static const ClientId MAC;
  static const ClientId ArmMAC;
  static const ClientId DotNetCore;
  static const ClientId WebGLFacebook;

  /// `name` has to be a string literal.
  constexpr explicit ClientId(int value, std::string_view name = {}) : _value(value), _name(name) {}

  // Being implicit, this is what lets ids be compared and used in a switch.
  constexpr operator int() const { return _value; }
  std::string ToString() const {
    // ClientId(99) reads "Unknown (99)", while the constant for -1 reads just "Unknown".
    return _name.empty() ? Format("Unknown ({0})", _value) : std::string(_name);
  }

 private:
  int _value;
  // A view that copies no characters, so they must outlive each copy of the id; a literal does.
  std::string_view _name;
};

// With inline, many source files can include this header and still share one definition.
inline constexpr ClientId ClientId::Unknown{-1, "Unknown"};
inline constexpr ClientId ClientId::Web{1, "Web"};
inline constexpr ClientId ClientId::iPhone{2, "iPhone"};
inline constexpr ClientId ClientId::AndroidPhone{3, "AndroidPhone"};
inline constexpr ClientId ClientId::AndroidTablet{13, "AndroidTablet"};
inline constexpr ClientId ClientId::Kindle{24, "Kindle"};
inline constexpr ClientId ClientId::iPad{25, "iPad"};
inline constexpr ClientId ClientId::WP8{26, "WP8"};
inline constexpr ClientId ClientId::Metro{27, "Metro"};
inline constexpr ClientId ClientId::PC{273, "PC"};
inline constexpr ClientId ClientId::MAC{274, "MAC"};
inline constexpr ClientId ClientId::ArmMAC{275, "ArmMAC"};
inline constexpr ClientId ClientId::DotNetCore{348, "DotNetCore"};
inline constexpr ClientId ClientId::WebGLFacebook{438, "WebGLFacebook"};

}  // namespace Qorvel::Core::Util

// Unordered containers need equal ids to have equal hashes, so the name must stay out of this as
// it does of equality.
template <>
struct std::hash<Qorvel::Core::Util::ClientId> {
  std::size_t operator()(Qorvel::Core::Util::ClientId id) const { return std::hash<int>()(id); }
};
