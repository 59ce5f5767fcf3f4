/*
 * Runs whole games in processes of their own, in step with servers that stay in the test's
 * process. In each beat, BeginBeat sends a ToGame over a ProcessLine, the PlayedGame at the other
 * end plays 200 ms with it, and EndBeat reads the FromGame it answers with. Bytes for the game
 * server and web requests travel in these messages, and what the servers say to them reaches the
 * game with a later beat. BeginBeat and EndBeat have to alternate, since the game answers each
 * message once.
 */
#pragma once

#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <tuple>
#include <unistd.h>
#include <utility>
#include <vector>

#include "app/auto_play.h"
#include "app/connections.h"
#include "app/game.h"
#include "app/veteran.h"
#include "backend/servers/backend.h"
#include "engine/runtime/workers.h"
#include "engine/stage/touch/tap.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/duel/game_manager.h"
#include "game/protocol/connection/fake_servers_fixture.h"
#include "game/protocol/connection/msg_pack_parser.h"
#include "game/protocol/messages/message_codec.h"
#include "game/systems/challenge_system.h"
#include "game/systems/friends_system.h"
#include "testing/stepped_loop.h"

namespace Glintara {

/// All games and their servers go on by this time at once. What they say to each other needs as
/// long.
constexpr std::chrono::milliseconds Beat{200};

/// What the servers and the test tell a game before each beat.
struct ToGame {
  static constexpr int Command = 1;

  struct WebAnswer {
    int Status = 0;
    // Two entries for each header, so the length is even: {"Accept", "text/plain"} is one header.
    // Readers take the entry after each name unchecked.
    std::vector<std::string> Headers;  // names and values
    std::string Body;
    std::string Error;

    static void Members(auto& r, auto&& member) {
      member("Status", r.Status);
      member("Headers", r.Headers);
      member("Body", r.Body);
      member("Error", r.Error);
    }
  };

  std::string Bytes;  // from the game server
  bool IsCut = false;
  std::vector<WebAnswer> Answers;
  bool IsInBackground = false;
  bool WantsToLeave = false;     // whatever the player does
  bool IsWithFriend = false;     // in the lobby, the player only waits for a friend
  std::int64_t FriendToAsk = 0;  // and challenges this one, if any

  // Lists the fields for the codec, for writing as for reading. A field that is missing here
  // doesn't get to the other process.
  static void Members(auto& r, auto&& member) {
    member("Bytes", r.Bytes);
    member("IsCut", r.IsCut);
    member("Answers", r.Answers);
    member("IsInBackground", r.IsInBackground);
    member("WantsToLeave", r.WantsToLeave);
    member("IsWithFriend", r.IsWithFriend);
    member("FriendToAsk", r.FriendToAsk);
  }
};

/// What a game answers after the beat.
struct FromGame {
  static constexpr int Command = 2;

  struct WebRequest {
    std::string Method;
    std::string Url;
    std::vector<std::string> Headers;  // names and values
    std::string Body;

    static void Members(auto& r, auto&& member) {
      member("Method", r.Method);
      member("Url", r.Url);
      member("Headers", r.Headers);
      member("Body", r.Body);
    }
  };

  bool IsNewConnection = false;
  std::string Bytes;  // to the game server
  std::vector<WebRequest> Requests;
  std::string Scene;
  std::string Popup;  // the one on top
  bool IsConnectionLost = false;
  int Duels = 0;  // that have ended
  int News = 0;   // changes whenever the player gets on

  static void Members(auto& r, auto&& member) {
    member("IsNewConnection", r.IsNewConnection);
    member("Bytes", r.Bytes);
    member("Requests", r.Requests);
    member("Scene", r.Scene);
    member("Popup", r.Popup);
    member("IsConnectionLost", r.IsConnectionLost);
    member("Duels", r.Duels);
    member("News", r.News);
  }
};

/// One end of the line between a game's process and that of the servers.
class ProcessLine {
 public:
  explicit ProcessLine(int socket) : _socket(socket) {}
  ~ProcessLine() { close(_socket); }
  // The line owns its socket, which a copy would close a second time.
  ProcessLine(const ProcessLine&) = delete;

  template <class T>
  void Write(const T& message) const {
    const std::string frame =
        Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(message));
    // One send may take only a part: of 100000 bytes perhaps 65536, and the next round sends the
    // other 34464.
    for (std::size_t sent = 0; sent < frame.size();) {
      // Without this flag, writing to a game that has crashed would raise SIGPIPE and end the test
      // as well.
      const auto size = send(_socket, frame.data() + sent, frame.size() - sent, MSG_NOSIGNAL);
      if (size <= 0) return;  // the other end will be missed when it has to answer
      sent += static_cast<std::size_t>(size);
    }
  }

