/*
 * Declares a login channel for a phone platform's own sign-in, together with the wrapper through
 * which it reaches that platform. The wrapper is the replaceable part: its base class gives
 * working answers for platforms without such a sign-in, and a subclass overrides them. What it
 * returns as SiwaLoginInfo is used by the channel for the token request and then stored as JSON.
 */
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "services/accounts/login_channel_base.h"
#include "services/accounts/storage/secret_preferences.h"
#include "services/service_client.h"

namespace Qorvel::Authentication::SignInWithApple {

struct SiwaLoginInfo {
  std::optional<std::string> Name;
  std::optional<std::string> Email;
  // Login passes this on as the identifier of the credentials, and IsAuthenticated looks it up
  // again later.
  std::optional<std::string> UserId;
  std::optional<std::string> AuthCode;
  std::optional<std::string> IdToken;

  static void Members(auto& r, auto&& member) {
    member("name", r.Name);
    // The JSON name is "mail", unlike the member's name, and stored entries depend on it.
    member("mail", r.Email);
    member("userId", r.UserId);
    member("authCode", r.AuthCode, Masked);
    member("idToken", r.IdToken, Masked);
  }
};

// Counting starts at -2, so Revoked is 0 and Authorized is 1. A value-initialised state is
// therefore Revoked and doesn't count as signed in.
enum class SignInWithAppleCredentialState {
  Precondition = -2,
  NotAvailable,
  Revoked,
  Authorized,
  NotFound,
  Transferred,
  Unknown
};

/// The platform's own sign-in. This base class is for platforms that have none.
class SignInWithAppleWrapper {
 public:
  virtual ~SignInWithAppleWrapper() = default;

  virtual Engine::Task<Core::Util::Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate();
  // The user id is empty when no readable sign-in is stored, so an override has to cope with that.
  virtual Engine::Task<SignInWithAppleCredentialState> GetCredentialState(
      std::optional<std::string> user_id);
};

/// For games without the platform's sign-in.
class SignInWithAppleWrapperNoOp final : public SignInWithAppleWrapper {
 public:
  Engine::Task<Core::Util::Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate() override;
};

/// Signs in with a token that the maker's service gives for the platform's sign-in. This game
/// doesn't offer it.
class LoginChannelSignInWithApple final : public LoginChannelBase {
 public:
  // The client must not be null, since the constructor already reads its settings.
  LoginChannelSignInWithApple(std::shared_ptr<SignInWithAppleWrapper> wrapper,
                              std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
                              std::shared_ptr<SecretPreferences> preferences,
                              std::optional<std::string> network_app_id = {});

  Method AuthenticationMethod() const override { return Method::SignInWithApple; }
  // Makes the search for a login without asking skip this channel.
  bool SupportsFrictionless() const override { return false; }
  Engine::Task<bool> IsAuthenticated() override;

  Engine::Task<Credentials> Login() override;
  Engine::Task<Credentials> LoginFrictionless() override;
  Engine::Task<Core::Util::Result<LoginChannelErrorInfo>> Logout() override;

 private:
  const std::shared_ptr<SignInWithAppleWrapper> _wrapper;
  const std::shared_ptr<Qdk::Services::Common::ServiceClient> _client;
  const std::shared_ptr<SecretPreferences> _preferences;
  const std::optional<std::string> _network_app_id;
  // Has to stay declared after _client, because members are initialised in this order and the key
  // needs the client's app id.
  const std::string _key;
};

}  // namespace Qorvel::Authentication::SignInWithApple
