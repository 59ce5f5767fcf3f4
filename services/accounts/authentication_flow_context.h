#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "engine/runtime/shared_listeners.h"
#include "services/accounts/authentication_flow_callbacks.h"
#include "services/accounts/authentication_flow_tracking.h"
#include "services/accounts/identity/identity_service.h"
#include "services/accounts/login_channel_base.h"
#include "services/accounts/storage/account_store.h"
#include "services/accounts/storage/sso_token_store.h"
#include "services/messaging/messaging_service.h"

namespace Qorvel::Authentication {

enum class FrictionlessRecoveryChoice { RecoverOrCreateAttached, Cancel };

struct AuthenticationFlowSettings {
  /// Asks the player whether to use an account that was found without a login. Without this
  /// function, the game doesn't look for one.
  std::function<Engine::Task<FrictionlessRecoveryChoice>(
      Qdk::Services::Identity::AuthenticationMethod)>
      HandleFrictionlessRecovery = [](auto) {
        return Engine::Task<FrictionlessRecoveryChoice>::Done(
            FrictionlessRecoveryChoice::RecoverOrCreateAttached);
      };
  std::string Locale = "en_US";
  /// Whoever creates an account with an e-mail address is asked to verify it.
  bool VerifyOnCreate = true;
  /// Don't share a sign-in token with the maker's other games.
  bool DisableSso = false;
  /// Sent along with each request to the identity service.
  Qdk::Services::Identity::CustomAttributes CustomAttributes;
  std::shared_ptr<AuthenticationFlowCallbacks> AuthFlowCallbacks =
      std::make_shared<AuthenticationFlowCallbacksNoOp>();
};

/// What the sign-in commands work with: services, stores and the signed-in account. For the main
/// thread.
struct AuthenticationFlowContext {
  AuthenticationFlowSettings Settings;
  std::shared_ptr<Authentication::AccountStore> AccountStore;
  /// The token that the maker's games on this device share.
  std::shared_ptr<Authentication::SsoTokenStore> SsoTokenStore;
  std::shared_ptr<AuthenticationFlowTracking> Tracking;
  std::shared_ptr<Qdk::Services::Identity::IdentityService> IdentityService;
  std::shared_ptr<Qdk::Services::Messaging::MessagingService> MessagingService;
  std::shared_ptr<Qdk::Services::Common::ServiceClient> ServiceClient;
  Authentication::LoginChannels LoginChannels;

  std::optional<AccountDetails> Account;
  /// A login has been added to the account.
  Engine::SharedListeners<Qdk::Services::Identity::AuthenticationMethod> Attached;
  /// True while support looks at the game as this player. Then nothing is stored.
  bool Impersonating = false;
  bool IsDisposed = false;
  /// The stored accounts that the service didn't accept when they were last tried, by the ids of
  /// their install credentials. They stay stored: the service may know them again tomorrow.
  std::set<std::int64_t> RefusedInstalls;

  /// Stores the account and makes it the current one.
  AccountDetails SaveAndSetSession(AccountDetails account);
  void ImpersonateSession(AccountDetails account);
  /// Signs the player out. What is stored stays.
  void EndSession();
  bool IsCurrent(const AccountDetails& account) const {
    return Account && Account->IsSameAs(account);
  }
  /// False once the player has signed out of the account.
  bool Knows(const AccountDetails& account) const;
  /// Deletes the account from this device, and signs out if it is the current one.
  void Forget(const AccountDetails& account);

  /// Null when the game does not offer this login.
  std::shared_ptr<LoginChannelBase> FindLoginChannel(
      Qdk::Services::Identity::AuthenticationMethod method) const;
};

}  // namespace Qorvel::Authentication
