/*
 * Drives sign-in, change and verification of e-mail addresses against scripted HTTP answers and a
 * scripted player. A test starts a `Game`, calls its flow, and then acts through the prompts that
 * the flow has left in `player`. The flow runs on inside those calls, so a test can read results,
 * the last request and `told` right after them, without waiting. `told` gathers telemetry lines,
 * and `ElementsAre` compares the whole list in order, so an extra, missing or moved step fails the
 * test.
 */
#include "services/accounts/commands.h"
#include "services/accounts/email_address.h"
#include "services/accounts/email_verification.h"
#include "services/accounts/sign_in_fixture.h"

namespace Qorvel::Authentication {
namespace {

using Engine::HttpResponse;
using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::LoginCredentials;
using testing::ElementsAre;
using testing::HasSubstr;

class EmailSignInTest : public SignInFixture {
 protected:
  // The settings share `player`, so the object is emptied rather than the pointer dropped: other
  // holders would keep the object and the prompts in it alive.
  ~EmailSignInTest() override { *player = {}; }  // the game closes its screens

  /// E-mail addresses need a code, and the right one is 1234.
  Task<HttpResponse> Answer(const Engine::HttpRequest& request) override {
    // Compares only the end of the URL, so host and leading path don't matter. The slash before
    // the last part keeps "/confirm_update" from being taken for "/update".
    const auto asks_for = [&](const char* path) { return request.url.ends_with(path); };
    // `data` is pasted in as it is, so it has to be valid JSON: "{}" gives
    // {"http_code":200,"status":0,"data":{}}.
    const auto succeed = [](const std::string& data) {
      return Task<HttpResponse>::Done(
          {.status = 200, .body = R"({"http_code":200,"status":0,"data":)" + data + '}'});
    };
    // The category decides which error the flow sees. `detail` is pasted in unquoted and has to be
    // JSON, too; the captcha challenge travels in it.
    const auto refuse = [](const std::string& category, const std::string& detail = "{}") {
      return Task<HttpResponse>::Done({.status = 400,
                                       .body = R"({"http_code":400,"error_data":{"category":")" +
                                               category + R"(","message":"No","detail":)" + detail +
                                               "}}",
                                       .error = "HTTP/1.1 400"});
    };
    if (asks_for("/email_auth/initialize")) {
      // The token's presence is enough, whatever its value. The first request is refused and the
      // repeated one, which carries the token, goes through.
      const bool has_captcha = request.body.find("captcha_token") != std::string::npos;
      if (needs_captcha && !has_captcha) {
        return refuse(
            "qis.emailAuth.securityChallenge",
            R"({"security_challenge_options":{"captcha":{"id":"c","label":"https://c.example/"}}})");
      }
      return succeed(R"({"verification_required":true})");
    }
    if (asks_for("/email_auth/verify")) {
      // Looks for 1234 anywhere in the body, so a test's address must not contain these digits.
      return request.body.find("1234") == std::string::npos
                 ? refuse("qis.emailAuth.malformed")
                 : succeed(R"({"email_token":"s3cret-email"})");
    }
    // The endpoints below take the code along with other data, so the whole body is searched here
    // as well.
    const bool has_code = request.body.find("1234") != std::string::npos;
    if (asks_for("/user_account/email/update")) return succeed("{}");
    if (asks_for("/user_account/email/confirm_update")) {
      // The refusal's category matters: this one reaches the player as `Invalid`, while the
      // malformed ones of the other endpoints end as `Expired`.
      return has_code ? succeed(R"({"game_account":{"player_id":"3001000"},)"
                                R"("qis_token":{"token":"s3cret","issued_at":"1"},)"
                                R"("user_account":{"id":"1","email":{"id":"sam@example.org"}}})")
                      : refuse("qis.auth.codeInvalid");
    }
    // `verification` is read when the request arrives, so a test can switch from code to link
    // between two calls.
    if (asks_for("/auth_code/request")) return succeed(R"({"method":")" + verification + "\"}");
    if (asks_for("/account/info"))
      return has_code ? succeed("{}") : refuse("qis.request.malformed");
    // Makes every address a new one. Sign-ins by e-mail therefore pass through the confirmation
    // and end with saving the contact.
    if (asks_for("/user_account/exists")) return succeed(R"({"user_account_exists":false})");
    if (asks_for("/channel/email/id/3001000")) return succeed("{}");
    // Whatever has nothing to do with e-mail, such as creating a guest, is left to the fixture.
    return SignInFixture::Answer(request);
  }

