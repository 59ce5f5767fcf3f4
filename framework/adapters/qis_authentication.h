#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/container/qdk.h"
#include "core/files/preferences.h"
#include "engine/runtime/current.h"
#include "services/accounts/authentication_flow.h"

namespace Qtr::Systems::Authentication {

using Qorvel::Authentication::AccountDetails;
using Qorvel::Authentication::AttachConflict;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Qorvel::Qdk::Services::Identity::LoginCredentials;

enum class LoginState {
  Success,
  Failed,
  /// The identity service doesn't know the account of this device any more. The next attempt uses
  /// another account.
  Refused,
  /// The identity service wants a code that it would send by e-mail, but the game has no place to
  /// enter one.
  NeedsCode
};

enum class AttachState {
  /// The login belongs to another account; the player has to choose one.
  WaitingForPopup,
  Success,
  // The outcomes of the player's choice between the accounts; this class never returns them.
  LoginWithRecoveredAccount,
  LoginErrorWithRecoveredAccount,
  KeepPlayingCurrentAccount,
  Error,
  Cancelled,
  /// See `LoginState`.
  NeedsCode
};

struct AttachResult {
  AttachState State{};
  AuthenticationMethod Method{};
  /// Set when `State` is `WaitingForPopup`.
  std::optional<AttachConflict> Conflict;
  std::string Error;
};

/// The game's part in a sign-in: it never asks for an e-mail address, but the log tells that one
/// was wanted.
class QisAuthenticationCallbacks final
    : public Qorvel::Authentication::AuthenticationFlowCallbacks {
 public:
  void OnPromptUserAccountLogin(
      std::shared_ptr<Qorvel::Authentication::QorvelAccountLoginFlow> prompt) override;
};

/// The player's identity, as the game sees it. Reasons for failures are in the log. For the main
/// thread.
class QisAuthentication {
 public:
  static constexpr auto FirstTimeAccountAttachMethodKey = "FirstTimeAccountAttachMethod";
  /// Whether to show the button for the sign-in with Apple.
  static constexpr bool ShowSiwa = false;

  static QisAuthentication& Current() { return *Engine::current<QisAuthentication>; }

  explicit QisAuthentication(const Qorvel::Core::Qdk& services);

  /// Empty while nobody is signed in, like the texts below.
  const std::optional<AccountDetails>& Account() const { return _flow->Account(); }
  std::string QisToken() const;
  std::string PlayerId() const;

  // These look at all accounts on this device.
  bool HasAnyAccount() const;
  /// This device had accounts, but they are damaged.
  bool HasLostAccounts() const;
  bool HasAnonymousAccount() const;

  // Whether the player can sign in to this account on another device.
  bool IsAccountSecuredByFacebook() const;
  bool IsAccountSecuredBySiwa() const;
  bool IsAccountSecured() const { return IsAccountSecuredByFacebook() || IsAccountSecuredBySiwa(); }
  /// "facebook", "siwa" or "guest", for telemetry.
  std::string GetLoginMethod() const;

  /// Signs in to the account that was used last, or else creates a guest account.
  Engine::Task<LoginState> Login();
  /// `LegacyAnon` signs in as a guest.
  Engine::Task<LoginState> Login(AuthenticationMethod method);
  /// Never creates an account.
  Engine::Task<LoginState> Login(LoginCredentials credentials);
  Engine::Task<AttachResult> AttachAccount(AuthenticationMethod method);
  Engine::Task<> Logout();

 private:
  const std::shared_ptr<Qorvel::Authentication::AuthenticationFlow> _flow;
  const std::shared_ptr<Qorvel::Authentication::AccountStore> _accounts;
  const std::shared_ptr<Qorvel::Authentication::AuthenticationFlowTracking> _tracking;
  const std::shared_ptr<Qorvel::Core::Util::Preferences> _preferences;
  Engine::MakeCurrent<QisAuthentication> _current{*this};
};

}  // namespace Qtr::Systems::Authentication
