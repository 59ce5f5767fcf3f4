#pragma once

#include <stdexcept>
#include <string>
#include <utility>

#include "core/text/text.h"
#include "game/protocol/web/login_records.h"

/// What can end a login. The login chain makes popups of them.
namespace Glintara::Tasks {

using Network::Rest::Response::WebLoginResponse;

enum class EWebLoginFailReason {
  Success,
  LegalUpdate,
  Banned,
  UnauthorizedAccess,
  IllegalCountryError,
  MandatoryUpdate,
  TooManyRequests,
  GdprAuthBlocked,
  Timeout,
  Unknown
};

class LoginTaskException : public std::runtime_error {
 public:
  LoginTaskException(EWebLoginFailReason reason, const std::string& error_code)
      : std::runtime_error(
            Qorvel::Core::Format("Login Fail Reason: {0} - {1}", reason, error_code)),
        Reason(reason),
        ErrorCode(error_code) {}

  /// No answer has come.
  bool IsUnreachable() const {
    return Reason == EWebLoginFailReason::Timeout || ErrorCode == "error_web_0";
  }

  EWebLoginFailReason Reason;
  std::string ErrorCode;
};

class BannedException : public std::runtime_error {
 public:
  BannedException() : std::runtime_error("The player is banned.") {}
};

/// There are new terms, which the player has to accept first.
class LegalTaskException : public std::runtime_error {
 public:
  explicit LegalTaskException(WebLoginResponse response)
      : std::runtime_error("Service has legal update."), Response(std::move(response)) {}

  WebLoginResponse Response;
};

/// This version of the game is too old.
class MandatoryUpdateTaskException : public std::runtime_error {
 public:
  explicit MandatoryUpdateTaskException(WebLoginResponse response)
      : std::runtime_error("Game has mandatory update."), Response(std::move(response)) {}

  WebLoginResponse Response;
};

}  // namespace Glintara::Tasks
