/*
 * Plays sign-ins from start to end against a simulated identity service, `world`, and a simulated
 * social network, `social_network`. Each `Start` acts as a new launch of the game on the same
 * device, so what one launch stored is there for the next. A test scripts trouble by queueing
 * answers in `next_answers` before it calls the flow, and then checks the result, the requests
 * that were sent, and what a further launch finds. Tasks that are left unfinished on purpose show
 * what happens when a sign-out or another sign-in comes in between.
 */
#include "services/accounts/authentication_flow.h"

#include <filesystem>

#include "core/dispatchers/application_lifecycle.h"
#include "engine/storage/configuration.h"
#include "services/accounts/login_channel_tracked.h"
#include "services/accounts/migration_flow.h"
#include "services/accounts/qdk_dependency_authentication.h"
#include "services/accounts/sign_in_fixture.h"
#include "testing/console_texts.h"
#include "testing/full_disk.h"

namespace Qorvel::Authentication {
namespace {

using Engine::HttpResponse;
using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::LoginCredentials;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

// The tests' social network. The "FB" in the expected requests and the "facebook" in error
// categories and telemetry go with this value, so they have to change together.
constexpr auto Network = AuthenticationMethod::Facebook;

class AuthenticationFlowTest : public SignInFixture {
 protected:
  /// The service gives each of the `next_answers` once, and then its own answers again.
  Task<HttpResponse> Answer(const Engine::HttpRequest& request) override {
    // With an empty queue the request goes to the simulated service, so a test scripts just the
    // answers that differ from normal. An entry is taken by the next request, whatever that asks
    // for.
    if (next_answers.empty()) return SignInFixture::Answer(request);
    auto answer = std::move(next_answers.front());
    next_answers.erase(next_answers.begin());
    return answer;
  }
  void AnswerWith(const std::string& category, const std::string& detail = "{}") {
    // `detail` is inserted as JSON, not as a quoted string. `AnswerWith("qis.auth.invalidToken")`
    // ends in `"category":"qis.auth.invalidToken","message":"No","detail":{}}}`.
    next_answers.push_back(Task<HttpResponse>::Done(
        {.status = 400,
         .body = R"({"http_code":400,"error_data":{"code":400,"category":")" + category +
                 R"(","message":"No","detail":)" + detail + "}}",
         .error = "HTTP/1.1 400"}));
  }

  // Holds tasks rather than finished responses, so that a test can queue an answer that arrives
  // later.
  std::vector<Task<HttpResponse>> next_answers;
};

TEST_F(AuthenticationFlowTest, AGuestComesBackWithWhatTheDeviceKnows) {
  const int guest = PlayerOf(Start({.Locale = "de_DE"}).flow.Login().Result());
  EXPECT_EQ(guest, IdentityWorld::FirstPlayer);
  EXPECT_THAT(LastRequest().url, EndsWith("qis/v2/app/5000001/account/create"));
  EXPECT_EQ(LastRequest().body,
            R"({"locale":"en_US","custom_attributes":{"request.client.client_id":"3"}})");
  // Nobody is signed in yet, so the request that creates the guest carries no token.
  EXPECT_FALSE(LastHeaders().contains("Authorization"));

  // The second launch finds the stored account. It refreshes the token with the install
  // credentials instead of creating another guest, which is why the player stays the same.
  Game game = Start();
  EXPECT_EQ(PlayerOf(game.flow.Login().Result()), guest);
  EXPECT_THAT(LastRequest().url, EndsWith("qis/v2/app/5000001/token/refresh/v2"));
  EXPECT_EQ(LastRequest().body, R"({"install_credentials":{"id":"70001","secret":"s3cret-0"},)"
                                R"("token":"s3cret-token-1798027201",)"
                                R"("custom_attributes":{"request.client.client_id":"3"}})");
  EXPECT_EQ(client->Session()->PlayerId.Value(), guest);
  EXPECT_TRUE(game.flow.Account()->IsAnonymous());
}

