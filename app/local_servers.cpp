#include "app/local_servers.h"

#include <chrono>
#include <exception>
#include <fcntl.h>
#include <future>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

#include "engine/network/http_client.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara::LocalServers {

using namespace std::chrono_literals;
using Servers::ClientSettings::Notice;

namespace {

/// Another program may use the port by now. Its certificate isn't that of our servers.
bool IsReachable(Engine::HttpClient& web, int port) {
  const auto call = web.Send(
      {.url = "https://localhost:" + std::to_string(port) + "/", .timeout = Engine::Seconds(2)});
  while (!call.Response().IsCompleted()) std::this_thread::sleep_for(1ms);
  return call.Response().Result().status == 200;
}

/// Starts the program with the servers. The result is its exit code, once it has ended.
std::shared_future<int> Launch() {
  std::promise<int> end;
  const std::string program =
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "backend";
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  // In a session of its own, since other games may still need the servers when this game is stopped
  // from its terminal.
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
  pid_t process = 0;
  const char* const arguments[] = {program.c_str(), nullptr};
  const int error = posix_spawn(&process, program.c_str(), &files, &attributes,
                                const_cast<char* const*>(arguments), environ);
  posix_spawn_file_actions_destroy(&files);
  posix_spawnattr_destroy(&attributes);
  std::shared_future<int> ended = end.get_future();
  if (error != 0) {
    Engine::Console::Error("Can't start " + program);
    end.set_value(error);
    return ended;
  }
  std::thread([process, end = std::move(end)]() mutable {
    int status = 0;
    waitpid(process, &status, 0);
    end.set_value(status);
  }).detach();
  return ended;
}

/// Where the servers can't write to their folder, as on a full disk, they can't leave a reason
/// there, either.
std::string TroubleWith(const std::filesystem::path& folder) {
  try {
    Notice::Read(folder).Write(folder);
    return "";
  } catch (const std::exception& error) {
    return error.what();
  }
}

}  // namespace

void Start() {
  Launch();
}

News StartAndWait(const std::filesystem::path& folder) {
  const auto ended = Launch();
  const auto has_failed = [&] {
    return ended.wait_for(0s) == std::future_status::ready && ended.get() != 0;
  };
  Engine::HttpClient web(folder / "certificate.pem");
  const auto is_reachable = [&] { return IsReachable(web, Notice::Read(folder).Port); };
  const Engine::Clock& clock = Engine::Clock::Current();
  const Engine::Seconds end = clock.RealTime() + 10s;  // the window can't answer meanwhile
  while (clock.RealTime() < end && !has_failed() && !is_reachable()) {
    std::this_thread::sleep_for(20ms);
  }
  News news{.settings = Servers::ClientSettings::Text(folder),
            .notice = Notice::Read(folder),
            .folder = folder};
  const std::string& reason = news.notice.Trouble;
  if (has_failed()) news.trouble = reason.empty() ? TroubleWith(folder) : reason;
  return news;
}

Keeper::Keeper(Qorvel::Core::Net::NetStatus& online, const News& last,
               const std::function<void()>& start) {
  _keeping += online.OnConnectionUpdated([&online, start] {
    if (!online.IsOnline()) start();
  });
  _keeping += Network::GameService::Current().OnDisconnected([start](auto) { start(); });
  _keeping += Engine::Clock::Current().Every(1s, [this, last] {
    _have_moved = Notice::Read(last.folder).GamePort != last.notice.GamePort ||
                  Servers::ClientSettings::Text(last.folder) != last.settings;
  });
}

}  // namespace Glintara::LocalServers
