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

/// Knows the players' accounts, and what they sign in with. It keeps nothing on this device.
///
/// A new end point is a record for what it answers, one for what it is asked if none fits, and a
/// function here. For any thread.
class IdentityService {
 public:
  explicit IdentityService(std::shared_ptr<Common::ServiceClient> client,
                           ServiceEnvironment environment = ServiceEnvironment::Production);

  // Accounts of this game.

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

  // The account system before this one.

  /// In the name of `session`, if there is one.
  IdentityReply<AccountCreated> Migrate(MigrateRequest request,
                                        Common::SharedSession session = {}) const;
  IdentityReply<AccountCreated> RecoverAndMigrate(AccountRequest request) const;
  IdentityReply<Draft5Account> RollbackQISToDraft5(RollbackRequest request) const;

  // Signing in on one device with the help of another.

  IdentityReply<WebAuthDetails> WebAuthInitialize(WebAuthRequest request) const;
  IdentityReply<AccountCreated> WebAuthComplete(AccountRequest request) const;
  IdentityReply<LinkingCodeDetails> RequestLinkingCode() const;
  IdentityReply<AccountUpdated> LinkingCodeComplete(AccountRequest request) const;
  IdentityReply<NoData> LinkingCodeCancel(AccountRequest request) const;

 private:
  /// In whose name something is asked.
  enum class Access {
    Nobody,
    /// The player's, if one is signed in.
    Session,
    /// The player's, who has to be signed in on this device.
    Player
  };

  template <class T>
  IdentityReply<T> Ask(Access access, Common::ServiceRequest request) const;
  /// For end points that are about a login.
  template <class T>
  IdentityReply<T> AskWithLogin(Access access, Common::WebMethod method, std::string path,
                                const AccountRequest& request) const;
  /// Of an operation on this game's accounts.
  std::string Path(const char* operation, const char* version = "v2") const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::string _base_path;
};

}  // namespace Qorvel::Qdk::Services::Identity
