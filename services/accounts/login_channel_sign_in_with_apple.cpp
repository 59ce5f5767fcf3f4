/*
 * Trades the authorisation code of the platform's sign-in for an access token from the service,
 * and stores both the sign-in and the token in the preferences. Login asks the wrapper, sends the
 * code and stores the answer. IsAuthenticated reads the stored user id back and asks the wrapper
 * about it, and Logout deletes the entry. The two wrappers defined here answer at once that
 * sign-in is not supported.
 */
#include "services/accounts/login_channel_sign_in_with_apple.h"

#include "core/json/parse_exception.h"

namespace Qorvel::Authentication::SignInWithApple {

using Core::ToText;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;
using Qdk::Services::Common::WebMethod;
using Qdk::Services::Identity::LoginCredentials;

namespace {

/// What is stored of a sign-in.
struct SiwaQisLoginInfo {
  SiwaLoginInfo LoginInfo;
  std::string AccessToken;

  // These names are used both to write the entry in Login and to read it in IsAuthenticated; after
  // a renaming, values that are already stored wouldn't be found.
  static void Members(auto& r, auto&& member) {
    member("loginInfo", r.LoginInfo);
    member("accessToken", r.AccessToken, Masked);
  }
};

}  // namespace

Task<Result<SiwaLoginInfo, LoginChannelFailure>> SignInWithAppleWrapper::Authenticate() {
  return Task<Result<SiwaLoginInfo, LoginChannelFailure>>::Done(
      Fail(LoginChannelFailure::NotSupported, "Non-iOS implementation"));
}

Task<SignInWithAppleCredentialState> SignInWithAppleWrapper::GetCredentialState(
    std::optional<std::string>) {
  return Task<SignInWithAppleCredentialState>::Done(SignInWithAppleCredentialState::NotAvailable);
}

Task<Result<SiwaLoginInfo, LoginChannelFailure>> SignInWithAppleWrapperNoOp::Authenticate() {
  return Task<Result<SiwaLoginInfo, LoginChannelFailure>>::Done(
      Fail(LoginChannelFailure::NotSupported, "NoOp implementation"));
}

// The key is built from the member _client, because the parameter is already moved from by then.
// An app id of "abc" gives "qorvel_siwa_token_v2_abc", so apps don't share an entry.
LoginChannelSignInWithApple::LoginChannelSignInWithApple(
    std::shared_ptr<SignInWithAppleWrapper> wrapper,
    std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
    std::shared_ptr<SecretPreferences> preferences, std::optional<std::string> network_app_id)
    : _wrapper(std::move(wrapper)),
      _client(std::move(client)),
      _preferences(std::move(preferences)),
      _network_app_id(std::move(network_app_id)),
      _key("qorvel_siwa_token_v2_" + _client->Settings().QorvelAppId) {}

Task<bool> LoginChannelSignInWithApple::IsAuthenticated() {
  std::optional<std::string> user_id;
  try {
    // A missing entry is read as JSON null, which leaves the user id empty instead of raising a
    // parse error.
    const auto kept = FromJson<SiwaQisLoginInfo>(_preferences->Get(_key).value_or("null"));
    if (kept) user_id = kept->LoginInfo.UserId;
  } catch (const Core::JsonUtil::ParseException&) {
    _preferences->KeepAside(_key);
  }
  // The wrapper is asked even without a user id, and any state but Authorized means no.
  co_return co_await _wrapper->GetCredentialState(user_id) ==
      SignInWithAppleCredentialState::Authorized;
}

Task<LoginChannelBase::Credentials> LoginChannelSignInWithApple::Login() {
  const auto authorisation = _wrapper->Authenticate();
  // Waits for the end and not for the result, so that a cancelled or broken task doesn't throw
  // here but becomes a failed result, as the base class promises.
  co_await authorisation.Ended();
  if (!authorisation.IsDone()) {
    const bool is_cancelled = authorisation.IsCancelled();
    co_return Fail(LoginChannelErrorInfo{is_cancelled ? LoginChannelFailure::Canceled
                                                      : LoginChannelFailure::Unknown},
                   {}, {}, authorisation.Error());
  }
  const auto& info = authorisation.Result();
  if (!info.IsSuccessful()) {
    // NotSupported is kept apart because the login commands have an error of their own for it.
    const bool is_supported = info.ErrorValue() != LoginChannelFailure::NotSupported;
    co_return Fail(LoginChannelErrorInfo{is_supported ? LoginChannelFailure::Unknown
                                                      : LoginChannelFailure::NotSupported});
  }
  const SiwaLoginInfo& login = info.SuccessValue();
  LoginCredentials credentials{.Type = AuthenticationMethod(), .Identifier = login.UserId};
  // A missing code is sent as an empty header, while the network's app id is left out altogether
  // when there is none.
  std::map<std::string, std::string> headers{
      {"app-id", _client->Settings().QorvelAppId},
      {"auth-code", login.AuthCode.value_or("")},
      {"network-id", ToText(Core::Util::Snid::SignInWithApple.Value())}};
  if (_network_app_id) headers["network-app-id"] = *_network_app_id;

  const auto reply = co_await _client->SimpleRequestJson(
      {.Method = WebMethod::Get, .Uri = "issuetoken", .Headers = std::move(headers)});
  if (!reply.IsSuccessful()) {
    // From here on, failures carry the type and the user id, but no secret.
    co_return Fail(LoginChannelErrorInfo{LoginChannelFailure::Unknown, credentials}, {},
                   reply.ErrorInfo());
  }
  const std::string token = reply.ResponseValue().GetString("accessToken");
  // This check comes before the storing, so an answer without a token leaves an earlier entry as
  // it was.
  if (token.empty()) {
    co_return Fail(LoginChannelErrorInfo{LoginChannelFailure::ResponseParsing, credentials});
  }
  _preferences->Set(_key, ToJson(SiwaQisLoginInfo{login, token}));
  credentials.Secret = token;
  co_return credentials;
}

Task<LoginChannelBase::Credentials> LoginChannelSignInWithApple::LoginFrictionless() {
  return Task<Credentials>::Done(Fail(LoginChannelErrorInfo{LoginChannelFailure::NotImplemented}));
}

// Only the local entry goes; neither the service nor the platform is told. Afterwards
// IsAuthenticated asks the wrapper without a user id.
Task<Result<LoginChannelErrorInfo>> LoginChannelSignInWithApple::Logout() {
  _preferences->Delete(_key);
  return Task<Result<LoginChannelErrorInfo>>::Done(Result<LoginChannelErrorInfo>::Success());
}

}  // namespace Qorvel::Authentication::SignInWithApple
