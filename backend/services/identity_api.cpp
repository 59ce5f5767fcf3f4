/*
 * Signs devices in and ties players to accounts on the social network. The routes built in `AddTo`
 * first check the app's id, then, where a person is needed, `WithPerson` finds that person by the
 * token in the body. Creating, recovering, refreshing and attaching all end in `SignIn`, which
 * issues an identity token and, for a new install, credentials too. Later `Refresh` accepts those
 * credentials in place of a social login.
 */
#include "backend/services/identity_api.h"

#include <utility>

#include "backend/settings/client_settings.h"
#include "core/values/crypto_util.h"
#include "services/accounts/identity/account.h"
#include "services/accounts/identity/identity_replies.h"
#include "services/accounts/identity/identity_requests.h"

namespace Glintara::Servers {

using namespace Qorvel::Qdk::Services::Identity;
using Engine::HttpResponse;
using Qorvel::AsText;
using Qorvel::Core::Util::CryptoUtil::ComputeSHA256Hash;
using Qorvel::Qdk::Services::Common::Pid;
using Qorvel::Qdk::Services::Common::Qid;

namespace {

// Added to a player's id, this gives the id of the person's account: player 5 becomes 9000005.
constexpr int FirstPersonId = 9000000;
constexpr int FirstInstall = 70001;
constexpr int SocialNetwork = 1;

/// Every answer with an account has this form.
template <class Data>
struct Success {
  // Only refers to the data, so the answer has to be written out while the caller's object still
  // lives, as `Succeed` does.
  const Data& data;

  static void Members(auto& r, auto&& member) {
    member("success", true);
    member("http_code", 200);
    member("status_code", 0);
    member("data", r.data);
  }
};

Engine::UtcTime ToUtcTime(std::int64_t seconds) {
  return Engine::UtcTime(std::chrono::seconds(seconds));
}

template <class Data>
HttpResponse Succeed(const Data& data) {
  return Json(200, Success<Data>{data});
}

// The status goes out twice, as the HTTP status and inside the body, and `Refuse` fills both from
// the same number.
struct Refusal {
  int Status;
  const char* Category;
  const char* Message;
  std::optional<AttachConflictDetails> Detail;

  struct Error {
    const Refusal& refusal;

    static void Members(auto& r, auto&& member) {
      member("code", r.refusal.Status);
      // Wrapped as a view so that the visitor gets text and not a bare pointer.
      member("category", std::string_view(r.refusal.Category));
      member("message", std::string_view(r.refusal.Message));
      member("detail", r.refusal.Detail);
    }
  };
  static void Members(auto& r, auto&& member) {
    member("success", false);
    member("http_code", r.Status);
    member("status_code", 1);
    member("error_data", Error{r});
  }
};

HttpResponse Refuse(int status, const char* category, const char* message,
                    std::optional<AttachConflictDetails> detail = {}) {
  return Json(status, Refusal{status, category, message, std::move(detail)});
}

HttpResponse RefuseBody() {
  return Refuse(400, "qis.request.malformed", "The request can't be read");
}
HttpResponse RefuseSocialToken() {
  return Refuse(401, "qis.auth.invalidExtToken", "The social network doesn't know this token");
}
HttpResponse RefuseUnknown() {
  return Refuse(404, "qis.account.accountNotFound", "No such account");
}

/// What the answer says of an account with a social login.
struct PersonAnswer {
  Qid Id;
  std::string Name;

  struct Facebook {
    const std::string& name;

    static void Members(auto& r, auto&& member) {
      member("connected", true);
      member("verified", true);
      member("name", r.name);
    }
  };
  static void Members(auto& r, auto&& member) {
    member("id", r.Id, AsText);
    member("facebook", Facebook{r.Name});
  }
};

struct AccountAnswer {
  std::optional<InstallCredentials> Install;
  GameAccount Account;
  std::optional<QisToken> Token;
  std::optional<PersonAnswer> UserAccount;