  // Hands `player` to the flow as its callbacks, which is how the tests get hold of the prompts.
  AuthenticationFlowSettings Settings() const {
    return {.Locale = "fr_FR", .AuthFlowCallbacks = player};
  }

  bool needs_captcha = false;
  // Goes into the JSON answer unchanged, so it has to be a text of `VerificationMethod`: "code" or
  // "link".
  std::string verification = "code";
  const std::shared_ptr<AnsweringPlayer> player = std::make_shared<AnsweringPlayer>();
};

// Goes through the whole path with a wrong address, an empty code and a wrong code before the
// right ones. Each refusal must leave the same prompt usable.
TEST_F(EmailSignInTest, ThePlayerMayTryAgainUntilTheAddressAndTheCodeAreRight) {
  Game game = Start(Settings());
  const auto login = game.flow.Login(AuthenticationMethod::QorvelEmailUnverified, true);
  // "sam" has no @ and no domain. The login stays open, so the next line can submit to the same
  // prompt again.
  EXPECT_EQ(player->email->SubmitIdentifier("sam").Result().ErrorValue().LoginError,
            LoginError::InvalidEmailAddress);
  player->email->SubmitIdentifier("sam@example.org");
  // An empty code is turned down before it counts as submitted: `told` has no line for it.
  EXPECT_EQ(player->code->SubmitCode("").Result().ErrorValue(), AuthSecretError::Preconditions);
  // The service calls "9" malformed. `AskForCode` then requests a fresh code by itself and reports
  // the old one as expired.
  EXPECT_EQ(player->code->SubmitCode("9").Result().ErrorValue(), AuthSecretError::Expired);
  EXPECT_THAT(LastRequest().url, HasSubstr("/email_auth/initialize"));  // another code
  EXPECT_FALSE(login.IsCompleted());

  EXPECT_TRUE(player->code->SubmitCode("1234").Result().IsSuccessful());
  EXPECT_EQ(PlayerOf(login.Result()), IdentityWorld::FirstPlayer);
  // The first right code has completed the prompt. A second one is answered with an error and must
  // not start another sign-in.
  EXPECT_EQ(player->code->SubmitCode("1234").Result().ErrorInfo()->Message(),
            "Task is already completed/canceled/faulted.");
  // The create step appears twice, nested: `WithVerifiedEmail` tracks its own submit, then the
  // sign-in it calls tracks submit and success, and last comes the outer success, which alone
  // carries "optin".
  EXPECT_THAT(
      *told,
      ElementsAre(
          "email connect view 3", "email connect submit 4",
          "email connect fail InvalidEmailAddress 5", "email connect submit 4",
          "email connect success 5", "email connect success verification_required 5",
          "email create_confirm view optin_requested 6", "email create_confirm submit optin 7",
          "auth_code verification_required view", "auth_code verification_required submit",
          "auth_code verification_required fail Expired", "auth_code verification_required submit",
          "auth_code verification_required success", "email create submit 10",
          "email create submit 10", "email create success 11", "email create success optin 11"));
  // Two requests match, the first one and the one after the wrong code "9". Both must ask for the
  // same address, locale and context.
  for (const auto& request : http->Requests()) {
    if (!request.url.ends_with("/email_auth/initialize")) continue;
    EXPECT_EQ(request.body,
              R"({"email":"sam@example.org","locale":"fr_FR","context":"CREATE_OR_RECOVER"})");
  }
  // The new player wants news.
  EXPECT_EQ(LastRequest().body, R"({"email":"sam@example.org","locale":"fr_FR","opt_out":0})");
}