TEST_F(AuthenticationFlowTest, ASocialLoginCreatesAnAccountOnceAndRecoversItElsewhere) {
  // The locale is given with a hyphen and expected with an underscore in the request below, which
  // covers the conversion in the constructor.
  const int player = PlayerOf(Start({.Locale = "de-DE"}).flow.Login(Network, true).Result());
  EXPECT_EQ(player, IdentityWorld::FirstPlayer);
  EXPECT_EQ(LastRequest().body, R"({"login":{"type":"FB","secret":"local-token"},"locale":"de_DE",)"
                                R"("custom_attributes":{"request.client.client_id":"3"}})");

  // Without the preferences the device knows no account, as if it were a new one. The service
  // still knows the social login, so the same call now recovers the player instead of creating
  // one.
  std::filesystem::remove(folder.Path() / "preferences");
  Game other_device = Start();
  EXPECT_EQ(PlayerOf(other_device.flow.Login(Network, true).Result()), player);
  EXPECT_THAT(LastRequest().url, EndsWith("/account/recover"));
  EXPECT_FALSE(other_device.flow.Account()->IsAnonymous());
}

TEST_F(AuthenticationFlowTest, ALoginThatBelongsToSomebodyElseLeavesThePlayerTheChoice) {
  // The social network hands out "local-token" in this test, so the login that the guest is about
  // to attach is already Mira's.
  const int mira = world->AddPlayer("local-token");
  Game game = Start();
  const int guest = PlayerOf(game.flow.Login().Result());
  const auto refused = game.flow.Attach(Network).Result();
  const AttachConflict conflict = refused.ErrorValue().Conflict.value();
  EXPECT_EQ(conflict.PlayerId->Value(), mira);
  // The network stays logged in after a conflict, unlike after the refusals in
  // `ARefusedAttachLogsTheNetworkOut`, because the player may still choose the other account.
  EXPECT_TRUE(social_network->IsLoggedIn());
  // Until the player chooses, the guest remains the account that the next launch uses.
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), guest);

  // The conflict carries the credentials that were refused, so switching needs no second visit to
  // the network. With `may_create` false this can only lead to an existing account.
  EXPECT_EQ(PlayerOf(game.flow.Login(conflict.LoginCredentials, false).Result()), mira);
  EXPECT_THAT(LastRequest().url, EndsWith("/account/recover"));
  Game next = Start();
  EXPECT_EQ(PlayerOf(next.flow.Login().Result()), mira);
  // Switching to Mira doesn't delete the guest: both accounts are stored, and hers is the one used
  // last.
  EXPECT_EQ(next.accounts->GetAccounts().size(), 2);
}

TEST_F(AuthenticationFlowTest, AnAttachedLoginSecuresTheGuest) {
  Game game = Start();
  const int guest = PlayerOf(game.flow.Login().Result());
  std::vector<AuthenticationMethod> attached;
  const auto listening =
      game.flow.OnAttached([&](AuthenticationMethod method) { attached.push_back(method); });
  EXPECT_TRUE(client->Session()->IsGuest);
  // The player id stays the same while the session stops being a guest's, so progress made as a
  // guest is kept.
  EXPECT_EQ(PlayerOf(game.flow.Attach(Network).Result()), guest);
  EXPECT_FALSE(client->Session()->IsGuest);
  EXPECT_THAT(attached, testing::ElementsAre(Network));
  EXPECT_THAT(LastRequest().body, HasSubstr(R"("locale":"en_US","install_credentials":{"id")"));
  EXPECT_THAT(LastHeaders()["Authorization"], testing::StartsWith("token s3cret"));
  Game next = Start();
  // Reads the account from a new launch, to prove that the attached login was stored and not just
  // set in memory.
  next.flow.Login();
  EXPECT_TRUE(next.flow.Account()->UserAccount->Facebook);
}

