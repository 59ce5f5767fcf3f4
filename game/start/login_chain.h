#pragma once

#include <exception>

#include "framework/adapters/qis_authentication.h"
#include "framework/screens/task_chain_base.h"
#include "game/shell/signals/login_signals.h"
#include "game/start/login_failures.h"

namespace Glintara::TaskChains {

/// Leads the player from the login screen to the first scene: signs them in to their account, the
/// game's web API and a game server, and fetches what the lobby shows. A new login ends an older
/// one.
class LoginChain final : public Qtr::Tasks::Chains::TaskChainBase {
 public:
  explicit LoginChain(LoginChainData data) : _data(data) {}

  /// Called when the player is taken away from the login screen. A login that still runs then
  /// neither changes the scene nor shows messages.
  static void Abandon() { newest = nullptr; }

 private:
  Engine::Task<> Run() override;
  Engine::Task<> OnException(std::exception_ptr error) override;

  Engine::Task<Qtr::Systems::Authentication::LoginState> SignIn();
  Engine::Task<> EnterGameServer();
  /// For the screen.
  void SetLoginProgress(float progress) const;
  void StopIfReplaced() const;
  /// Brings the buttons of the login screen back.
  void LetPlayerChoose() const;

  // What the player is told when the login has failed.
  Engine::Task<> TellOfFailure(bool is_unreachable);
  Engine::Task<> TellOfBan();
  Engine::Task<> AskToUpdate(Tasks::WebLoginResponse response);
  Engine::Task<> AskToAcceptTerms(Tasks::WebLoginResponse response);

  static inline const LoginChain* newest = nullptr;

  const LoginChainData _data;
};

}  // namespace Glintara::TaskChains
