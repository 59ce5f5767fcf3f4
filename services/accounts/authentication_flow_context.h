#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "services/accounts/account_store.h"
#include "services/accounts/authentication_flow_callbacks.h"
#include "services/accounts/authentication_flow_tracking.h"
#include "services/accounts/identity/identity_service.h"
#include "services/accounts/login_channel_base.h"
#include "services/accounts/sso_token_store.h"
#include "services/messaging/messaging_service.h"

namespace Qorvel::Authentication {

enum class FrictionlessRecoveryChoice { RecoverOrCreateAttached, Cancel };

struct AuthenticationFlowSettings {
  /// Asked when an account was found without the player's help, by the method that found it.
  /// Without this, nobody looks for one.
  std::function<Engine::Task<FrictionlessRecoveryChoice>(
      Qdk::Services::Identity::AuthenticationMethod)>
      HandleFrictionlessRecovery;
  std::string Locale = "en_US";
  /// Keeps no token for the maker's other games.
  bool DisableSso = false;
  /// What the identity service is told of the game beside each request.
  Qdk::Services::Identity::CustomAttributes CustomAttributes;
  std::shared_ptr<AuthenticationFlowCallbacks> AuthFlowCallbacks =
      std::make_shared<AuthenticationFlowCallbacks>();
};

/// What all steps of a sign-in share: whom they ask, where accounts are kept, and who is signed in.
/// For the main thread.
struct AuthenticationFlowContext {
  AuthenticationFlowSettings Settings;
  std::shared_ptr<Authentication::AccountStore> AccountStore;
  std::shared_ptr<Authentication::SsoTokenStore> SsoTokenStore;
  std::shared_ptr<AuthenticationFlowTracking> Tracking;
  std::shared_ptr<Qdk::Services::Identity::IdentityService> IdentityService;
  std::shared_ptr<Qdk::Services::Messaging::MessagingService> MessagingService;
  std::shared_ptr<Qdk::Services::Common::ServiceClient> ServiceClient;
  Authentication::LoginChannels LoginChannels;

  std::optional<AccountDetails> Account;
  /// Support looks at the game as this player. Nothing of that is kept.
  bool Impersonating = false;

  /// Keeps the account, and speaks to all services in its name from now on.
  AccountDetails SaveAndSetSession(AccountDetails account);
  void ImpersonateSession(AccountDetails account);
  bool IsCurrent(const AccountDetails& account) const {
    return Account && Account->IsSameAs(account);
  }
  /// The device doesn't know this account any more. Whoever else is signed in by now stays so.
  void Forget(const AccountDetails& account);

  /// Of any of the maker's games on this device.
  std::optional<SsoTokenInfo> FindSsoToken() const;
  /// None when the game offers no such login.
  std::shared_ptr<LoginChannelBase> FindLoginChannel(
      Qdk::Services::Identity::AuthenticationMethod method) const;
};

}  // namespace Qorvel::Authentication