// Gives up in three ways: cancelling the code, closing its screen, and declining the new account.
// All must end with the same error.
TEST_F(EmailSignInTest, WhoeverGivesUpIsNotSignedIn) {
  // Each call starts a new game, but `player` and `told` are shared, so the telemetry of all three
  // attempts adds up. The address is given in advance, so no attempt begins with the e-mail
  // prompt.
  const auto login = [&] {
    return Start(Settings())
        .flow.Login(LoginCredentials{.Type = AuthenticationMethod::QorvelEmailUnverified,
                                     .Identifier = "sam@example.org"},
                    true);
  };
  const auto without_code = login();
  player->code->Cancel();
  EXPECT_EQ(without_code.Result().ErrorValue().LoginError, LoginError::SecuringCanceledLogin);
  const auto closed = login();
  // Dropping the prompt has to count as cancelling it. Otherwise the login would wait forever for
  // a code that nobody can enter.
  player->code.reset();  // the game has closed its screen
  EXPECT_EQ(closed.Result().ErrorValue().LoginError, LoginError::SecuringCanceledLogin);
  // The confirmation comes before the code, so the third attempt has no auth_code lines. Its
  // cancel still says "optin_requested", because there is no choice to report yet.
  player->confirmation.Confirmed = false;
  EXPECT_EQ(login().Result().ErrorValue().LoginError, LoginError::SecuringCanceledLogin);
  EXPECT_THAT(
      *told,
      ElementsAre(
          "email connect success verification_required 5",
          "email create_confirm view optin_requested 6", "email create_confirm submit optin 7",
          "auth_code verification_required view", "auth_code verification_required cancel",
          "email connect success verification_required 5",
          "email create_confirm view optin_requested 6", "email create_confirm submit optin 7",
          "auth_code verification_required view", "auth_code verification_required cancel",
          "email connect success verification_required 5",
          "email create_confirm view optin_requested 6",
          "email create_confirm cancel optin_requested 7"));
}

// Solves the captcha once and fails it once, in the same game.
TEST_F(EmailSignInTest, ACaptchaMayStandBeforeTheCode) {
  needs_captcha = true;
  Game game = Start(Settings());
  const auto start = [&] {
    return game.flow.Login(LoginCredentials{.Type = AuthenticationMethod::QorvelEmailUnverified,
                                            .Identifier = "sam@example.org"},
                           true);
  };
  const auto solved = start();
  // The URL is the `label` from the detail of the refusal in `Answer`.
  EXPECT_EQ(player->captcha->CaptchaUrl(), "https://c.example/");
  // Completing the challenge repeats the initialize request with the token, and the code prompt is
  // open by the time this call returns.
  player->captcha->CompleteChallenge("s3cret-captcha");
  player->code->SubmitCode("1234");
  EXPECT_TRUE(solved.Result().IsSuccessful());

  const auto failed = start();
  // `needs_captcha` is still set, so the second login is challenged as well. The captcha's failure
  // ends it before any code is sent.
  player->captcha->Fail(CaptchaChallengeFlowError::Network);
  EXPECT_EQ(failed.Result().ErrorValue().LoginError, LoginError::CaptchaVerificationFailed);
  // The captcha's submit comes after the view of the code prompt, because the waiting login runs
  // on as soon as the challenge is completed.
  EXPECT_THAT(
      *told,
      ElementsAre(
          "security_challenge todo_reason view", "security_challenge todo_reason submit captcha",
          "captcha view", "email connect success verification_required 5",
          "email create_confirm view optin_requested 6", "email create_confirm submit optin 7",
          "auth_code verification_required view", "captcha submit",
          "auth_code verification_required submit", "auth_code verification_required success",
          "email create submit 10", "email create submit 10", "email create success 11",
          "email create success optin 11", "security_challenge todo_reason view",
          "security_challenge todo_reason submit captcha", "captcha view",
          "security_challenge todo_reason fail captcha", "captcha fail -2 -2"));
}