TEST_F(AuthenticationFlowTest, ASharedTokenAttachesAllItsLogins) {
  const std::vector Methods{Network, AuthenticationMethod::Line};
  Game game = Start();
  game.flow.Login();
  std::vector<AuthenticationMethod> attached;
  const auto listening =
      game.flow.OnAttached([&](AuthenticationMethod method) { attached.push_back(method); });
  // Applies to the first attach alone. That one fails and must not reach the listener; the second
  // gets the service's normal answer.
  AnswerWith("qis.auth.invalidToken");
  EXPECT_FALSE(game.flow.Attach({.Token = "s3cret", .AuthenticationContexts = Methods})
                   .Result()
                   .IsSuccessful());
  EXPECT_TRUE(attached.empty());
  EXPECT_TRUE(game.flow.Attach({.Token = "s3cret", .AuthenticationContexts = Methods})
                  .Result()
                  .IsSuccessful());
  EXPECT_THAT(LastRequest().body, HasSubstr(R"({"login":{"type":"SSO","secret":"s3cret"})"));
  // Listeners hear of the methods listed in the token, in the same order, and not of the shared
  // token as a method of its own.
  EXPECT_EQ(attached, Methods);
}

TEST_F(AuthenticationFlowTest, ARefusedAttachLogsTheNetworkOut) {
  Game game = Start();
  game.flow.Login();
  // No refusal may be announced as an attached login, so a single call fails the test.
  const auto listening = game.flow.OnAttached([](auto) { ADD_FAILURE(); });
  for (const auto& [category, error] :
       {std::pair("qis.userAccount.facebookAlreadyAttached", LoginError::AuthMethodAlreadyAttached),
        std::pair("qis.auth.securityChallenge", LoginError::SecurityChallenge),
        std::pair("qis.auth.invalidExtToken", LoginError::InvalidExtToken)}) {
    AnswerWith(category);
    EXPECT_EQ(game.flow.Attach(Network).Result().ErrorValue().LoginError, error);
    // A login that couldn't be attached must not linger in the network, where a later search
    // without asking could pick it up.
    EXPECT_FALSE(social_network->IsLoggedIn());
  }
}

TEST_F(AuthenticationFlowTest, ALoginThatIsThePlayersOwnAlreadyIsFine) {
  Game game = Start();
  const int player = PlayerOf(game.flow.Login(Network, true).Result());
  // Two answers are queued for one attach: the refusal, and then the user account that shows the
  // login to be the player's own. The attach therefore counts as a success and the network stays
  // logged in.
  AnswerWith("qis.userAccount.facebookAlreadyAttached");
  next_answers.push_back(Task<HttpResponse>::Done(
      {.status = 200, .body = R"({"http_code":200,"data":{"user_account":{"id":"9001000"}}})"}));
  EXPECT_EQ(PlayerOf(game.flow.Attach(Network).Result()), player);
  EXPECT_TRUE(social_network->IsLoggedIn());
}

TEST_F(AuthenticationFlowTest, TroubleOnTheWayLosesNoAccount) {
  Game game = Start();
  const int guest = PlayerOf(game.flow.Login().Result());
  // Covers no connection, a server error with a page that isn't JSON, a reply without an account,
  // JSON that is cut off, and an empty body. In each case the login has to fail without touching
  // the stored guest.
  for (const HttpResponse& trouble :
       {HttpResponse{.error = "Cannot connect to destination host"},
        HttpResponse{.status = 500, .body = "<html>", .error = "HTTP/1.1 500"},
        HttpResponse{.status = 200, .body = R"({"http_code":200,"data":{}})"},
        HttpResponse{.status = 200, .body = "{"}, HttpResponse{.status = 200}}) {
    next_answers.push_back(Task<HttpResponse>::Done(trouble));
    EXPECT_FALSE(Start().flow.Login().Result().IsSuccessful());
    // Drops an answer that the login may not have taken, so that it can't leak into the next
    // round.
    next_answers.clear();
  }
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), guest);

  // This device couldn't come back to such an account.
  next_answers.push_back(Task<HttpResponse>::Done(
      {.status = 200,
       .body = R"({"http_code":200,"data":{"game_account":{"player_id":"7"},)"
               R"("qis_token":{"token":"s3cret","issued_at":"1900000000"}}})"}));
  // The reply names a player and a token but no install credentials, so the account is refused
  // rather than stored. The next launch still finds the guest.
  EXPECT_FALSE(Start().flow.LoginNew(false).Result().IsSuccessful());
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), guest);
}

