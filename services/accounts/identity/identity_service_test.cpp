#include "services/accounts/identity/identity_service.h"

#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Identity {
namespace {

using Common::Pid;
using Common::WebMethod;
using Engine::HttpResponse;
using testing::HasSubstr;
using testing::Not;
using enum IdentityServiceErrorCategory;

class IdentityServiceTest : public ServicesFixture {
 protected:
  static constexpr auto Data = R"({"install_credentials":{"id":"70001","secret":"s3cret"},)"
                               R"("game_account":{"player_id":"7"},"qis_token":{"token":"s3cret"},)"
                               R"("method":"link","user_account_exists":true,"token":"s3cret"})";

  IdentityServiceTest() {
    answer.body = Core::Format(R"({{"http_code":200,"data":{0}}})", Data);
    client->SetSession(Player(7));
  }

  IdentityServiceError ErrorOf(HttpResponse response) {
    answer = std::move(response);
    return service.Create({}).Result().ErrorValue();
  }

  const IdentityService service{client};
  const LoginCredentials login{
      .Type = AuthenticationMethod::Facebook, .Identifier = "1", .Secret = "s3cret"};
  const InstallCredentials install{70001, "s3cret"};
};

TEST_F(IdentityServiceTest, AsksEveryEndPointAsTheServiceExpects) {
  const std::string login_json = R"("login":{"type":"FB","id":"1","secret":"s3cret"})";
  const std::string install_json = R"("install_credentials":{"id":"70001","secret":"s3cret"})";
  const std::string app = "qis/v2/app/5000001/";
  const auto check = [&](const auto& reply, const std::string& request, const std::string& body,
                         bool is_signed_in = false) {
    EXPECT_TRUE(reply.Result().IsSuccessful()) << request;
    EXPECT_EQ(LastRequest().method + ' ' + LastRequest().url.substr(25), request);
    EXPECT_EQ(LastRequest().body, body);
    EXPECT_EQ(LastHeaders().contains("Authorization"), is_signed_in) << request;
  };

  check(service.Create({}), "POST " + app + "account/create", "{}");
  check(service.PreauthAccountCreate({.Locale = "en_US"}), "POST " + app + "preAuthAccount/create",
        R"({"locale":"en_US"})");
  check(service.Recover(
            {.Login = login,
             .SecurityChallengeLogin = SecurityLoginCredentials{.Type = SecurityLoginType::Captcha},
             .Locale = "en_US",
             .MarketingOptIn = true,
             .AdvMetadata = {{{AdvertisementIdentifier::Kind::AndroidId, "a"}}},
             .CustomAttributes = {{{"a", "b"}}}}),
        "POST " + app + "account/recover",
        '{' + login_json +
            R"(,"security_challenge_login":{"type":"CAPTCHA"},"locale":"en_US",)"
            R"("marketing_opt_in":true,"adv_metadata":[{"type":"android_id","id":"a"}],)"
            R"("custom_attributes":{"a":"b"}})");
  check(service.RecoverWithCredentials({.InstallCredentials = install}),
        "POST " + app + "account/recover_with_credentials", '{' + install_json + '}');
  check(service.RefreshToken({.InstallCredentials = install, .Token = "s3cret"}),
        "POST " + app + "token/refresh/v2", '{' + install_json + R"(,"token":"s3cret"})");
  check(service.Attach({.Login = login, .InstallCredentials = install}),
        "PUT " + app + "account/attach", '{' + login_json + ',' + install_json + '}', true);
  check(service.Info({.Login = login}), "PUT " + app + "account/info", '{' + login_json + '}');
  check(service.GameAccountExists({.Login = login}), "PUT " + app + "account/game_account/exists",
        '{' + login_json + '}');
  check(service.UserAccountExists({.Login = login}), "PUT " + app + "user_account/exists",
        '{' + login_json + '}');
  check(service.Impersonate(Pid(9)), "POST qis/v1/token/impersonate",
        R"({"app_id":"5000001","qid":"9"})", true);
  check(service.RequestAuthCode({.Login = login, .Context = AuthContext::ChangeEmail}),
        "POST qis/v3/app/5000001/auth_code/request",
        '{' + login_json + R"(,"context":"CHANGE_EMAIL"})");
  check(service.VerifyAccount({.Login = login, .SsoToken = "s3cret"}),
        "POST qis/v3/app/5000001/auth_code/request",
        '{' + login_json + R"(,"context":"VERIFY","sso_token":"s3cret"})", true);
  check(
      service.InitEmailAuth({.Email = "sam@example.org", .Context = AuthContext::CreateOrRecover}),
      "POST " + app + "email_auth/initialize",
      R"({"email":"sam@example.org","context":"CREATE_OR_RECOVER"})");
  check(service.VerifyEmailAuth({.Email = "sam@example.org", .AuthCode = "1234"}),
        "POST " + app + "email_auth/verify", R"({"email":"sam@example.org","auth_code":"1234"})");
  check(service.UpdateEmail({.Login = login, .InstallCredentials = install}),
        "PUT " + app + "user_account/email/update", '{' + login_json + ',' + install_json + '}',
        true);
  check(service.ConfirmUpdateEmail({.Login = login, .InstallCredentials = install}),
        "POST " + app + "user_account/email/confirm_update",
        '{' + login_json + ',' + install_json + '}', true);
  check(service.Migrate(
            {.AuthLogin = {.Type = AuthenticationMethod::LegacyAnon}, .ExternalLogins = {login}},
            Player(8)),
        "POST " + app + "migrate",
        R"({"auth_login":{"type":"ANON"},"external_logins":[{"type":"FB","secret":"s3cret"}],)"
        R"("partial_facebook_migration_enabled":false})",
        true);
  check(service.RecoverAndMigrate({.Login = login}), "POST " + app + "recoverAndMigrate",
        '{' + login_json + '}', true);
  check(service.RollbackQISToDraft5({"s3cret", "s3cret"}), "POST " + app + "rollback",
        R"({"token":"s3cret","password":"s3cret"})", true);
  check(service.WebAuthInitialize({.PreAuthToken = "s3cret", .PlatformLogin = login}),
        "POST " + app + "web_auth/initialize",
        R"({"pre_auth_token":"s3cret","platform_)" + login_json.substr(1) + '}', true);
  check(service.WebAuthComplete({.Login = login}), "POST " + app + "web_auth/complete",
        '{' + login_json + '}');
  check(service.RequestLinkingCode(), "POST " + app + "account_linking/initialize", "{}", true);
  check(service.LinkingCodeComplete({.Login = login}), "POST " + app + "account_linking/complete",
        '{' + login_json + '}', true);
  check(service.LinkingCodeCancel({.Login = login}), "POST " + app + "account_linking/cancel",
        '{' + login_json + '}', true);

  answer.body = R"({"http_code":200,"data":[{"player_id":"7"},{"player_id":"8"}]})";
  check(service.GameAccountsFromLoginCredentials({login}), "POST " + app + "accounts",
        R"({"logins":[{"type":"FB","id":"1"}]})", true);
  EXPECT_EQ(service.GameAccountsFromLoginCredentials({login}).Result().SuccessValue().size(), 1);
}

TEST_F(IdentityServiceTest, ReadsWhatTheAnswersSay) {
  EXPECT_EQ(service.VerifyAccount({.Login = login}).Result().SuccessValue(),
            VerificationMethod::Link);
  EXPECT_TRUE(service.UserAccountExists({.Login = login}).Result().SuccessValue());
  EXPECT_FALSE(service.GameAccountExists({.Login = login}).Result().SuccessValue());
  answer.body = R"({"http_code":200,"data":{"method":"sms"}})";
  EXPECT_EQ(service.VerifyAccount({.Login = login}).Result().SuccessValue(),
            VerificationMethod::Code);
  answer.body = R"({"http_code":200,"data":{"token":{"token":"s3cret","expires_at":"7200"}}})";
  EXPECT_EQ(service.Impersonate(Pid(9)).Result().SuccessValue().Token.IssuedAt, Engine::UtcTime());
}

TEST_F(IdentityServiceTest, AnIncompleteQuestionIsNotAsked) {
  const auto check = [](const auto& reply) {
    EXPECT_EQ(reply.Result().ErrorValue().Category, PreconditionFailure);
    EXPECT_EQ(reply.Result().ErrorValue().Code, 1);
  };
  check(service.Recover({}));
  check(service.Attach({.Login = login}));
  check(service.GameAccountsFromLoginCredentials({}));
  client->SetSession(nullptr);
  check(service.Attach({.Login = login, .InstallCredentials = install}));
  EXPECT_TRUE(http->Requests().empty());
}

TEST_F(IdentityServiceTest, TellsFailuresApart) {
  const auto refused = [](const std::string& error) {
    return HttpResponse{.status = 404,
                        .body = R"({"http_code":404,"error_data":)" + error + '}',
                        .error = "HTTP/1.1 404"};
  };
  struct Case {
    HttpResponse response;
    IdentityServiceErrorCategory category;
  };
  for (const auto& [response, category] : {
           Case{refused(R"({"code":404,"category":"qis.account.banned"})"), AccountBanned},
           Case{refused(R"({"code":404,"category":"qis.account.banNotFound"})"),
                AccountBanNotFound},
           Case{refused(R"({"code":404,"category":"qis.auth.accountCreateLimitReached"})"),
                ServiceError},
           Case{refused(R"({"code":404,"category":"qis.brand.new"})"), Unknown},
           Case{refused(R"({"code":404,"category":""})"), RequestParseException},
           Case{refused(R"({"code":404,"more":[{}]})"), Unknown},
           Case{{.error = "Could not resolve host: services.example"}, NoConnection},
           Case{{.error = "Request timeout"}, NoConnection},
           Case{{.status = 502, .body = "<html>", .error = "HTTP/1.1 502"}, RequestParseException},
           Case{{.status = 200, .body = R"({"http_code":200,"data":{}})"}, RequestParseException},
       }) {
    EXPECT_EQ(ErrorOf(response).Category, category) << response.body;
  }
  EXPECT_EQ(ErrorOf({.status = 200}).Detail,
            "POST https://services.example/qis/v2/app/5000001/account/create");
  const auto conflict = ErrorOf(
      refused(R"({"category":"qis.account.extLoginAttachedToDifferentAccount","message":"m",)"
              R"("detail":{"game_account_id":"3000101"}})"));
  EXPECT_EQ(conflict.Message, "m");
  EXPECT_EQ(FromJson<AttachConflictDetails>(conflict.Detail)->RemotePlayerId, Pid(3000101));
}

template <class Reply>
void ExpectToRead(const std::string& json) {
  const auto reply = FromJson<Reply>(json);
  ASSERT_TRUE(reply) << json;
  EXPECT_EQ(ToJson(*reply), json);
  EXPECT_THAT(ToMaskedJson(*reply), Not(HasSubstr("s3cret")));
}

TEST(IdentityRecords, AnswersAreReadInFullAndShownWithoutSecrets) {
  const std::string game = R"({"app_id":5000001,"player_id":"7","active":true,)"
                           R"("logins":[{"sn_id":1,"qid":"8"}]})";
  const std::string token =
      R"({"token":"s3cret","issued_at":"60","expires_at":"7200","auth_context":["FB"]})";
  const std::string user =
      R"({"id":"9","name":"Sam","email":{"id":"a@b","verified":true,"marketing_opt_in":true},)"
      R"("facebook":{"verified":true,"name":"Sam"},"siwa":{"qid":"8","verified":true,"name":"Sam",)"
      R"("access_token":"s3cret","refresh_token":"s3cret"},)"
      R"("password":{"verified":true,"connected":true,"matched_password":"TALON_USER"}})";
  ExpectToRead<AccountCreated>(
      R"({"install_credentials":{"id":"1","secret":"s3cret"},"game_account":)" + game +
      R"(,"qis_token":)" + token + R"(,"user_account":)" + user +
      R"(,"sso_token":{"token":"s3cret","issued_at":"60","auth_context":["FB"]},)"
      R"("verification_method":"link"})");
  ExpectToRead<AccountInfo>(R"({"game_account":)" + game + R"(,"user_account":)" + user + '}');
  ExpectToRead<AccountImpersonated>(R"({"account":{"app_id":5000001,"id":"7"},"token":)" + token +
                                    '}');
  ExpectToRead<SecurityChallengeDetails>(
      R"({"security_challenge_options":{"facebook":{"id":"1","label":"a"},)"
      R"("email_authcode":{"id":"2","label":"b"},"email_password":{"id":"3","label":"c"},)"
      R"("captcha":{"id":"4","label":"d"}}})");
  ExpectToRead<AttachConflictDetails>(R"({"game_account_id":"7"})");
  ExpectToRead<WebAuthDetails>(
      R"({"url":"s3cret 1","session_id":"s3cret 2","auth_code":"s3cret"})");
  ExpectToRead<LinkingCodeDetails>(R"({"linking_code":"s3cret 1","session_id":"s3cret 2"})");
  ExpectToRead<Draft5Account>(R"({"token":"s3cret 1","userId":"7","qid":8,"password":"s3cret 2"})");
  ExpectToRead<InitEmailAuthResult>(R"({"verification_required":true,"method":"link"})");
  ExpectToRead<VerifyEmailAuthResult>(R"({"email_token":"s3cret"})");
}

TEST(IdentityRecords, AnErrorIsWrittenWithTheFirstCodeOfItsCategory) {
  const auto write = [](IdentityServiceErrorCategory category) {
    return ToJson(IdentityServiceError{.Code = 5, .Category = category, .Message = "m"});
  };
  EXPECT_EQ(write(NotFound), R"({"code":5,"category":"qis.gdpr.account.accountNotFound",)"
                             R"("message":"m","detail":""})");
  EXPECT_THAT(write(NoConnection), HasSubstr(R"("category":"unknown")"));
}

TEST(IdentityRecords, MethodsAreReadByOtherNamesThanTheyAreWritten) {
  const QisToken token{.AuthenticationContexts = {AuthenticationMethod::LegacyAnon,
                                                  AuthenticationMethod::GooglePlayGames,
                                                  AuthenticationMethod::Facebook}};
  EXPECT_THAT(ToJson(token), HasSubstr(R"("auth_context":["ANON","GPG","FB"])"));
  EXPECT_THAT(FromJson<QisToken>(ToJson(token))->AuthenticationContexts,
              testing::ElementsAre(AuthenticationMethod::Facebook));
  EXPECT_THAT(
      FromJson<QisToken>(R"({"auth_context":["GG","ANON","SIWA"]})")->AuthenticationContexts,
      testing::ElementsAre(AuthenticationMethod::GooglePlayGames,
                           AuthenticationMethod::SignInWithApple));
}

TEST(IdentityRecords, TextsForPeopleHideSecrets) {
  EXPECT_EQ((LoginCredentials{.Secret = "s3cret"}.ToString()), R"({"type":"SSO","secret":"***"})");
  EXPECT_EQ((InstallCredentials{1, "s3cret"}.ToString()), R"({"id":"1","secret":"***"})");
  EXPECT_THAT(ToMaskedJson(AccountCreated{}), Not(HasSubstr("s3cret")));
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Identity