// Changes the address of a guest. Sending the address alone changes nothing; the update completes
// only with the right code.
TEST_F(EmailSignInTest, ANewAddressCountsOnceItsCodeIsRight) {
  Game game = Start(Settings());
  game.flow.Login();
  const auto update = game.flow.UpdateEmail();
  player->email->SubmitIdentifier("sam@example.org");
  EXPECT_THAT(LastRequest().url, HasSubstr("/user_account/email/update"));
  // Unlike at sign-in, a wrong code gives `Invalid` and brings no new code by itself. The player
  // has to ask for one, as the next line does.
  EXPECT_EQ(player->code->SubmitCode("9").Result().ErrorValue(), AuthSecretError::Invalid);
  player->code->ResendCode();
  EXPECT_THAT(LastRequest().url, HasSubstr("/user_account/email/update"));
  EXPECT_FALSE(update.IsCompleted());
  player->code->SubmitCode("1234");
  // The email_edit lines around submit, fail and success belong to the request; the auth_code
  // lines next to them belong to the prompt that wraps it.
  EXPECT_THAT(
      *told,
      ElementsAre(
          "game_account create submit 10", "game_account create success 11",
          "email_edit update view 1", "email_edit update submit 2", "email_edit update success 3",
          "email_edit email_updated view sam@example.org 4", "auth_code email_update view",
          "auth_code email_update submit", "email_edit email_updated submit 4",
          "email_edit email_updated fail InvalidAuthCode 4", "auth_code email_update fail Invalid",
          "auth_code email_update resend", "email_edit email_updated resend sam@example.org 4",
          "auth_code email_update submit", "email_edit email_updated submit 4",
          "email_edit email_updated success 4", "auth_code email_update success"));
  // The address comes from the answer to confirm_update. It must reach both the result and the
  // stored account, or the next start would show the old one.
  EXPECT_EQ(update.Result().SuccessValue().UserAccount->Email->Id, "sam@example.org");
  EXPECT_EQ(game.accounts->GetLastUsedAccount()->UserAccount->Email->Id, "sam@example.org");
}

// Signs out between the address and the code, while the prompt is still open.
TEST_F(EmailSignInTest, WhoHasSignedOutChangesNoAddress) {
  Game game = Start(Settings());
  game.flow.Login();
  const auto update = game.flow.UpdateEmail();
  player->email->SubmitIdentifier("sam@example.org");
  game.flow.Logout();
  // Even the right code must fail now, and neither call may bring the account back into the flow
  // or into the store.
  EXPECT_FALSE(player->code->ResendCode().Result().IsSuccessful());
  EXPECT_FALSE(player->code->SubmitCode("1234").Result().IsSuccessful());
  EXPECT_FALSE(game.flow.Account());
  EXPECT_TRUE(game.accounts->GetAccounts().empty());
}

// Covers both places that leave an e-mail prompt open: a login and an update.
TEST_F(EmailSignInTest, AnOpenPromptSignsNobodyInOnceTheFlowHasBeenDisposed) {
  Game game = Start(Settings());
  // Reads `player->email` at the time of the call, so it always submits to the latest prompt.
  const auto submit = [&] {
    return player->email->SubmitIdentifier("sam@example.org").Result().ErrorValue().LoginError;
  };
  const auto login = game.flow.Login(AuthenticationMethod::QorvelEmailUnverified, true);
  game.flow.Dispose();
  EXPECT_EQ(submit(), LoginError::Preconditions);
  // Reopens the same context by hand, so that the second half can go on with the same game.
  game.context->IsDisposed = false;
  game.flow.Login();
  const auto update = game.flow.UpdateEmail();
  game.flow.Dispose();
  EXPECT_EQ(submit(), LoginError::Preconditions);
  // The one request is the guest's sign-in. Neither submission after `Dispose` has reached the
  // network.
  EXPECT_EQ(http->Requests().size(), 1u);
}

// Here the sign-out comes from a callback while the change is still being completed, not between
// two steps of the player.
TEST_F(EmailSignInTest, WhoeverHearsOfTheNewAddressMaySignOut) {
  Game game = Start(Settings());
  game.flow.Login();
  const auto leaving = client->OnReady([&] { game.flow.Logout(); });
  const auto update = game.flow.UpdateEmail();
  const auto submitted = player->email->SubmitIdentifier("sam@example.org");
  player->code->SubmitCode("1234");
  // The code was right, but the account is gone by the time the change is done, so the submission
  // must not report success.
  EXPECT_FALSE(submitted.Result().IsSuccessful());
}