TEST_F(AuthenticationFlowTest, AnAccountWithoutADateIsStillTheOneThatWasUsedLast) {
  Start().flow.Login(Network, true);
  next_answers.push_back(Task<HttpResponse>::Done(
      {.status = 200,
       .body = R"({"http_code":200,"data":{"install_credentials":{"id":"9","secret":"s3cret"},)"
               R"("game_account":{"player_id":"7"},"qis_token":{"token":"s3cret"}}})"}));
  // Moves the present past the date of the first account's token. The second reply has no
  // `issued_at`, so it is stamped with the current time when saved and becomes the newest. Without
  // that stamp, the first account would be returned below.
  main.clock.Advance(std::chrono::years(2));
  Start().flow.LoginNew();
  EXPECT_EQ(Start().accounts->GetLastUsedAccount()->GameAccount.PlayerId.Value(), 7);
}

/// A network that takes its time to log out.
class SlowLogout final : public LoginChannelBase {
 public:
  Method AuthenticationMethod() const override { return Method::Line; }
  bool SupportsFrictionless() const override { return false; }
  Task<bool> IsAuthenticated() override { return Task<bool>::Done(true); }
  Task<Credentials> Login() override {
    // Every login here ends as if the player had cancelled it, which lets a test tell this
    // channel's failure from a success of the social network.
    return Task<Credentials>::Done(Core::Util::Fail(
        LoginChannelErrorInfo{.LoginChannelFailure = LoginChannelFailure::Canceled}));
  }
  Task<Credentials> LoginFrictionless() override { return Login(); }
  Task<Core::Util::Result<LoginChannelErrorInfo>> Logout() override { return end.Task(); }

  // The test decides when and how a logout ends. Until a result or an error is set, whoever waits
  // for `Logout` goes on waiting.
  Engine::TaskCompletionSource<Core::Util::Result<LoginChannelErrorInfo>> end;
};

TEST_F(AuthenticationFlowTest, ALogoutForgetsThePlayerItBeganWith) {
  const auto slow = std::make_shared<SlowLogout>();
  channels.push_back(slow);
  const int mira = world->AddPlayer("local-token-mira");
  Game game = Start();
  // With nobody signed in, the logout ends at once and doesn't wait for the slow channel.
  EXPECT_EQ(game.flow.Logout().Result().ErrorValue(), LogoutError::NotLoggedIn);
  game.flow.Login();
  // Stays unfinished because the slow channel hasn't answered, so Mira signs in while the guest's
  // logout is still under way.
  const auto logout = game.flow.Logout();
  game.flow.Login(LoginCredentials{.Type = Network, .Secret = "local-token-mira"}, false);
  slow->end.SetResult(Core::Util::Result<LoginChannelErrorInfo>::Success());
  EXPECT_TRUE(logout.Result().IsSuccessful());
  // The logout finishes for the guest it began with. Had it looked up the current account after
  // the wait, it would have signed Mira out and deleted her account.
  EXPECT_EQ(client->Session()->PlayerId.Value(), mira);
  ASSERT_EQ(game.accounts->GetAccounts().size(), 1);
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), mira);
}

TEST_F(AuthenticationFlowTest, OnlyTheNetworkThatWasChosenIsAsked) {
  const auto other = std::make_shared<SlowLogout>();
  // Set in advance so that the logout below doesn't wait for this channel.
  other->end.SetResult(Core::Util::Result<LoginChannelErrorInfo>::Success());
  channels.push_back(other);
  Game game = Start();
  EXPECT_FALSE(game.flow.Login(AuthenticationMethod::Line, true).Result().IsSuccessful());
  EXPECT_FALSE(game.flow.Account());
  game.flow.Login();
  EXPECT_FALSE(game.flow.Attach(AuthenticationMethod::Line).Result().IsSuccessful());
  game.flow.Logout();
  // A login, an attach and a logout have run by now, and none of them may have reached the social
  // network. The login that follows shows that it would have answered.
  EXPECT_THAT(social_network->Requests(), testing::IsEmpty());
  EXPECT_TRUE(game.flow.Login(Network, true).Result().IsSuccessful());
}

