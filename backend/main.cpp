#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <exception>
#include <fcntl.h>
#include <filesystem>
#include <iostream>
#include <malloc.h>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <sys/resource.h>
#include <sys/stat.h>
#include <system_error>
#include <thread>

#include "backend/servers/backend.h"
#include "backend/services/products.h"
#include "backend/settings/client_settings.h"
#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"
#include "engine/storage/open_file.h"

using namespace Engine;
using namespace std::chrono_literals;
using Glintara::Servers::Backend;
using Glintara::Servers::ClientSettings::Notice;

namespace {

constexpr auto Usage = R"(Usage: backend [options]

  --port N        of the web services: the last one, or 8443
  --game-port N   of the game server: the last one, or 7070
  --seed N        the same one deals the same boards
  --catalog FILE  only write down what the shop sells, as games download it
)";

struct Options {
  std::uint16_t port = 0;
  std::uint16_t game_port = 0;
  std::uint64_t seed = Random::SystemSeed();
  std::string catalog;

  static std::optional<Options> Read(std::span<char*> arguments) {
    Options options;
    for (std::size_t i = 0; i + 1 < arguments.size(); i += 2) {
      const std::string_view name = arguments[i];
      const std::string_view value = arguments[i + 1];
      const auto read = [&](auto& number) {
        const auto read_number = ToNumber<std::remove_reference_t<decltype(number)>>(value);
        number = read_number.value_or(number);
        return read_number.has_value();
      };
      if (name == "--port" && read(options.port)) continue;
      if (name == "--game-port" && read(options.game_port)) continue;
      if (name == "--seed" && read(options.seed)) continue;
      if (name == "--catalog") {
        options.catalog = value;
        continue;
      }
      return {};
    }
    if (arguments.size() % 2 != 0) return {};
    return options;
  }
};

/// Each client takes a file handle, and the usual limit would keep out the next after a thousand.
void AllowManyClients() {
  rlimit handles{};
  getrlimit(RLIMIT_NOFILE, &handles);
  handles.rlim_cur = handles.rlim_max;
  setrlimit(RLIMIT_NOFILE, &handles);
}

/// Only one program may use a store. If another one is about to end, this waits for it.
OpenFile LockStore() {
  const auto path = DataFolder() / "backend.lock";
  OpenFile file = OpenFile::ToWrite(path, O_CREAT);
  if (!file) throw std::system_error(errno, std::generic_category(), path);
  for (int i = 0; i < 50; ++i) {
    if (file.TryLock()) return file;
    std::this_thread::sleep_for(100ms);
  }
  return {};
}

/// Carries out the commands from the standard input. After the last one, the servers stay for as
/// long as games use them: a game starts them without an input.
void Serve(Backend& backend) {
  for (std::string line; !backend.IsStopped() && std::getline(std::cin, line);) {
    RunGuarded([&] {
      if (!backend.Steer(line)) std::cerr << "What does that mean?\n";
    });
  }
  while (!backend.IsStopped() && backend.Quiet() < 30s) std::this_thread::sleep_for(1s);
}

void Run(const Options& options) {
  // Games that still run look for the servers at their last ports.
  const Notice last = Notice::Read(DataFolder());
  const auto store = DataFolder() / "backend.sqlite";
  Random random(options.seed);
  Backend backend(Clock::Current(), random,
                  {.Store = store,
                   .Port = options.port ? options.port : last.Port,
                   .GamePort = options.game_port ? options.game_port : last.GamePort});
  const Handle log = backend.OnMessage([](const std::string& message) { Console::Log(message); });
  backend.Listen();
  // What is played on a deleted store is lost. Games start the servers again, with a new one.
  const Handle watch = Clock::Current().Every(0.1s, [&] {
    if (std::filesystem::exists(store)) return;
    std::cerr << "The store is gone.\n";
    std::_Exit(EXIT_SUCCESS);
  });
  Serve(backend);
}

/// Writes down why the servers couldn't start, for the game that has started them.
void NoteTrouble(const std::exception& error) {
  Notice notice = Notice::Read(DataFolder());
  notice.Trouble = error.what();
  notice.Write(DataFolder());
}

}  // namespace

int main(int count, char** arguments) try {
  const auto options = Options::Read(std::span(arguments, count).subspan(1));
  if (!options) {
    std::cerr << Usage;
    return 2;
  }
  if (!options->catalog.empty()) {
    const auto error = ReplaceFile(options->catalog, Glintara::Servers::SignedCatalog() + '\n');
    if (error) throw std::system_error(error, options->catalog);
    return EXIT_SUCCESS;
  }
  umask(S_IRWXG | S_IRWXO);               // the store holds private keys
  mallopt(M_MMAP_THRESHOLD, 128 * 1024);  // the memory of large requests is given back at once
  AllowManyClients();
  const OpenFile lock = LockStore();
  if (!lock) {
    std::cout << "The servers run already.\n";
    return EXIT_SUCCESS;
  }
  try {
    Run(*options);
  } catch (const std::exception& error) {
    NoteTrouble(error);
    throw;
  }
  return EXIT_SUCCESS;
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return EXIT_FAILURE;
}
