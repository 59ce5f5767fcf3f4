#include "app/local_servers.h"

#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "backend/settings/client_settings.h"
#include "engine/runtime/console.h"
#include "engine/storage/folders.h"

namespace Glintara::LocalServers {

using namespace std::chrono_literals;

namespace {

bool IsReachable() {
  const int connection = socket(AF_INET, SOCK_STREAM, 0);
  const sockaddr_in address{.sin_family = AF_INET,
                            .sin_port = htons(Servers::ClientSettings::Port),
                            .sin_addr = {htonl(INADDR_LOOPBACK)}};
  const int error =
      connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
  close(connection);
  return error == 0;
}

}  // namespace

void Start() {
  const std::string program =
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "backend";
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  // Other games may need them when this one is stopped from its terminal.
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
  pid_t process = 0;
  const char* const arguments[] = {program.c_str(), nullptr};
  const int error = posix_spawn(&process, program.c_str(), &files, &attributes,
                                const_cast<char* const*>(arguments), environ);
  posix_spawn_file_actions_destroy(&files);
  posix_spawnattr_destroy(&attributes);
  if (error != 0) return Engine::Console::Error("Can't start " + program);
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();
}

std::string Settings() {
  for (int i = 0; i < 100 && !IsReachable(); ++i) std::this_thread::sleep_for(20ms);
  return Servers::ClientSettings::Text(Engine::DataFolder());
}

}  // namespace Glintara::LocalServers
