#include "services/accounts/identity/identity_service.h"

#include <utility>

#include "core/json/parse_exception.h"
#include "core/logging/secrets.h"
#include "core/results/multi_preconditions.h"
#include "core/web/web_request_base.h"
#include "services/services_preconditions.h"

namespace Qorvel::Qdk::Services::Identity {

using Common::ServiceRequest;
using Common::TransportError;
using Common::WebMethod;
using Core::Format;
using Core::Net::WebError;
using Core::Util::Fail;
using Core::Util::Failure;
using enum IdentityServiceErrorCategory;

namespace {

using TextResult = Common::ServiceClientResult<std::string>;

struct ExistsReply {
  bool GameAccountExists = false;
  bool UserAccountExists = false;

  static void Members(auto& r, auto&& member) {
    member("game_account_exists", r.GameAccountExists);
    member("user_account_exists", r.UserAccountExists);
  }
};

struct MethodReply {
  VerificationMethod Method{};

  static void Members(auto& r, auto&& member) { member("method", r.Method); }
};

/// The members that every answer of the service has, with the data among them.
template <class T>
struct Envelope {
  int HttpCode = 0;
  std::optional<T> Data;
  std::optional<IdentityServiceError> Error;

  static void Members(auto& r, auto&& member) {
    member("http_code", r.HttpCode);
    member("data", r.Data);
    member("error_data", r.Error);
  }
};

Failure<IdentityServiceError> Refuse(const std::optional<std::string>& message) {
  return Fail(IdentityServiceError{
      .Code = 1, .Category = PreconditionFailure, .Message = message.value_or("")});
}

bool IsNoConnection(const TextResult& reply) {
  if (reply.IsSuccessful()) return false;
  if (reply.ErrorValue().ErrorType == TransportError::Timeout) return true;
  const auto& cause = reply.ErrorInfo()->InnerError();
  const auto* error = cause ? cause->ErrorAs<Core::Net::WebErrorInfo<WebError>>() : nullptr;
  if (!error) return false;
  switch (error->ErrorType) {
    case WebError::NoInternet:
    case WebError::NoDns:
    case WebError::SslError:
    case WebError::NetworkingError:
    case WebError::Timeout:
    case WebError::ProgressTimeout:
      return true;
    default:
      return false;
  }
}

/// Why a request has failed, as the connection tells it.
std::string DescribeFailure(const TextResult& reply) {
  if (reply.IsSuccessful()) return {};
  const auto& cause = reply.ErrorInfo()->InnerError();
  const std::string message = (cause ? cause : reply.ErrorInfo())->Message();
  if (!message.empty()) return message;
  const auto* error = cause ? cause->ErrorAs<Core::Net::WebErrorInfo<WebError>>() : nullptr;
  if (IsNoConnection(reply)) {
    const bool is_time_up = !error || error->ErrorType == WebError::Timeout ||
                            error->ErrorType == WebError::ProgressTimeout;
    return is_time_up ? "Request timed out." : "No Internet connection.";
  }
  return error ? Format("Got QIS Response error: {0}", error->ErrorType) : "";
}

/// What to say of an answer without a text: why it has failed, or else which request it was.
std::string DescribeNoText(const TextResult& reply) {
  std::string reason = DescribeFailure(reply);
  const auto& request = reply.Request();
  if (!reason.empty() || !request) return reason;
  return Core::Net::WireName(request->Method()) + ' ' + Core::Net::MaskSecrets(request->Url());
}

/// What the service has answered, whatever the status of the answer.
template <class T>
IdentityResult<T> Read(const TextResult& reply) {
  const Core::Util::SharedError<> cause = reply.IsSuccessful() ? nullptr : reply.ErrorInfo();
  const auto fail = [&](IdentityServiceErrorCategory category, std::string message,
                        std::string detail = {}) {
    return Fail(
        IdentityServiceError{.Category = category, .Message = message, .Detail = std::move(detail)},
        message, cause);
  };
  if (IsNoConnection(reply)) return fail(NoConnection, DescribeFailure(reply));
  const std::string text = reply.Response() ? reply.Response()->Text().value_or("") : "";
  if (text.empty()) {
    return fail(RequestParseException, "Null response got.", DescribeNoText(reply));
  }
  try {
    const auto envelope = FromJson<Envelope<T>>(text);
    if (!envelope) return fail(RequestParseException, "The response is no object.");
    if (envelope->HttpCode < 200 || envelope->HttpCode > 299) {
      auto error = envelope->Error.value_or(IdentityServiceError());
      const std::string message = error.Message;
      return Fail(std::move(error), message, cause);
    }
    auto data = envelope->Data.value_or(T());
    if constexpr (requires { data.IsComplete(); }) {
      if (!data.IsComplete()) return fail(RequestParseException, "The response lacks an account.");
    }
    return data;
  } catch (const Core::JsonUtil::ParseException& error) {
    return fail(RequestParseException, error.what());
  }
}

/// Without credentials of its own, the device couldn't come back to the account.
IdentityResult<AccountCreated> RequireCredentials(const IdentityResult<AccountCreated>& answer) {
  if (!answer.IsSuccessful()) return answer;
  const auto& credentials = answer.SuccessValue().InstallCredentials;
  if (credentials && credentials->Identifier != 0) return answer;
  const std::string message = "The response lacks install credentials.";
  return Fail(IdentityServiceError{.Category = RequestParseException, .Message = message}, message);
}

constexpr std::array BasePaths{"qis", "qis-staging", "qis-staging-2", "qis-staging-3"};

}  // namespace

IdentityService::IdentityService(std::shared_ptr<Common::ServiceClient> client,
                                 ServiceEnvironment environment)
    : _client(std::move(client)), _base_path(BasePaths[static_cast<std::size_t>(environment)]) {}

std::string IdentityService::Path(const char* operation, const char* version) const {
  return Format("{0}/{1}/app/{2}/{3}", _base_path, version, _client->Settings().QorvelAppId,
                operation);
}

template <class T>
IdentityReply<T> IdentityService::Ask(Access access, ServiceRequest request) const {
  if (access == Access::Player) {
    const auto check = Common::ServicesPreconditions::HasUserAuth(*_client);
    if (!check) co_return Refuse(*check.ErrorMessage);
  }
  co_return Read<T>(access == Access::Nobody
                        ? co_await _client->SimpleRequestString(std::move(request))
                        : co_await _client->RequestString(std::move(request)));
}

template <class T>
IdentityReply<T> IdentityService::AskWithLogin(Access access, WebMethod method, std::string path,
                                               const AccountRequest& request) const {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.NotNullStruct(request.Login, "loginCredentials");
  if (access == Access::Player) {
    checks.NotNullStruct(request.InstallCredentials, "installCredentials");
  }
  if (!checks.IsSuccessful()) return IdentityReply<T>::Done(Refuse(checks.ErrorMessage()));
  return Ask<T>(access, {.Method = method, .Uri = std::move(path), .Body = ToJson(request)});
}

IdentityReply<AccountCreated> IdentityService::Create(AccountRequest request) const {
  co_return RequireCredentials(co_await Ask<AccountCreated>(
      Access::Nobody, {.Uri = Path("account/create"), .Body = ToJson(request)}));
}

IdentityReply<AccountCreated> IdentityService::PreauthAccountCreate(AccountRequest request) const {
  return Ask<AccountCreated>(Access::Nobody,
                             {.Uri = Path("preAuthAccount/create"), .Body = ToJson(request)});
}

IdentityReply<AccountCreated> IdentityService::Recover(AccountRequest request) const {
  co_return RequireCredentials(co_await AskWithLogin<AccountCreated>(
      Access::Nobody, WebMethod::Post, Path("account/recover"), request));
}

IdentityReply<AccountCreated> IdentityService::RecoverWithCredentials(
    AccountRequest request) const {
  return Ask<AccountCreated>(
      Access::Nobody, {.Uri = Path("account/recover_with_credentials"), .Body = ToJson(request)});
}

IdentityReply<AccountUpdated> IdentityService::RefreshToken(RefreshRequest request) const {
  return Ask<AccountUpdated>(Access::Nobody,
                             {.Uri = Path("token/refresh/v2"), .Body = ToJson(request)});
}

IdentityReply<AccountUpdated> IdentityService::Attach(AccountRequest request) const {
  return AskWithLogin<AccountUpdated>(Access::Player, WebMethod::Put, Path("account/attach"),
                                      request);
}

IdentityReply<AccountInfo> IdentityService::Info(AccountRequest request) const {
  return AskWithLogin<AccountInfo>(Access::Nobody, WebMethod::Put, Path("account/info"), request);
}

IdentityReply<bool> IdentityService::GameAccountExists(AccountRequest request) const {
  const auto reply = co_await AskWithLogin<ExistsReply>(
      Access::Nobody, WebMethod::Put, Path("account/game_account/exists"), request);
  co_return reply.Map(&ExistsReply::GameAccountExists);
}

IdentityReply<bool> IdentityService::UserAccountExists(AccountRequest request) const {
  const auto reply = co_await AskWithLogin<ExistsReply>(Access::Nobody, WebMethod::Put,
                                                        Path("user_account/exists"), request);
  co_return reply.Map(&ExistsReply::UserAccountExists);
}

IdentityReply<std::vector<GameAccount>> IdentityService::GameAccountsFromLoginCredentials(
    std::vector<LoginCredentials> logins) const {
  const auto check = Common::ServicesPreconditions::HasUserOrInternalAuth(*_client);
  if (!check) co_return Refuse(*check.ErrorMessage);
  if (logins.empty()) co_return Refuse("loginCredentials");
  for (auto& login : logins) login.Secret.reset();
  const std::size_t count = logins.size();
  auto reply = co_await Ask<std::vector<GameAccount>>(
      Access::Session,
      {.Uri = Path("accounts"), .Body = ToJson(AccountsRequest{std::move(logins)})});
  co_return reply.Map([&](std::vector<GameAccount> accounts) {
    accounts.resize(std::min(accounts.size(), count));
    return accounts;
  });
}

IdentityReply<AccountImpersonated> IdentityService::Impersonate(Common::Pid player) const {
  const auto reply = co_await Ask<AccountImpersonated>(
      Access::Session,
      {.Uri = _base_path + "/v1/token/impersonate",
       .Body = ToJson(ImpersonateRequest{_client->Settings().QorvelAppId, player})});
  co_return reply.Map([](AccountImpersonated account) {
    account.Token.IssuedAt = account.Token.ExpiresAt - std::chrono::hours(2);
    return account;
  });
}

IdentityReply<VerificationMethod> IdentityService::RequestAuthCode(AccountRequest request) const {
  const auto reply = co_await AskWithLogin<MethodReply>(Access::Nobody, WebMethod::Post,
                                                        Path("auth_code/request", "v3"), request);
  co_return reply.Map(&MethodReply::Method);
}

IdentityReply<VerificationMethod> IdentityService::VerifyAccount(AccountRequest request) const {
  request.Context = AuthContext::Verify;
  const auto reply = co_await AskWithLogin<MethodReply>(Access::Session, WebMethod::Post,
                                                        Path("auth_code/request", "v3"), request);
  co_return reply.Map(&MethodReply::Method);
}

IdentityReply<InitEmailAuthResult> IdentityService::InitEmailAuth(EmailAuthRequest request) const {
  return Ask<InitEmailAuthResult>(Access::Nobody,
                                  {.Uri = Path("email_auth/initialize"), .Body = ToJson(request)});
}

IdentityReply<VerifyEmailAuthResult> IdentityService::VerifyEmailAuth(
    EmailAuthRequest request) const {
  return Ask<VerifyEmailAuthResult>(Access::Nobody,
                                    {.Uri = Path("email_auth/verify"), .Body = ToJson(request)});
}

IdentityReply<NoData> IdentityService::UpdateEmail(AccountRequest request) const {
  return AskWithLogin<NoData>(Access::Player, WebMethod::Put, Path("user_account/email/update"),
                              request);
}

IdentityReply<AccountUpdated> IdentityService::ConfirmUpdateEmail(AccountRequest request) const {
  return AskWithLogin<AccountUpdated>(Access::Player, WebMethod::Post,
                                      Path("user_account/email/confirm_update"), request);
}

IdentityReply<AccountCreated> IdentityService::Migrate(MigrateRequest request,
                                                       Common::SharedSession session) const {
  for (auto& login : request.ExternalLogins) login.Identifier.reset();
  return Ask<AccountCreated>(
      Access::Session,
      {.Uri = Path("migrate"), .Body = ToJson(request), .OverrideSession = std::move(session)});
}

IdentityReply<AccountCreated> IdentityService::RecoverAndMigrate(AccountRequest request) const {
  return AskWithLogin<AccountCreated>(Access::Session, WebMethod::Post, Path("recoverAndMigrate"),
                                      request);
}

IdentityReply<Draft5Account> IdentityService::RollbackQISToDraft5(RollbackRequest request) const {
  return Ask<Draft5Account>(Access::Session, {.Uri = Path("rollback"), .Body = ToJson(request)});
}

IdentityReply<WebAuthDetails> IdentityService::WebAuthInitialize(WebAuthRequest request) const {
  return Ask<WebAuthDetails>(Access::Session,
                             {.Uri = Path("web_auth/initialize"), .Body = ToJson(request)});
}

IdentityReply<AccountCreated> IdentityService::WebAuthComplete(AccountRequest request) const {
  return Ask<AccountCreated>(Access::Nobody,
                             {.Uri = Path("web_auth/complete"), .Body = ToJson(request)});
}

IdentityReply<LinkingCodeDetails> IdentityService::RequestLinkingCode() const {
  return Ask<LinkingCodeDetails>(Access::Session,
                                 {.Uri = Path("account_linking/initialize"), .Body = "{}"});
}

IdentityReply<AccountUpdated> IdentityService::LinkingCodeComplete(AccountRequest request) const {
  return Ask<AccountUpdated>(Access::Session,
                             {.Uri = Path("account_linking/complete"), .Body = ToJson(request)});
}

IdentityReply<NoData> IdentityService::LinkingCodeCancel(AccountRequest request) const {
  return Ask<NoData>(Access::Session,
                     {.Uri = Path("account_linking/cancel"), .Body = ToJson(request)});
}

}  // namespace Qorvel::Qdk::Services::Identity
