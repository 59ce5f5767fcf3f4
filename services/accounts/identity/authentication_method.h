#pragma once

#include <algorithm>
#include <array>
#include <string_view>

#include "core/json/json_value.h"
#include "core/values/snid.h"

namespace Qorvel::Qdk::Services::Identity {

enum class AuthenticationMethod {
  QorvelSso,
  QorvelEmailUnverified,
  QorvelEmailAuthCode,
  QorvelEmailPassword,
  QorvelPhone,
  Facebook,
  AppleGameCenter,
  GooglePlayGames,
  LegacyAnon,
  SignInWithApple,
  Line,
  WebSession,
  LinkingSession,
  Steam,
  EmailToken,
  SNUID
};

inline constexpr std::array MethodTexts{"SSO",
                                        "EMAIL_UNVERIFIED",
                                        "EMAIL_AUTHCODE",
                                        "EMAIL_PASSWORD",
                                        "PHONE",
                                        "FB",
                                        "AGC",
                                        "GPG",
                                        "ANON",
                                        "SIWA",
                                        "LINE",
                                        "WEB_SESSION",
                                        "LINKING_SESSION",
                                        "STEAM",
                                        "EMAIL_TOKEN",
                                        "SNUID"};

/// The social network that a method signs in with, or the maker's own accounts.
constexpr Core::Util::Snid ToSnid(AuthenticationMethod method) {
  switch (method) {
    case AuthenticationMethod::Facebook:
      return Core::Util::Snid::Facebook;
    case AuthenticationMethod::AppleGameCenter:
      return Core::Util::Snid::AppleGameCenter;
    case AuthenticationMethod::GooglePlayGames:
      return Core::Util::Snid::GoogleGames;
    case AuthenticationMethod::Line:
      return Core::Util::Snid::Line;
    case AuthenticationMethod::Steam:
      return Core::Util::Snid::Steam;
    default:
      return Core::Util::Snid::QorvelLogin;
  }
}

/// Some methods are read by another name than they are written.
inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, AuthenticationMethod& method) const {
    const auto* text = json.As<std::string>();
    if (!text || *text == "GPG" || *text == "ANON") return false;
    const auto found =
        std::ranges::find(MethodTexts, *text == "GG" ? "GPG" : std::string_view(*text));
    if (found == MethodTexts.end()) return false;
    method = static_cast<AuthenticationMethod>(found - MethodTexts.begin());
    return true;
  }
  Core::JsonUtil::JsonValue Write(AuthenticationMethod method) const {
    return MethodTexts[static_cast<std::size_t>(method)];
  }
} AsMethod;

}  // namespace Qorvel::Qdk::Services::Identity
