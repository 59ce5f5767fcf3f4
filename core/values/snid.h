#pragma once

#include <compare>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Qorvel::Core::Util {

/// The social or login network that an account belongs to. Two are equal when their numbers are. A
/// number keeps the first name that it was given.
class Snid {
 public:
  static const Snid Facebook;
  static const Snid Twitter;
  static const Snid Qorvel;
  static const Snid Email;
  static const Snid GooglePlus;
  static const Snid Anonymous;
  static const Snid WindowsPhone;
  static const Snid AppleGameCenter;
  static const Snid Steam;
  static const Snid AmazonGameCircle;
  static const Snid GoogleGames;
  static const Snid EmailLogin;
  static const Snid QorvelLogin;
  static const Snid QisGameAccount;
  static const Snid QorvelStudio;
  static const Snid QisUserAccount;
  static const Snid SignInWithApple;
  static const Snid Line;

  /// The network with this number. `name` is only used when the number is new. For any thread.
  static Snid GetOrCreateSnid(int value, std::string_view name = {});
  /// The network that is called so, if there is one. For any thread.
  static std::optional<Snid> Find(std::string_view name);

  /// No network.
  constexpr Snid() = default;

  constexpr int Value() const { return _value; }
  std::string ToString() const { return std::string(_name); }

  friend constexpr bool operator==(Snid left, Snid right) { return left._value == right._value; }
  friend constexpr auto operator<=>(Snid left, Snid right) { return left._value <=> right._value; }

 private:
  constexpr Snid(int value, std::string_view name) : _value(value), _name(name) {}

  struct Registry;

  int _value = 0;
  std::string_view _name;  // lasts as long as the program
};

inline constexpr Snid Snid::Facebook{1, "Facebook"};
inline constexpr Snid Snid::Twitter{13, "Twitter"};
inline constexpr Snid Snid::Qorvel{18, "Qorvel"};
inline constexpr Snid Snid::Email{19, "Email"};
inline constexpr Snid Snid::GooglePlus{21, "GooglePlus"};
inline constexpr Snid Snid::Anonymous{24, "Anonymous"};
inline constexpr Snid Snid::WindowsPhone{33, "WindowsPhone"};
inline constexpr Snid Snid::AppleGameCenter{36, "AppleGameCenter"};
inline constexpr Snid Snid::Steam{37, "Steam"};
inline constexpr Snid Snid::AmazonGameCircle{38, "AmazonGameCircle"};
inline constexpr Snid Snid::GoogleGames{39, "GoogleGames"};
inline constexpr Snid Snid::EmailLogin{40, "EmailLogin"};
inline constexpr Snid Snid::QorvelLogin = Snid::EmailLogin;
inline constexpr Snid Snid::QisGameAccount{47, "QisGameAccount"};
inline constexpr Snid Snid::QorvelStudio{48, "QorvelStudio"};
inline constexpr Snid Snid::QisUserAccount{51, "QisUserAccount"};
inline constexpr Snid Snid::SignInWithApple{54, "SignInWithApple"};
inline constexpr Snid Snid::Line{56, "Line"};

}  // namespace Qorvel::Core::Util

template <>
struct std::hash<Qorvel::Core::Util::Snid> {
  std::size_t operator()(Qorvel::Core::Util::Snid snid) const {
    return std::hash<int>()(snid.Value());
  }
};