  /// None when the other process has ended.
  template <class T>
  std::optional<T> Read() {
    while (true) {
      // Looks at what is already here before it waits, as one recv can bring the end of one
      // message and the start of the next.
      if (const auto message = _received.GetMessage()) {
        return Network::Socket::ReadMessage<T>(*message);
      }
      // Longer messages take several rounds: one of 150000 bytes needs at least three.
      char bytes[65536];
      const auto size = recv(_socket, bytes, sizeof bytes, 0);
      if (size <= 0) return {};
      _received.Add({bytes, static_cast<std::size_t>(size)});
    }
  }

 private:
  const int _socket;
  Qtr::Network::MsgPackParser _received{1 << 28};
};

/// The whole game, played by itself, with servers in another process.
class PlayedGame {
 public:
  PlayedGame(const std::string& player, const std::string& settings, Engine::Seconds time)
      : _configuration("social.player = " + player) {
    _configuration.Complete(Engine::Configuration(settings));
    // Brings the new clock to the time of the servers before the game is made, so a game that
    // starts late doesn't begin in their past.
    _main.clock.Advance(time);
    _servers.OnBytes([this](const std::string& bytes) {
      // Comes before the bytes are added, or the first ones of a new connection would be dropped
      // with those of the old.
      NoteConnection();
      _told.Bytes += bytes;
    });
    _game.emplace(_main.loop, _screen);
    _game->drawing.SetWatched(false);
    _login = BeginAsVeteran();
  }

  // Plays one beat. The news is handed over first, so the frames that follow can already react to
  // it.
  FromGame GoOn(const ToGame& news) {
    _web->Answer(news.Answers);
    if (!news.Bytes.empty()) _servers.Send(news.Bytes);
    // Cut after the last bytes are delivered, so the game still hears what was said before the
    // end.
    if (news.IsCut) _servers.Cut();
    // Pauses or resumes only when the wish has changed since the last beat.
    if (news.IsInBackground != std::exchange(_is_in_background, news.IsInBackground)) {
      _is_in_background ? _game->Pause() : _game->Resume();
    }
    if (_is_in_background) {
      // No frames run in the background, but time goes on as it does for the servers.
      _main.clock.Advance(Beat);
    } else {
      Behave(news);
      // Two frames of 100 ms make up the beat.
      for (int frame = 0; frame < 2; ++frame) _main.Frame(Beat / 2);
    }
    return Tell();
  }

 private:
  // Takes the game's web requests and leaves their tasks open until the servers' answers come with
  // a later beat. Requests and answers carry no number: the first answer belongs to the oldest
  // request still waiting, so both sides have to keep the order.
  class Web final : public Engine::Http {
   public:
    Engine::HttpCall Send(Engine::HttpRequest request) override {
      FromGame::WebRequest& asked = requests.emplace_back();
      asked.Method = std::move(request.method);
      asked.Url = std::move(request.url);
      asked.Body = std::move(request.body);
      for (auto& [name, value] : request.headers) {
        asked.Headers.push_back(std::move(name));
        asked.Headers.push_back(std::move(value));
      }
      return {_waiting.emplace_back().Task(), std::make_shared<Engine::HttpCall::Progress>(), {}};
    }

    void Answer(const std::vector<ToGame::WebAnswer>& answers) {
      for (const auto& [status, headers, body, error] : answers) {
        Engine::HttpResponse response{
            .status = status, .headers = {}, .body = body, .error = error};
        for (std::size_t i = 0; i < headers.size(); i += 2) {
          response.headers[headers[i]] = headers[i + 1];
        }
        const auto asked = _waiting.front();
        // Removed before the result is set, so the queue is in order should the result lead to
        // another request at once.
        _waiting.pop_front();
        asked.SetResult(std::move(response));
      }
    }

    std::vector<FromGame::WebRequest> requests;

   private:
    std::deque<Engine::TaskCompletionSource<Engine::HttpResponse>> _waiting;
  };

  // Notices a new connection by the number of attempts. When it goes from 1 to 2, the bytes
  // gathered so far were meant for the first connection and are dropped.
  void NoteConnection() {
    if (_servers.Attempts().size() == std::exchange(_attempts, _servers.Attempts().size())) return;
    _told.IsNewConnection = true;
    _told.Bytes.clear();
  }

