/*
 * Describes accounts as plain values that are read from and written to JSON. Each type lists its
 * fields once in `Members`, where `member` gets the JSON name, the field and, if needed, a
 * conversion such as `AsText`. The answers build on each other: `Account` is the core,
 * `AccountUpdated` adds to it, and `AccountCreated` adds to that. Comparison is by value, with
 * some tolerance for the times of tokens.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/clock.h"
#include "services/accounts/identity/credentials.h"
#include "services/accounts/identity/unix_text.h"
#include "services/identifiers.h"

/// Accounts, as the identity service describes them.
namespace Qorvel::Qdk::Services::Identity {

struct GameAccount {
  struct NetworkLogin {
    int Snid = 0;
    Common::Qid Qid;

    // `r` is deduced, so the same list works for constant and for changeable objects. A field that
    // isn't listed here is never passed to `member`.
    static void Members(auto& r, auto&& member) {
      member("sn_id", r.Snid);
      member("qid", r.Qid, AsText);
    }
    bool operator==(const NetworkLogin&) const = default;
  };

  int AppId = 0;
  Common::Pid PlayerId;
  bool Active = false;
  std::vector<NetworkLogin> Logins;

  static void Members(auto& r, auto&& member) {
    member("app_id", r.AppId);
    member("player_id", r.PlayerId, AsText);
    member("active", r.Active);
    member("logins", r.Logins);
  }
  bool operator==(const GameAccount&) const = default;
};

/// The services send times in whole seconds, so fractions don't count.
inline bool AreSameTime(Engine::UtcTime one, Engine::UtcTime other) {
  // One second apart still counts, in either direction: 10.0 equals 10.9 and 11.0, but not 11.5. A
  // time that has lost its fraction on the way through JSON thus equals the original.
  return std::chrono::abs(one - other) <= std::chrono::seconds(1);
}

/// The token for all online services.
struct QisToken {
  std::string Token;
  Engine::UtcTime IssuedAt;
  Engine::UtcTime ExpiresAt;
  std::vector<AuthenticationMethod> AuthenticationContexts;

  static void Members(auto& r, auto&& member) {
    member("token", r.Token, Masked);
    member("issued_at", r.IssuedAt, AsUnixText);
    member("expires_at", r.ExpiresAt, AsUnixText);
    member("auth_context", r.AuthenticationContexts, AsMethod);
  }
  // Written out because the default would compare times exactly, and a token that was saved and
  // loaded would differ from itself. A new field has to be added here by hand. The order of the
  // contexts counts.
  bool operator==(const QisToken& other) const {
    return Token == other.Token && AreSameTime(IssuedAt, other.IssuedAt) &&
           AreSameTime(ExpiresAt, other.ExpiresAt) &&
           AuthenticationContexts == other.AuthenticationContexts;
  }
};

/// The token that the maker's games share.
struct SsoToken {
  std::string Token;
  Engine::UtcTime IssuedAt;
  std::vector<AuthenticationMethod> AuthenticationContexts;

  static void Members(auto& r, auto&& member) {
    member("token", r.Token, Masked);
    member("issued_at", r.IssuedAt, AsUnixText);
    member("auth_context", r.AuthenticationContexts, AsMethod);
  }
  // Compares as `QisToken` does, but this token has no time of expiry.
  bool operator==(const SsoToken& other) const {
    return Token == other.Token && AreSameTime(IssuedAt, other.IssuedAt) &&
           AuthenticationContexts == other.AuthenticationContexts;
  }
};

struct EmailState {
  std::string Id;
  bool Verified = false;
  bool MarketingOptIn = false;

  static void Members(auto& r, auto&& member) {
    member("id", r.Id);
    member("verified", r.Verified);
    member("marketing_opt_in", r.MarketingOptIn);
  }
  bool operator==(const EmailState&) const = default;
};

struct FacebookState {
  bool Verified = false;
  std::optional<std::string> Name;

  static void Members(auto& r, auto&& member) {
    member("verified", r.Verified);
    member("name", r.Name);
  }
  bool operator==(const FacebookState&) const = default;
};

struct SiwaState {
  Common::Qid Id;
  bool Verified = false;
  std::optional<std::string> Name;
  // Both tokens are optional and are listed as `Masked` below, like the tokens of the services.
  // The name is not.
  std::optional<std::string> AccessToken;
  std::optional<std::string> RefreshToken;

  static void Members(auto& r, auto&& member) {
    member("qid", r.Id, AsText);
    member("verified", r.Verified);
    member("name", r.Name);
    member("access_token", r.AccessToken, Masked);
    member("refresh_token", r.RefreshToken, Masked);
  }
  bool operator==(const SiwaState&) const = default;
};

enum class PasswordType { CRL_AUTOGEN, CRL_DEVICE, CRL_CUSTOM, TALON_TEMP, TALON_USER };

struct EmailPassword {
  bool Verified = false;
  bool Connected = false;
  // None if no password has matched, which differs from each of the listed types.
  std::optional<PasswordType> MatchedPassword;

  static void Members(auto& r, auto&& member) {
    member("verified", r.Verified);
    member("connected", r.Connected);
    member("matched_password", r.MatchedPassword, AsName);
  }
  bool operator==(const EmailPassword&) const = default;
};

/// A person's account across the maker's games. Guests have none.
struct UserAccount {
  Common::Qid Id;
  std::optional<std::string> Name;
  // Each way to sign in is a part of its own that may be missing. A part that is there can still
  // be unverified, so check its `Verified` as well.
  std::optional<EmailState> Email;
  std::optional<FacebookState> Facebook;
  std::optional<SiwaState> Siwa;
  std::optional<EmailPassword> Password;

  static void Members(auto& r, auto&& member) {
    member("id", r.Id, AsText);
    member("name", r.Name);
    member("email", r.Email);
    member("facebook", r.Facebook);
    member("siwa", r.Siwa);
    member("password", r.Password);
  }
  bool operator==(const UserAccount&) const = default;
};

/// The part that all answers about accounts have in common.
struct Account {
  // The fields are named like their types. Inside this struct the plain name means the field, so
  // the types need `Identity::` in front.
  Identity::GameAccount GameAccount;
  Identity::QisToken QisToken;
  /// None for guests.
  std::optional<Identity::UserAccount> UserAccount;
  std::optional<Identity::SsoToken> SsoToken;

  static void Members(auto& r, auto&& member) {
    member("game_account", r.GameAccount);
    member("qis_token", r.QisToken);
    member("user_account", r.UserAccount);
    member("sso_token", r.SsoToken);
  }
  // Uses the comparisons of the parts, so the tolerance for token times applies here, too.
  bool operator==(const Account&) const = default;
  // Asks for the least that a session needs: a player and a token. Guests pass, as `UserAccount`
  // and `SsoToken` don't count. A default-constructed account fails on both.
  bool IsComplete() const {
    return GameAccount.PlayerId != Common::Pid() && !QisToken.Token.empty();
  }
};

/// How an e-mail address is verified.
enum class VerificationMethod { Code, Link };
// The texts stand in the order of the enumerators: `Code` is 0 and "code" comes first. Keep both
// in step when one is added.
constexpr auto EnumTexts(VerificationMethod) {
  return std::array{"code", "link"};
}

/// The answer to a token refresh, and to a new login for an account.
struct AccountUpdated : Account {
  /// Set when a new e-mail address has to be verified.
  std::optional<Identity::VerificationMethod> VerificationMethod;

  // Passes the same object on to the base, so its fields stand beside this one in the JSON, not in
  // an object of their own. `==` is inherited and ignores `VerificationMethod`.
  static void Members(auto& r, auto&& member) {
    Account::Members(r, member);
    member("verification_method", r.VerificationMethod);
  }
};

/// The answer when an account is created or recovered.
struct AccountCreated : AccountUpdated {
  std::optional<Identity::InstallCredentials> InstallCredentials;

  // Goes through both bases in turn: `AccountUpdated::Members` calls `Account::Members`, so all
  // fields end up on one level.
  static void Members(auto& r, auto&& member) {
    member("install_credentials", r.InstallCredentials);
    AccountUpdated::Members(r, member);
  }
};

// Has no tokens, and either part may be missing, so unlike `Account` it can't stand for a session.
struct AccountInfo {
  std::optional<Identity::GameAccount> GameAccount;
  std::optional<Identity::UserAccount> UserAccount;

  static void Members(auto& r, auto&& member) {
    member("game_account", r.GameAccount);
    member("user_account", r.UserAccount);
  }
};

/// The answer when support looks into an account.
struct AccountImpersonated {
  // Not a `GameAccount`: the player's id is called "id" here, not "player_id", and there are no
  // logins.
  struct Player {
    int AppId = 0;
    Common::Pid Id;

    static void Members(auto& r, auto&& member) {
      member("app_id", r.AppId);
      member("id", r.Id, AsText);
    }
  };

  Player Account;
  QisToken Token;

  static void Members(auto& r, auto&& member) {
    member("account", r.Account);
    member("token", r.Token);
  }
};

}  // namespace Qorvel::Qdk::Services::Identity
