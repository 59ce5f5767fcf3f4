#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/container/qdk.h"
#include "core/files/preferences.h"
#include "services/accounts/authentication_flow.h"

namespace Qtr::Systems::Authentication {

using Qorvel::Authentication::AccountDetails;
using Qorvel::Authentication::AttachConflict;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Qorvel::Qdk::Services::Identity::LoginCredentials;

enum class AttachState {
  /// The login belongs to another account, and the player has to choose.
  WaitingForPopup,
  Success,
  LoginWithRecoveredAccount,
  LoginErrorWithRecoveredAccount,
  KeepPlayingCurrentAccount,
  Error,
  Cancelled
};

struct AttachResult {
  AttachState State{};
  AuthenticationMethod Method{};
  /// Only while the player has to choose.
  std::optional<AttachConflict> Conflict;
  std::string Error;
};

/// Who the player is. Signs in and out for the game, which only wants to know whether that worked;
/// the reasons are in the log. For the main thread.
class QisAuthentication {
 public:
  static constexpr auto FirstTimeAccountAttachMethodKey = "FirstTimeAccountAttachMethod";
  /// This game offers no sign-in with Apple.
  static constexpr bool ShowSiwa = false;

  explicit QisAuthentication(const Qorvel::Core::Qdk& services);

  /// None while nobody is signed in; then the texts are empty.
  const std::optional<AccountDetails>& Account() const { return _flow->Account(); }
  std::string QisToken() const;
  std::string PlayerId() const;

  // Of all accounts that this device knows.
  bool HasAnyAccount() const;
  bool HasAnonymousAccount() const;

  // Whether the player can get the account back on another device.
  bool IsAccountSecuredByFacebook() const;
  bool IsAccountSecuredBySiwa() const;
  bool IsAccountSecured() const { return IsAccountSecuredByFacebook() || IsAccountSecuredBySiwa(); }

  /// To the account that was used last, else as a new guest.
  Engine::Task<bool> Login();
  /// A guest's method is `LegacyAnon`.
  Engine::Task<bool> Login(AuthenticationMethod method);
  /// To an account that exists already.
  Engine::Task<bool> Login(LoginCredentials credentials);
  Engine::Task<AttachResult> AttachAccount(AuthenticationMethod method);
  Engine::Task<> Logout();

 private:
  const std::shared_ptr<Qorvel::Authentication::AuthenticationFlow> _flow;
  const std::shared_ptr<Qorvel::Authentication::AccountStore> _accounts;
  const std::shared_ptr<Qorvel::Authentication::AuthenticationFlowTracking> _tracking;
  const std::shared_ptr<Qorvel::Core::Util::Preferences> _preferences;
};

}  // namespace Qtr::Systems::Authentication
