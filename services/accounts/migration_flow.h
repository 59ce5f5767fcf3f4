#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "services/accounts/commands.h"

namespace Qorvel::Authentication {

/// Brings players over from the account system before this one, and back, until the authentication
/// flow is disposed. For the main thread.
class MigrationFlow {
 public:
  using Credentials = Qdk::Services::Identity::LoginCredentials;
  using Draft5Account = Qdk::Services::Identity::Draft5Account;

  explicit MigrationFlow(std::shared_ptr<AuthenticationFlowContext> context)
      : _context(std::move(context)) {}

  /// Signs in to the migrated account. `session` is the player's in the older system.
  Engine::Task<LoginResult> MigrateV2(Credentials login, std::vector<Credentials> external_logins,
                                      bool partial_facebook_migration_enabled,
                                      Qdk::Services::Common::SharedSession session = {});
  Engine::Task<LoginResult> RecoverAndMigrateV2(Credentials login);

  // The same for games that don't let players choose between two accounts: a conflict is `Unknown`.

  Engine::Task<LoginResult> Migrate(Credentials login, std::vector<Credentials> external_logins,
                                    bool partial_facebook_migration_enabled);
  Engine::Task<LoginResult> RecoverAndMigrate(Credentials login);

  Engine::Task<Core::Util::Result<Draft5Account, LoginErrorInfo>> RollbackQISToDraft5(
      std::string qis_token, std::string password);

 private:
  const std::shared_ptr<AuthenticationFlowContext> _context;
};

}  // namespace Qorvel::Authentication