  // Fills in what follows from the player alone; `Install` and `Token` stay empty until `SignIn`
  // sets them. A guest has no social id, and so gets neither a login entry nor a user account.
  explicit AccountAnswer(const Player& player)
      : Account{.AppId = ClientSettings::AppId,
                .PlayerId = Pid(IdentityApi::FirstAccount + player.Id),
                .Active = true} {
    if (!player.SocialId) return;
    const Qid person(FirstPersonId + player.Id);
    Account.Logins.push_back({SocialNetwork, person});
    UserAccount = PersonAnswer{person, Person::WithId(*player.SocialId).Name};
  }

  static void Members(auto& r, auto&& member) {
    member("install_credentials", r.Install);
    member("game_account", r.Account);
    member("qis_token", r.Token);
    member("user_account", r.UserAccount);
  }
};

struct ExistsAnswer {
  bool exists;

  static void Members(auto& r, auto&& member) { member("game_account_exists", r.exists); }
};

/// With these headers the client knows that its session is over.
HttpResponse SessionEnded(HttpResponse refusal) {
  // The status alone wouldn't do, as other refusals share it; the client goes by these headers.
  refusal.headers["ERROR-CATEGORY"] = "pbr.auth.Expired";
  refusal.headers["ERROR-MESSAGE"] = "Sign in again";
  return refusal;
}

/// For requests that have to name somebody on the social network.
Router::Handler WithPerson(std::function<HttpResponse(const WebCall&, const Person&)> handler) {
  // A body that can't be read gives 400. A missing login, one of another type, and a token that
  // belongs to nobody all give 401, and the handler doesn't run.
  return [handler = std::move(handler)](const WebCall& call) {
    const auto request = call.Body<AccountRequest>();
    if (!request) return RefuseBody();
    std::optional<Person> person;
    if (request->Login && request->Login->Type == AuthenticationMethod::Facebook) {
      person = FindPerson(request->Login->Secret.value_or(""));
    }
    return person ? handler(call, *person) : RefuseSocialToken();
  };
}

}  // namespace

void IdentityApi::AddTo(Router& router) {
  const auto on = [&](const char* method, const char* path, Router::Handler handler) {
    router.On(method, std::string("/qis/v2/app/*/") + path, [handler](const WebCall& call) {
      // `parts[0]` is what stood in place of the star. Each route is checked here, so the handlers
      // needn't look at the app's id.
      if (call.parts[0] == std::to_string(ClientSettings::AppId)) return handler(call);
      return Refuse(400, "qis.request.invalidAppId", "No such app");
    });
  };
  const auto create_with_login = WithPerson(
      [this](const WebCall&, const Person& person) { return SignIn(FindOrAdd(person), true); });
  on("POST", "account/create", [this, create_with_login](const WebCall& call) {
    const auto request = call.Body<AccountRequest>();
    // A readable body without a login asks for a guest. An unreadable one isn't a guest's: it goes
    // on to `create_with_login`, which reads it again and refuses it with 400.
    const bool is_guest = request && !request->Login;
    return is_guest ? SignIn(_world.players.AddGuest(_world.Now()), true) : create_with_login(call);
  });
  // Both paths sign in with the credentials of an install, so they share one handler.
  for (const char* path : {"token/refresh/v2", "account/recover_with_credentials"}) {
    on("POST", path, [this](const WebCall& call) { return Refresh(call); });
  }
  on("PUT", "account/game_account/exists", WithPerson([this](const WebCall&, const Person& person) {
       return Succeed(ExistsAnswer{_world.players.FindSocial(person.Id).has_value()});
     }));
  // Unlike creating, recovering adds no player: a person without one gets 404. The device counts
  // as a new install and receives credentials of its own.
  on("POST", "account/recover", WithPerson([this](const WebCall&, const Person& person) {
       const auto player = _world.players.FindSocial(person.Id);
       return player ? SignIn(*player, true) : RefuseUnknown();
     }));
  // The person comes from the body, the player from the token in the header. `WithPerson` runs
  // first, so an unknown social token gives 401 even when the session is over as well.
  on("PUT", "account/attach", WithPerson([this](const WebCall& call, const Person& person) {
       const auto player = FindPlayer(call);
       if (player) return Attach(_world.players.Get(*player), person);
       return SessionEnded(Refuse(403, "qis.token.invalid", "Sign in again"));
     }));
  // Describes the account without signing in: the answer has no token and no credentials.
  on("PUT", "account/info", WithPerson([this](const WebCall&, const Person& person) {
       const auto player = _world.players.FindSocial(person.Id);
       return player ? Succeed(AccountAnswer(*player)) : RefuseUnknown();
     }));
}

std::optional<int> IdentityApi::FindPlayer(const WebCall& call) {
  return _world.tokens.OwnerOf(TokenKind::Identity, call.Token("token "), _world.Now());
}

HttpResponse IdentityApi::RefuseSession() {
  return SessionEnded(Json(403, "{}"));
}

// Changes the caller's player as well as the stored one, so that a `SignIn` right after it already
// answers with the social login.
void IdentityApi::Connect(Player& player, const Person& person) {
  player.SocialId = person.Id;
  player.Name = person.Name;
  _world.players.Save(player);
}

// A repeated request finds the player whom the first one has added.
Player IdentityApi::FindOrAdd(const Person& person) {
  if (auto player = _world.players.FindSocial(person.Id)) return *std::move(player);
  Player player = _world.players.AddGuest(_world.Now());
  Connect(player, person);
  return player;
}

// The device's own key is enough to sign in. The token beside it may have expired long ago.
HttpResponse IdentityApi::Refresh(const WebCall& call) {
  const auto request = call.Body<RefreshRequest>();
  if (!request) return RefuseBody();
  const auto& [id, secret] = request->InstallCredentials;
  // Asked separately so that the client can tell an install that doesn't exist, 404, from a wrong
  // secret, 401.
  if (!_world.database.Get<int>("SELECT 1 FROM install WHERE id = ?", id)) return RefuseUnknown();
  const auto player =
      _world.database.Get<int>("SELECT user_uid FROM install WHERE id = ? AND secret_hash = ?", id,
                               ComputeSHA256Hash(secret));
  // The install stays as it is: with `false` no new credentials are made, and the device goes on
  // using its old ones.
  if (player) return SignIn(_world.players.Get(*player), false);
  return Refuse(401, "qis.auth.invalidAccountCredentials", "These credentials are wrong");
}

HttpResponse IdentityApi::Attach(Player player, const Person& person) {
  const auto owner = _world.players.FindSocial(person.Id);
  // A login that is already this player's own passes both checks, so a repeated request succeeds
  // again. If it belongs to somebody else, the answer names that account, and nothing is changed.
  if (owner && owner->Id != player.Id) {
    return Refuse(409, "qis.account.extLoginAttachedToDifferentAccount",
                  "This login belongs to another account",
                  AttachConflictDetails{Pid(FirstAccount + owner->Id)});
  }
  // A player keeps the first login: another person's can't replace it.
  if (player.SocialId && player.SocialId != person.Id) {
    return Refuse(409, "qis.userAccount.facebookAlreadyAttached",
                  "This account has another login already");
  }
  Connect(player, person);
  return SignIn(player, false);
}

HttpResponse IdentityApi::SignIn(const Player& player, bool is_new_install) {
  AccountAnswer answer(player);
  if (is_new_install) {
    const auto last = _world.database.Get<std::int64_t>("SELECT max(id) FROM install");
    // Ids go up by one from the highest in the table: after 70005 comes 70006, and an empty table
    // starts at 70001. Reading the highest id and inserting the next are two steps, so no other
    // insert may come between them.
    answer.Install = InstallCredentials{last ? *last + 1 : FirstInstall, NewSecret()};
    // This answer is the only one to carry the secret in plain form; afterwards just its hash is
    // left to compare with.
    _world.database.Run("INSERT INTO install VALUES (?, ?, ?)", answer.Install->Identifier,
                        player.Id, ComputeSHA256Hash(answer.Install->Secret));
  }
  // Each sign-in gives a token, also when the install is an old one, and its times come in
  // seconds.
  const auto [token, issued_at, expires_at] = _world.tokens.GiveIdentity(player.Id, _world.Now());
  answer.Token = QisToken{
      .Token = token, .IssuedAt = ToUtcTime(issued_at), .ExpiresAt = ToUtcTime(expires_at)};
  if (player.SocialId) answer.Token->AuthenticationContexts = {AuthenticationMethod::Facebook};
  return Succeed(answer);
}

}  // namespace Glintara::Servers