TEST_F(AuthenticationFlowTest, AChannelThatBreaksKeepsNobodySignedIn) {
  const auto broken = std::make_shared<SlowLogout>();
  // The channel's logout throws instead of returning a failure. The player must be signed out all
  // the same.
  broken->end.SetError(std::runtime_error("broken"));
  channels.push_back(broken);
  Game game = Start();
  game.flow.Login();
  EXPECT_TRUE(game.flow.Logout().Result().IsSuccessful());
  EXPECT_FALSE(game.flow.Account());
}

TEST_F(AuthenticationFlowTest, WhoeverHearsOfAPlayerMaySignThemOut) {
  Game game = Start();
  for (const bool attaches : {false, true}) {
    if (attaches) game.flow.Login();
    // The listener signs the player out while the sign-in is still setting the session. It is
    // added after the guest's login, so in the second round it reacts to the attach and not to
    // that login.
    const auto leaving = client->OnReady([&] { game.flow.Logout(); });
    const auto result = (attaches ? game.flow.Attach(Network) : game.flow.Login()).Result();
    // The result still names the player although the account is gone by then. The first round's
    // guest was forgotten, so the second round creates a new one: `FirstPlayer + 0`, then
    // `FirstPlayer + 1`.
    EXPECT_EQ(PlayerOf(result), IdentityWorld::FirstPlayer + attaches);
    EXPECT_FALSE(game.flow.Account());
  }
}

TEST_F(AuthenticationFlowTest, WhoHasSignedOutStaysSignedOut) {
  const auto attach = [](Game& game) { return game.flow.Attach(Network); };
  const auto refresh = [](Game& game) { return game.flow.Login(); };
  const HttpResponse own_already{.status = 400,
                                 .body = R"({"http_code":400,"error_data":{"code":400,"category":)"
                                         R"("qis.userAccount.facebookAlreadyAttached"}})",
                                 .error = "HTTP/1.1 400"};
  struct Case {
    std::function<Task<LoginResult>(Game&)> begin;
    std::optional<HttpResponse> answer;
  };
  // Tries an attach that succeeds, an attach answered with "already attached", and a token
  // refresh, since each of them could store the account again once its answer arrives.
  for (const auto& [begin, answer] :
       {Case{attach, {}}, Case{attach, own_already}, Case{refresh, {}}}) {
    Game game = Start();
    game.flow.Login();
    Engine::TaskCompletionSource<HttpResponse> late;
    // The next request gets a task without a result, which holds the sign-in open across the
    // logout.
    next_answers.push_back(late.Task());
    const auto sign_in = begin(game);
    game.flow.Logout();
    // The service answers after the player has signed out. The late reply must neither sign the
    // player in nor put the account back into the store, even though the service itself accepted
    // the request.
    late.SetResult(answer ? *answer : world->Answer(LastRequest()));
    EXPECT_FALSE(sign_in.Result().IsSuccessful());
    EXPECT_FALSE(game.flow.Account());
    EXPECT_TRUE(game.accounts->GetAccounts().empty());
  }
}

TEST_F(AuthenticationFlowTest, AChallengeThatTheGameCannotShowEndsTheLogin) {
  Game game = Start();
  const std::string by_email =
      R"({"security_challenge_options":{"email_authcode":{"id":"sam@example.org"}}})";
  AnswerWith("qis.auth.securityChallenge", by_email);
  // The default callbacks cancel the challenge task, which ends the sign-in with this error
  // instead of leaving it pending.
  EXPECT_EQ(game.flow.Login().Result().ErrorValue().LoginError, LoginError::SecurityChallenge);
  EXPECT_THAT(LastRequest().url, EndsWith("/account/create"));  // no code is sent
}

