#include "services/accounts/migration_flow.h"

#include "services/accounts/sign_in_fixture.h"

namespace Qorvel::Authentication {
namespace {

using Engine::HttpResponse;
using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::LoginCredentials;
using testing::HasSubstr;

class MigrationFlowTest : public SignInFixture {
 protected:
  Task<HttpResponse> Answer(const Engine::HttpRequest& request) override {
    return next_answer.body.empty() ? SignInFixture::Answer(request)
                                    : Task<HttpResponse>::Done(next_answer);
  }
  void Refuse(const std::string& category) {
    next_answer = {.status = 400,
                   .body = R"({"http_code":400,"error_data":{"category":")" + category +
                           R"(","detail":{"game_account_id":"9","security_challenge_options":)"
                           R"({"captcha":{"id":"c","label":"https://c.example/"}}}}})",
                   .error = "HTTP/1.1 400"};
  }

  static constexpr auto Migrated =
      R"({"http_code":200,"data":{"install_credentials":{"id":"5","secret":"s3cret"},)"
      R"("game_account":{"player_id":"7"},"qis_token":{"token":"s3cret"}}})";
  HttpResponse next_answer;
  const LoginCredentials anonymous{.Type = AuthenticationMethod::LegacyAnon, .Secret = "s3cret"};
};

TEST_F(MigrationFlowTest, SignsInToTheMigratedAccount) {
  next_answer.body = Migrated;
  Game game = Start();
  MigrationFlow migration(game.context);
  EXPECT_EQ(PlayerOf(migration.Migrate(anonymous, {{.Secret = "s3cret"}}, true).Result()), 7);
  EXPECT_THAT(LastRequest().body,
              HasSubstr(R"("external_logins":[{"type":"SSO","secret":"s3cret"}],"partial_)"));
  EXPECT_EQ(client->Session()->PlayerId.Value(), 7);
  EXPECT_EQ(game.accounts->GetAccounts().size(), 1);
  EXPECT_EQ(PlayerOf(migration.RecoverAndMigrate(anonymous).Result()), 7);

  next_answer.body = R"({"http_code":200,"data":{"token":"s3cret","userId":"u","qid":7}})";
  EXPECT_EQ(migration.RollbackQISToDraft5("s3cret", "s3cret-word").Result().SuccessValue().UserId,
            "u");
  EXPECT_EQ(LastRequest().body, R"({"token":"s3cret","password":"s3cret-word"})");
}

TEST_F(MigrationFlowTest, GoesOnOnceThePlayerHasSolvedACaptcha) {
  const auto player = std::make_shared<AnsweringPlayer>();
  Game game = Start({.AuthFlowCallbacks = player});
  MigrationFlow migration(game.context);
  const auto check = [&](const auto& begin, const char* request) {
    Refuse("qis.auth.securityChallenge");
    const Task<LoginResult> login = begin();
    next_answer = {.status = 200, .body = Migrated};
    player->captcha->CompleteChallenge("s3cret-captcha");
    EXPECT_EQ(PlayerOf(login.Result()), 7);
    EXPECT_EQ(LastRequest().body, request);
  };
  check([&] { return migration.Migrate(anonymous, {}, false); },
        R"({"auth_login":{"type":"ANON","secret":"s3cret"},"locale":"en_US","external_logins":[],)"
        R"("partial_facebook_migration_enabled":false,"security_challenge_login":)"
        R"({"type":"CAPTCHA","id":"c","secret":"s3cret-captcha"},)"
        R"("custom_attributes":{"request.client.client_id":"3"}})");
  check([&] { return migration.RecoverAndMigrate(anonymous); },
        R"({"login":{"type":"ANON","secret":"s3cret"},"security_challenge_login":)"
        R"({"type":"CAPTCHA","id":"c","secret":"s3cret-captcha"},"locale":"en_US",)"
        R"("custom_attributes":{"request.client.client_id":"3"}})");
}

TEST_F(MigrationFlowTest, TellsWhyAnAccountStaysWhereItIs) {
  MigrationFlow migration(Start().context);
  Refuse("qis.qua.loginAttachedToDifferentUserAccount");
  EXPECT_EQ(migration.RecoverAndMigrate(anonymous).Result().ErrorInfo()->Message(),
            "Recover and Migrate to QIS failed due to Attach conflict");
  const auto conflict = migration.RecoverAndMigrateV2(anonymous).Result();
  EXPECT_EQ(conflict.ErrorValue().Conflict->PlayerId->Value(), 9);
  EXPECT_EQ(conflict.ErrorInfo()->Message(),
            "RecoverAndMigrateToQIS Attach conflict: LoginAttachedToDifferentUserAccount");
  Refuse("qis.auth.securityChallenge");
  EXPECT_EQ(migration.Migrate(anonymous, {}, false).Result().ErrorValue().LoginError,
            LoginError::SecurityChallenge);
  Refuse("qis.rollback.failed");
  EXPECT_EQ(migration.RollbackQISToDraft5("s3cret", "").Result().ErrorInfo()->Message(),
            "Rollback failed with: RollbackFailed");
}

}  // namespace
}  // namespace Qorvel::Authentication
