/*
 * Keeps the stored accounts, `Account` and the session of `ServiceClient` in step as players come
 * and go. Saving a session updates all three, impersonating leaves the stores alone, and
 * forgetting an account clears whatever belongs to it.
 */
#include "services/accounts/authentication_flow_context.h"

#include <algorithm>
#include <utility>

namespace Qorvel::Authentication {

AccountDetails AuthenticationFlowContext::SaveAndSetSession(AccountDetails account) {
  // The next start looks for the newest token.
  Engine::UtcTime& issued_at = account.QisToken.IssuedAt;
  // A token without a date would otherwise look older than any other and lose to an account used
  // earlier.
  if (issued_at <= Engine::UtcTime()) issued_at = Engine::Clock::Current().UtcNow();
  AccountStore->Save(account);
  if (account.UserAccount && account.SsoToken) {
    SsoTokenStore->Save({*account.UserAccount, *account.SsoToken});
  }
  // `Account` is set before the session because listeners to the session may sign the player out
  // at once. Setting it afterwards would bring the player back. The caller gets the local copy,
  // which survives such a sign-out.
  Account = account;
  Impersonating = false;
  ServiceClient->SetSession(account.ToUserSession());
  return account;
}

void AuthenticationFlowContext::ImpersonateSession(AccountDetails account) {
  ServiceClient->SetSession(account.ToUserSession());
  Account = std::move(account);
  Impersonating = true;
}

void AuthenticationFlowContext::EndSession() {
  ServiceClient->SetSession(nullptr);
  Account.reset();
  Impersonating = false;
}

bool AuthenticationFlowContext::Knows(const AccountDetails& account) const {
  const auto is_same = [&](const AccountDetails& stored) { return stored.IsSameAs(account); };
  return IsCurrent(account) || std::ranges::any_of(AccountStore->GetAccounts(), is_same);
}

void AuthenticationFlowContext::Forget(const AccountDetails& account) {
  AccountStore->Delete(account);
  const auto token = SsoTokenStore->Get();
  // The shared token may belong to another person, so it goes only if its user account has the
  // same id. Forgetting a guest leaves it in place.
  if (token && account.UserAccount && account.UserAccount->Id == token->UserAccount.Id) {
    SsoTokenStore->Delete();
  }
  // Comes last because `account` may refer to `Account` itself, which `EndSession` empties.
  if (IsCurrent(account)) EndSession();
}

std::shared_ptr<LoginChannelBase> AuthenticationFlowContext::FindLoginChannel(
    Qdk::Services::Identity::AuthenticationMethod method) const {
  const auto channel =
      std::ranges::find(LoginChannels, method, &LoginChannelBase::AuthenticationMethod);
  return channel == LoginChannels.end() ? nullptr : *channel;
}

}  // namespace Qorvel::Authentication