  static const Engine::Object& Scene() { return Engine::Stage::Current().ActiveScene(); }
  static const std::string& SceneName() {
    return Qtr::Systems::SceneLoading::SceneLoadingSystem::Current().CurrentSceneName();
  }
  // Does nothing when the view is missing or hidden, so Behave can try buttons without knowing
  // what is shown.
  static void Tap(const Engine::Object& view, const char* path) {
    const auto* found = view.Child(path);
    if (found && found->IsShown()) Engine::Tap(*found);
  }

  void Behave(const ToGame& news) {
    const auto popup = Qtr::Popups::PopupSystem::Current().CurrentPopup();
    if (news.WantsToLeave) {
      if (popup) {
        for (const char* button : {"Decline", "Close"}) Tap(popup->Owner(), button);
      } else {
        for (const char* button : {"Exit", "MenuButton"}) Tap(Scene(), button);
        // The menu needs time to open. Half a second is more than two beats, so the scene is
        // looked up when the tap is due, not now.
        _leaving = Engine::Tween::After(Engine::Seconds(0.5), [] { Tap(Scene(), "Menu/Leave"); });
      }
    }
    if (!popup && SceneName() == "LoginScene") Tap(Scene(), "Facebook");  // when a login has failed
    const bool waits_for_friend = news.IsWithFriend && !popup && SceneName() == "LobbyScene";
    if (waits_for_friend) {
      // Without this, the automatic player would go on tapping in the lobby. It's made again as
      // soon as a popup opens, another scene is shown or the wait is over.
      _player.reset();
    } else if (!_player) {
      _player.emplace(_main.loop);
    }
    // The wish lasts for one beat. If the player isn't waiting in the lobby then, or a popup is
    // open, no challenge is sent and the test has to ask again.
    if (waits_for_friend && news.FriendToAsk != 0) {
      Systems::FriendsSystem::Current().Initialize();
      Systems::ChallengeSystem::Current().SendChallengeRequest(news.FriendToAsk);
    }
  }

  FromGame Tell() {
    // Also notes a connection over which the game hasn't said anything yet.
    NoteConnection();
    // Leaves an empty message behind, in which the next beat gathers its bytes.
    FromGame told = std::exchange(_told, {});
    told.Requests = std::exchange(_web->requests, {});
    told.Scene = SceneName();
    if (const auto popup = Qtr::Popups::PopupSystem::Current().CurrentPopup()) {
      told.Popup = popup->Owner().Name();
    }
    const auto* lost = told.Scene == "GameScene" ? Scene().Child("ConnectionLost") : nullptr;
    told.IsConnectionLost = lost && lost->IsShown();
    const auto& match = Data::GameManager::Current().Data();
    const auto state = std::tuple(told.Scene, match.CurrentTurn, match.IsTurnStarted, match.Scores);
    // Compared with the old state before that is replaced below. Only the arrival at GameEndScene
    // counts, so staying there for ten beats is still one duel.
    if (std::get<0>(_state) != told.Scene) _duels += told.Scene == "GameEndScene";
    // Goes up by one when scene, turn or scores differ from the last beat, as when turn 4 becomes
    // turn 5. An unchanged number over many beats means that the player is stuck or waiting.
    if (std::exchange(_state, state) != state) ++_news;
    told.Duels = _duels;
    told.News = _news;
    return told;
  }

  // The order of these members matters. Configuration, web and connections are made before the
  // game that uses them, and the handles and the automatic player come after it, so they are gone
  // before the game is.
  const Engine::Workers _no_threads{0};
  Testing::SteppedLoop _main;
  Engine::Configuration _configuration;
  const Engine::MakeCurrent<Engine::Configuration> _current_configuration{_configuration};
  const std::shared_ptr<Web> _web = std::make_shared<Web>();
  Qtr::Network::FakeServers _servers;
  Connections _connections{_web, {&_servers, [](auto*) {}}};
  const Engine::MakeCurrent<Connections> _current_connections{_connections};
  Engine::Screen _screen = Engine::Screen::InMemory(270, 480);
  std::optional<Game> _game;
  Engine::Handle _login;
  std::optional<AutoPlay> _player;
  Engine::Handle _leaving;
  std::size_t _attempts = 0;
  bool _is_in_background = false;
  FromGame _told;
  std::tuple<std::string, int, bool, std::array<int, 2>> _state;
  int _duels = 0;
  int _news = 0;
};

/// A whole game in a process of its own, whose time passes with that of the servers. It can be
/// killed, and starts again with what it has kept.
class GameProcess {
 public:
  /// `player` is their name at the social network.
  GameProcess(Servers::Backend& backend, const Engine::Clock& clock, std::string player,
              std::string settings)
      : _backend(backend),
        _clock(clock),
        _player(std::move(player)),
        _settings(std::move(settings)) {
    Start();
  }
  ~GameProcess() { Kill(); }
  GameProcess(const GameProcess&) = delete;