// Verifies the address that an account already has, first by code, then by link.
TEST_F(EmailSignInTest, AnAddressIsVerifiedByCodeOrByLink) {
  Game game = Start(Settings());
  EXPECT_EQ(game.flow.VerifyAccount().Result().ErrorValue(), VerifyError::Preconditions);
  game.flow.Login();
  // A guest has no user account, so one with an unverified address is put in by hand.
  auto& user = game.context->Account->UserAccount;
  user = Qdk::Services::Identity::UserAccount{.Email = {{.Id = "sam@example.org"}}};

  const auto by_code = game.flow.VerifyAccount();
  // /account/info refuses "9" as malformed, which again leads to a fresh code and `Expired`.
  EXPECT_EQ(player->code->SubmitCode("9").Result().ErrorValue(), AuthSecretError::Expired);
  EXPECT_THAT(LastRequest().url, HasSubstr("/auth_code/request"));  // another code
  player->code->SubmitCode("1234");
  EXPECT_TRUE(by_code.Result().IsSuccessful());
  EXPECT_THAT(LastRequest().body,
              HasSubstr(R"("security_challenge_login":{"type":"EMAIL_AUTHCODE",)"));

  // Puts an unverified address back, since `Verified` is false by default. A verified one would be
  // refused, as the last check shows.
  user = Qdk::Services::Identity::UserAccount{.Email = {{.Id = "sam@example.org"}}};
  verification = "link";
  // With a link there is no code to wait for, so the task is complete at once.
  EXPECT_TRUE(game.flow.VerifyAccount().Result().IsSuccessful());
  user->Email->Verified = true;
  EXPECT_EQ(game.flow.VerifyAccount().Result().ErrorValue(), VerifyError::AlreadyVerified);
}

TEST_F(EmailSignInTest, TheCodeOfAChallengeIsAskedForAsSuch) {
  Game game = Start(Settings());
  // Nobody answers the prompt. The initialize request is the last one so far, because this path
  // never asks whether the account exists.
  Command::ResolveSecurityChallengeByEmail(game.context, "sam@example.org");
  EXPECT_THAT(LastRequest().body, HasSubstr("SECURITY_CHALLENGE"));
}

TEST_F(EmailSignInTest, WhoeverIsSentALinkHearsOfItAndPlaysOn) {
  Game game = Start(Settings());
  const LoginResult guest = game.flow.Login().Result();
  // Drops the telemetry of the guest's sign-in, so that only the link's lines are compared.
  told->clear();
  const LoginResult same =
      Command::VerifyNewEmail(game.context, guest.SuccessValue(),
                              LoginCredentials{.Type = AuthenticationMethod::QorvelEmailUnverified,
                                               .Identifier = "sam@example.org"},
                              Qdk::Services::Identity::VerificationMethod::Link)
          .Result();
  // The player goes on as the same guest, since a link can be opened at any later time.
  EXPECT_EQ(PlayerOf(same), PlayerOf(guest));
  EXPECT_EQ(player->sent_link, "sam@example.org");
  EXPECT_THAT(*told,
              ElementsAre("email_link verification view", "email_link verification success"));
}

// Needs no game or network. The cases cover what the pattern allows on each side of the @.
TEST(EmailAddress, StandsAlone) {
  // A domain needs no dot, letters outside ASCII count as ordinary ones, and spaces are fine
  // inside quotes.
  for (const char* valid :
       {"a@b", "sam.b+c@mail.example.org", "élodie@example.org", "\"a b\"@c.d"}) {
    EXPECT_TRUE(IsValidEmail(valid)) << valid;
  }
  // The whole text has to match, so a space or a name around the address fails. So does "a..b@c",
  // as each dot needs characters on both sides.
  for (const char* invalid :
       {"", "sam", "@b", "a@", " a@b", "a@b ", "Sam <a@b>", "a@b@c", "a..b@c"}) {
    EXPECT_FALSE(IsValidEmail(invalid)) << invalid;
  }
}

}  // namespace
}  // namespace Qorvel::Authentication