TEST_F(AuthenticationFlowTest, ALoginGoesOnOnceTheChallengeIsAnswered) {
  const int guest = PlayerOf(Start().flow.Login().Result());
  const auto player = std::make_shared<AnsweringPlayer>();
  Game game = Start({.AuthFlowCallbacks = player});
  AnswerWith(
      "qis.auth.securityChallenge",
      R"({"security_challenge_options":{"captcha":{"id":"c","label":"https://c.example/"}}})");
  // Still pending when it returns: the captcha prompt has been handed to the game, and the login
  // waits for its answer.
  const auto login = game.flow.Login();
  ASSERT_TRUE(player->captcha);
  // Lets the login continue. The queued challenge has been used up, so the service now answers as
  // usual and the stored guest is signed in.
  player->captcha->CompleteChallenge("s3cret-captcha");
  EXPECT_EQ(PlayerOf(login.Result()), guest);
}

TEST_F(AuthenticationFlowTest, NobodyElsesAccountIsChangedOrStored) {
  Game game = Start();
  const int guest = PlayerOf(game.flow.Login().Result());
  game.flow.Impersonate(
      {.Account = {.Id = Qdk::Services::Common::Pid(7)}, .Token = {.Token = "s3cret"}});
  // Counted after the impersonation has begun, so that the comparison below proves the refusals
  // were decided on the device.
  const std::size_t requests = http->Requests().size();
  for (const auto& refused :
       {game.flow.Attach(Network), game.flow.Attach(LoginCredentials{.Type = Network}),
        Command::UpdateEmail(game.context, {})}) {
    EXPECT_EQ(refused.Result().ErrorValue().LoginError, LoginError::Impersonating);
  }
  EXPECT_EQ(http->Requests().size(), requests);
  // The impersonated player 7 was never stored, so the next launch signs in the guest.
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), guest);
}

TEST_F(AuthenticationFlowTest, WhatIsDisposedSignsNobodyIn) {
  Game game = Start();
  // Someone has to be signed in first. Otherwise the logout would report `NotLoggedIn` rather than
  // `Preconditions`, and there would be no account to pass to `Login` below.
  game.flow.Login();
  const std::size_t requests = http->Requests().size();
  game.flow.Dispose();
  const LoginCredentials login{.Type = Network, .Secret = "s3cret"};
  for (const auto& refused :
       {game.flow.Login(), game.flow.LoginExisting(), game.flow.LoginNew(),
        game.flow.Login(*game.flow.Account()), game.flow.Login(Network, true),
        game.flow.Login(login, true), game.flow.Attach(Network), game.flow.Attach(login),
        game.flow.UpdateEmail(), game.flow.RecoverWithCredentials({}),
        MigrationFlow(game.context).RecoverAndMigrate(login)}) {
    EXPECT_EQ(refused.Result().ErrorValue().LoginError, LoginError::Preconditions);
  }
  EXPECT_EQ(game.flow.Logout().Result().ErrorValue(), LogoutError::Preconditions);
  // The refused logout leaves the stored account where it was.
  EXPECT_EQ(game.accounts->GetAccounts().size(), 1u);
  EXPECT_EQ(game.flow.VerifyAccount().Result().ErrorValue(), VerifyError::Preconditions);
  EXPECT_EQ(http->Requests().size(), requests);
}

TEST_F(AuthenticationFlowTest, TelemetryHearsHowEachVisitToANetworkEnded) {
  using Answer = Engine::LocalSocialLogin::Answer;
  const Game game = Start();
  LoginChannelTracked network(channels.front(), game.context->Tracking);
  network.Login();
  network.Logout();
  social_network->SetAnswer(Answer::Cancel);
  network.Login();
  social_network->SetAnswer(Answer::Fail);
  network.Login();
  // Four visits give eight lines, one when a visit begins and one when it ends. The failure is
  // matched by its beginning only.
  EXPECT_THAT(*told, testing::ElementsAre(
                         "facebook_auth connect submit 4", "facebook_auth connect success 5",
                         "facebook_auth logout submit 16", "facebook_auth logout success 17",
                         "facebook_auth connect submit 4", "facebook_auth connect cancel 4",
                         "facebook_auth connect submit 4",
                         testing::StartsWith("facebook_auth connect fail ")));
}