  // SIGKILL can't be caught, so the game gets no chance to save or to say goodbye. Waiting for the
  // process makes sure that it's gone before another one uses its folder.
  void Kill() {
    kill(_process, SIGKILL);
    waitpid(_process, nullptr, 0);
    // The servers lose the connection along with the game.
    _wire.reset();
  }
  void Start() {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) std::abort();
    _process = fork();
    // The child stays in Run until it ends, so what follows is done by the test alone.
    if (_process == 0) Run(ends[1]);
    // If the test kept this end open too, a crashed game wouldn't close the line, and Read would
    // wait forever.
    close(ends[1]);
    _line.emplace(ends[0]);
    // Answers and wishes meant for the game before are dropped. Only the wait for a friend
    // outlasts a restart.
    _next = {.IsWithFriend = _next.IsWithFriend};
  }

  /// The game begins its next beat, while others do the same.
  void BeginBeat() {
    if (_wire) {
      _next.Bytes = _wire->Take();
      _next.IsCut = !_wire->IsOpen();
      // Forgotten once the cut is passed on, so the game is told of it once.
      if (_next.IsCut) _wire.reset();
    }
    _line->Write(_next);
    // What counts for one beat is cleared after it's sent. IsInBackground and IsWithFriend stay
    // until the test changes them.
    _next.Bytes.clear();
    _next.IsCut = _next.WantsToLeave = false;
    _next.Answers.clear();
    _next.FriendToAsk = 0;
  }

  /// False when the game has crashed.
  bool EndBeat() {
    // Waits until the game has finished its beat. Other games that have begun theirs play in the
    // meantime.
    auto told = _line->Read<FromGame>();
    if (!told) return false;
    _seen = *std::move(told);
    // Comes before the bytes are sent, as those that arrive with a new connection belong to it.
    if (_seen.IsNewConnection) _wire = _backend.Connect();
    // The wish to lose a request is used up only when there are bytes and a wire to carry them, so
    // it waits through silent beats. It then swallows all bytes of that one beat.
    if (_wire && !_seen.Bytes.empty() && !std::exchange(_loses_request, false)) {
      _wire->Send(_seen.Bytes);
    }
    // Answered in the order they were asked, which is how the game matches them. The answers wait
    // in _next for the next beat.
    for (auto& request : _seen.Requests) Answer(std::move(request));
    return true;
  }

  /// The game server doesn't hear what the game says next.
  void LoseRequest() { _loses_request = true; }

  const FromGame& Seen() const { return _seen; }
  /// What the player does from the next beat on.
  ToGame& Next() { return _next; }

 private:
  [[noreturn]] void Run(int line) const {
    prctl(PR_SET_PDEATHSIG, SIGKILL);  // whatever happens to the test
    // Set before the game is made, as its store opens a file there.
    Engine::SetDataFolder(_folder.Path());
    ProcessLine servers(line);
    PlayedGame game(_player, _settings, _clock.RealTime());
    while (const auto news = servers.Read<ToGame>()) servers.Write(game.GoOn(*news));
    // Ends the child without the exit handlers and static destructors it has copied from the test.
    _exit(0);
  }

  void Answer(FromGame::WebRequest asked) {
    Engine::HttpRequest request{.method = std::move(asked.Method),
                                .url = std::move(asked.Url),
                                .headers = {},
                                .body = std::move(asked.Body)};
    for (std::size_t i = 0; i < asked.Headers.size(); i += 2) {
      request.headers.emplace_back(asked.Headers[i], asked.Headers[i + 1]);
    }
    const Engine::HttpResponse response = _backend.Answer(std::move(request));
    ToGame::WebAnswer& answer = _next.Answers.emplace_back();
    answer.Status = response.status;
    answer.Body = response.body;
    answer.Error = response.error;
    for (const auto& [name, value] : response.headers) {
      answer.Headers.push_back(name);
      answer.Headers.push_back(value);
    }
  }

  Servers::Backend& _backend;
  const Engine::Clock& _clock;
  const std::string _player;
  const std::string _settings;
  // Belongs to the test's side and not to the process, so it's still there after Kill and the next
  // Start finds what the game has kept.
  const Engine::TemporaryFolder _folder;
  pid_t _process = 0;
  std::optional<ProcessLine> _line;
  std::unique_ptr<Servers::Wire> _wire;
  bool _loses_request = false;
  ToGame _next;
  FromGame _seen;
};

}  // namespace Glintara
