#pragma once

#include <memory>
#include <string>
#include <vector>

#include "services/accounts/identity/identity_error.h"
#include "services/accounts/identity/identity_replies.h"
#include "services/accounts/identity/identity_requests.h"
#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Identity {

enum class ServiceEnvironment { Production, Staging, Staging2, Staging3 };

template <class T>
using IdentityResult = Core::Util::Result<T, IdentityServiceError>;
template <class T>
using IdentityReply = Engine::Task<IdentityResult<T>>;

/// The client of the identity service, which manages the players' accounts. It stores nothing. For
/// any thread. To add an end point, declare its records and add one function here.
class IdentityService {
 public:
  explicit IdentityService(std::shared_ptr<Common::ServiceClient> client,
                           ServiceEnvironment environment = ServiceEnvironment::Production);

  IdentityReply<AccountCreated> Create(AccountRequest request) const;
  IdentityReply<AccountCreated> PreauthAccountCreate(AccountRequest request) const;
  IdentityReply<AccountCreated> Recover(AccountRequest request) const;
  IdentityReply<AccountCreated> RecoverWithCredentials(AccountRequest request) const;
  IdentityReply<AccountUpdated> RefreshToken(RefreshRequest request) const;
  IdentityReply<AccountUpdated> Attach(AccountRequest request) const;
  IdentityReply<AccountInfo> Info(AccountRequest request) const;
  IdentityReply<bool> GameAccountExists(AccountRequest request) const;
  IdentityReply<bool> UserAccountExists(AccountRequest request) const;
  /// In the order of the logins.
  IdentityReply<std::vector<GameAccount>> GameAccountsFromLoginCredentials(
      std::vector<LoginCredentials> logins) const;
  IdentityReply<AccountImpersonated> Impersonate(Common::Pid player) const;

  // E-mail addresses and their codes.

  IdentityReply<VerificationMethod> RequestAuthCode(AccountRequest request) const;
  IdentityReply<VerificationMethod> VerifyAccount(AccountRequest request) const;
  IdentityReply<InitEmailAuthResult> InitEmailAuth(EmailAuthRequest request) const;
  IdentityReply<VerifyEmailAuthResult> VerifyEmailAuth(EmailAuthRequest request) const;
  IdentityReply<NoData> UpdateEmail(AccountRequest request) const;
  IdentityReply<AccountUpdated> ConfirmUpdateEmail(AccountRequest request) const;

  // For the older account system.

  /// `session` replaces the signed-in player's.
  IdentityReply<AccountCreated> Migrate(MigrateRequest request,
                                        Common::SharedSession session = {}) const;
  IdentityReply<AccountCreated> RecoverAndMigrate(AccountRequest request) const;
  IdentityReply<Draft5Account> RollbackQISToDraft5(RollbackRequest request) const;

  // For signing in with the help of another device.

  IdentityReply<WebAuthDetails> WebAuthInitialize(WebAuthRequest request) const;
  IdentityReply<AccountCreated> WebAuthComplete(AccountRequest request) const;
  IdentityReply<LinkingCodeDetails> RequestLinkingCode() const;
  IdentityReply<AccountUpdated> LinkingCodeComplete(AccountRequest request) const;
  IdentityReply<NoData> LinkingCodeCancel(AccountRequest request) const;

 private:
  enum class Access {
    Nobody,
    /// With the token of the signed-in player, if there is one.
    Session,
    /// The same, but fails when nobody is signed in.
    Player
  };

  template <class T>
  IdentityReply<T> Ask(Access access, Common::ServiceRequest request) const;
  /// The same for requests that need a login.
  template <class T>
  IdentityReply<T> AskWithLogin(Access access, Common::WebMethod method, std::string path,
                                const AccountRequest& request) const;
  /// The path of an operation on this game's accounts.
  std::string Path(const char* operation, const char* version = "v2") const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::string _base_path;
};

}  // namespace Qorvel::Qdk::Services::Identity