TEST_F(AuthenticationFlowTest, WithoutANetworkLoginThereIsNothingToAsk) {
  // Has to happen before `Start`, so that the game is built without any channel.
  channels.clear();
  Game game = Start();
  EXPECT_EQ(game.flow.Login(Network, true).Result().ErrorValue().LoginError,
            LoginError::ChannelNotConfigured);
  EXPECT_EQ(game.flow.LoginExisting().Result().ErrorValue().LoginError,
            LoginError::NoLoginAvailable);
  // `QorvelSso` doesn't depend on a channel: with none configured, it reports a missing login and
  // not a missing channel.
  EXPECT_EQ(game.flow.Login(AuthenticationMethod::QorvelSso, true).Result().ErrorValue().LoginError,
            LoginError::NoLoginAvailable);
  EXPECT_TRUE(http->Requests().empty());
}

TEST_F(AuthenticationFlowTest, APlayerWhoCancelsTheNetworksLoginIsAskedNoMore) {
  social_network->SetAnswer(Engine::LocalSocialLogin::Answer::Cancel);
  const auto cancelled = Start().flow.Login(Network, true).Result();
  EXPECT_EQ(cancelled.ErrorValue().LoginError, LoginError::SecuringCanceledLogin);
  EXPECT_EQ(cancelled.ErrorInfo()->Message(), "login Facebook canceled login");
  // A failure is reported differently from a cancellation, so that a game can tell a player who
  // changed their mind from a network in trouble.
  social_network->SetAnswer(Engine::LocalSocialLogin::Answer::Fail);
  EXPECT_EQ(Start().flow.Login(Network, true).Result().ErrorValue().LoginError,
            LoginError::ChannelFailedLogin);
}

TEST_F(AuthenticationFlowTest, LogsOutEvenWhenTheNetworkFails) {
  Game game = Start();
  ASSERT_TRUE(game.flow.Login(Network, true).Result().IsSuccessful());
  social_network->SetAnswer(Engine::LocalSocialLogin::Answer::Fail);
  EXPECT_TRUE(game.flow.Logout().Result().IsSuccessful());
  EXPECT_TRUE(game.accounts->GetAccounts().empty());
  // The network refused to log out, so it may still hold the old login. The channel must not hand
  // that login out without asking, or the next player would get the previous one's account.
  EXPECT_FALSE(channels[0]->LoginFrictionless().Result().IsSuccessful());
  // A new wrapper around the same network stands for the next launch, where the logout must still
  // be remembered.
  EXPECT_FALSE(Facebook::FacebookWrapper(social_network).IsLoggedIn()) << "in the next launch";

  // Whoever comes next is asked again.
  social_network->SetAnswer(Engine::LocalSocialLogin::Answer::Agree);
  EXPECT_TRUE(game.flow.Login(Network, true).Result().IsSuccessful());
  EXPECT_EQ(social_network->Requests().back(), "Login email");
  EXPECT_TRUE(channels[0]->LoginFrictionless().Result().IsSuccessful());
  // One request for each of the two logins with a prompt. The calls to `LoginFrictionless` added
  // none.
  EXPECT_EQ(std::ranges::count(social_network->Requests(), "Login email"), 2);
}

TEST_F(AuthenticationFlowTest, NobodyIsSignedInWithALoginThatHasFailedForAnother) {
  next_answers.push_back(Task<HttpResponse>::Done({.error = "Cannot connect"}));
  EXPECT_FALSE(Start().flow.Login(Network, true).Result().IsSuccessful());
  // The network had logged the player in before the request to the service failed. It is logged
  // out again, so the next person on this device doesn't inherit that login.
  EXPECT_FALSE(social_network->IsLoggedIn());
}

TEST_F(AuthenticationFlowTest, LoginsWaitUntilTheSocialNetworkIsReady) {
  struct SlowNetwork : Facebook::FacebookWrapper {
    using FacebookWrapper::FacebookWrapper;
    Task<> Init(std::string) override {
      // Counts the starts, so that the test can show that two waiting logins share one.
      ++starts;
      return ready.Task();
    }
    int starts = 0;
    Engine::TaskCompletionSource<void> ready;
  };
  const auto network = std::make_shared<SlowNetwork>(social_network);
  Facebook::LoginChannelFacebook channel(std::make_shared<Facebook::FacebookWrapper>(network), {});
  const Task<LoginChannelBase::Credentials> logins[] = {channel.Login(), channel.Login()};
  // Both logins have been called but neither may reach the network before its start is complete.
  EXPECT_TRUE(social_network->Requests().empty());
  network->ready.SetResult();
  for (const auto& login : logins) EXPECT_TRUE(login.Result().IsSuccessful());
  EXPECT_EQ(network->starts, 1);
}

TEST_F(AuthenticationFlowTest, OnlyADeviceWithASocialNetworkSignsAnybodyInThere) {
  const Engine::TemporaryDataFolder data;
  Engine::Configuration configuration{""};
  const Engine::MakeCurrent<Engine::Configuration> current(configuration);
  // The argument serves just to name the package type to register. The rest is the same for both,
  // so a different result comes from the package.
  const auto login = [](auto package) {
    Core::Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Core::QdkDependencyCoreUtilEngine>();
    builder.Register<decltype(package)>();
    const auto services = builder.Build();
    return services.template Get<LoginChannels>()->at(0)->Login().Result().IsSuccessful();
  };
  EXPECT_FALSE(login(QdkDependencyAuthenticationFacebook()));
  EXPECT_TRUE(login(QdkDependencyAuthenticationFacebookEngine()));
}

TEST_F(AuthenticationFlowTest, AnAccountThatIsFoundWithoutAskingIsThePlayersChoice) {
  const int mira = world->AddPlayer("local-token");
  // Logs the network in before the game starts, which gives the search something to find without a
  // prompt.
  social_network->Init({});
  social_network->Login({});
  auto choice = FrictionlessRecoveryChoice::RecoverOrCreateAttached;
  AuthenticationFlowSettings settings;
  // Captures `choice` by reference, so changing the variable later also changes the answer of
  // games started with a copy of these settings.
  settings.HandleFrictionlessRecovery = [&](AuthenticationMethod method) {
    EXPECT_EQ(method, Network);
    return Task<FrictionlessRecoveryChoice>::Done(choice);
  };
  EXPECT_EQ(PlayerOf(Start(settings).flow.LoginNew(true).Result()), mira);
  choice = FrictionlessRecoveryChoice::Cancel;
  // When the player declines, `LoginNew` creates a new account instead of using Mira's, although
  // hers was found and is stored on the device by now.
  EXPECT_NE(PlayerOf(Start(settings).flow.LoginNew(true).Result()), mira);
  social_network->Logout();
  EXPECT_NE(PlayerOf(Start(settings).flow.LoginNew(true).Result()), mira);
}

TEST_F(AuthenticationFlowTest, APauseKeepsTheKeyThatAFullDiskHadNoRoomFor) {
  const Engine::TemporaryDataFolder data;
  const auto key = data.Path() / "device.key";
  Core::Qdk::Builder builder({"5000001", "1.0"});
  builder.Register<QdkDependencyAuthentication>();
  const Core::Qdk services = builder.Build();
  {
    const Testing::ConsoleTexts console;
    // Leaves no room on the disk until the end of this block, so the key for the new secret can't
    // be written when it is first needed.
    const Testing::FullDisk full(0);
    services.Get<SecretPreferences>()->Set("account", "s3cret");
  }
  // Makes sure that the key really is missing, so that its existence below can only come from the
  // pause.
  ASSERT_FALSE(std::filesystem::exists(key));
  services.Get<Core::Util::ApplicationLifecycle>()->Pause(true);
  EXPECT_TRUE(std::filesystem::exists(key));
}

}  // namespace
}  // namespace Qorvel::Authentication
