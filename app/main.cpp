#include <SDL.h>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <iostream>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "app/auto_play.h"
#include "app/crash_watch.h"
#include "app/game.h"
#include "app/game_log.h"
#include "app/inner_servers.h"
#include "app/local_servers.h"
#include "app/options.h"
#include "app/screenshots.h"
#include "app/veteran.h"
#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/device/display.h"
#include "engine/device/local_haptics.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/quiet_console.h"
#include "engine/runtime/random.h"
#include "engine/runtime/workers.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/touch/text_field.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/configuration.h"
#include "engine/storage/folders.h"
#include "engine/storage/temporary_folder.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/shell/error_popups.h"

using namespace Engine;
using namespace std::chrono_literals;
using Glintara::Game;
using Glintara::InnerServers;
namespace LocalServers = Glintara::LocalServers;
using Glintara::Options;
using Glintara::Screenshots;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

namespace {

/// False once the player has closed the game. While it can't be seen, nothing runs.
bool HandleEvents(Game& game) {
  bool is_hidden = false;
  SDL_Event event;
  while (is_hidden ? SDL_WaitEvent(&event) : SDL_PollEvent(&event)) {
    game.touches.Read(event);
    TextField::Read(event);
    const int window = event.type == SDL_WINDOWEVENT ? event.window.event : SDL_WINDOWEVENT_NONE;
    if (event.type == SDL_QUIT) return false;
    if (event.type == SDL_APP_DIDENTERBACKGROUND || window == SDL_WINDOWEVENT_MINIMIZED) {
      if (!std::exchange(is_hidden, true)) game.Pause();
    }
    if (event.type == SDL_APP_DIDENTERFOREGROUND || window == SDL_WINDOWEVENT_RESTORED) {
      if (std::exchange(is_hidden, false)) game.Resume();
    }
  }
  return true;
}

/// `is_fine` becomes false when a finger reaches nothing that has the name it looks for.
void Send(const std::vector<Options::Touch>& script, Touches& touches, bool& is_fine) {
  for (std::int64_t finger = 0; const auto& touch : script) {
    Tween::After(touch.at, [&touches, &is_fine, finger = ++finger, touch = touch]() mutable {
      if (!touch.name.empty()) {
        const Object* touched = Touchable(touch.name, touch.number);
        is_fine &= touched != nullptr;
        if (!touched) return QtrLogger::Error("No finger reaches " + touch.name);
        touch.from = touch.to = PixelOf(touched->Position());
      }
      touches.Begin(finger, touch.from);
      const auto move = [&touches, finger](Vector2 place) { touches.Move(finger, place); };
      Tween::Value(touch.from, touch.to, 0.1s, move).OnComplete([&touches, finger, to = touch.to] {
        touches.End(finger, to);
      });
    });
  }
}

void Open(const std::vector<Options::Popup>& script) {
  for (const auto& popup : script) {
    Tween::After(popup.at, [popup] {
      PopupSystem::Current().ShowPopup<Qtr::Popups::PopupBase>(
          popup.address, {.IsStacking = popup.is_above, .KeepPrevious = popup.is_above});
    });
  }
}

void Steer(const std::vector<Options::Command>& script, Glintara::Servers::Backend& servers) {
  for (const auto& command : script) {
    Tween::After(command.at, [&servers, words = command.words] {
      if (!servers.Steer(words)) QtrLogger::Error("The servers don't understand " + words);
    });
  }
}

/// The log says when which scene and which sound begins, when a sound is ended, and what is felt.
Lifetime TellOfMoments(Sounds& sounds, LocalHaptics& haptics) {
  Lifetime telling;
  telling += SceneLoadingSystem::Current().OnSceneLoadCompleted(
      [](const std::string& scene) { QtrLogger::Info("Scene " + scene); });
  telling += haptics.OnPlayed([](const Haptic& haptic) {
    const auto* preset = std::get_if<HapticPreset>(&haptic);
    QtrLogger::Info("Haptic " + std::string(preset ? Qorvel::Core::EnumName(*preset) : "Pulse"));
  });
  telling += sounds.OnStarted(
      [](std::string_view name) { QtrLogger::Info("Sound " + std::string(name)); });
  telling += sounds.OnEnded(
      [](std::string_view name) { QtrLogger::Info("End of sound " + std::string(name)); });
  return telling;
}

Screen OpenScreen(const Options& options) {
  if (options.is_headless) {
    return Screen::InMemory(static_cast<int>(options.size.x), static_cast<int>(options.size.y));
  }
  try {
    return Screen::InWindow("Glintara");
  } catch (const std::exception& error) {
    throw std::runtime_error(
        std::string(error.what()) +
        "; run it without one: ./play --headless --autoplay --screenshot 30,duel.png");
  }
}

/// Fills in what the desktop tells about the display.
void DescribeDisplay(const Screen& screen) {
  SDL_DisplayMode mode{};
  SDL_GetCurrentDisplayMode(0, &mode);
  Display& display = Display::Current();
  display = {.width = static_cast<int>(screen.Size().x),
             .height = static_cast<int>(screen.Size().y),
             .refresh_rate = mode.refresh_rate,
             .display_count = SDL_GetNumVideoDisplays()};
  SDL_GetDisplayDPI(0, &display.dpi, nullptr, nullptr);
}

bool BringsServers() {
  return !Configuration::Current().Get("services.address");
}

/// The player hears what the servers that came with the game have to say.
void TellOfServers(const LocalServers::News& news) {
  if (news.trouble) {
    const std::string text = Texts::Current().Get("Lobby/no_servers");
    Glintara::ShowNotice(Qorvel::Core::Format(text, *news.trouble));
  } else if (news.notice.BeginsAnew) {
    Glintara::ShowSorry("Lobby/lost_progress");
  }
}

/// What a run without a display has of its own. It leaves nothing behind, and its time, its servers
/// and what it does beside the frames are the same every time.
struct HeadlessRun {
  const TemporaryDataFolder nothing_kept;
  const Workers no_threads{0};
  SteppedClock clock;
  std::optional<InnerServers> servers;
};

/// The player's configuration. Where it names no services, the game brings its own servers: a run
/// without a display has them in its own process, all other games on this machine share them.
Configuration Configure(const Options& options, HeadlessRun* headless,
                        const std::filesystem::path& servers_folder, LocalServers::News& news) {
  // A profile is somebody else, also where the configuration says who plays.
  const std::string player = "social.player = " + options.profile;
  Configuration configuration(options.profile.empty() ? std::string() : player);
  configuration.Complete(Configuration::Current());
  if (BringsServers() && headless) {
    configuration.Complete(Configuration(headless->servers.emplace(headless->clock).Settings()));
  } else if (BringsServers()) {
    news = LocalServers::StartAndWait(servers_folder);
    configuration.Complete(Configuration(news.settings));
  }
  return configuration;
}

void OpenProfile(const std::string& name) {
  const auto folder = DataFolder() / "profiles" / name;
  std::filesystem::create_directories(folder);
  SetDataFolder(folder);
}

/// Runs until the player closes the game, or for as many frames as the options say. False when a
/// scene, a touch or a screenshot has failed, nothing when the servers have moved.
std::optional<bool> RunFrames(Game& game, FrameLoop& loop, const Options& options,
                              SteppedClock* clock, const LocalServers::Keeper* servers) {
  Screen& screen = Screen::Current();
  Screenshots screenshots(loop, screen, options.screenshots);
  bool is_fine = true;
  auto& scenes = SceneLoadingSystem::Current();
  const Handle scene_check = scenes.OnSceneTransitionCompleted(
      [&](const std::string& scene) { is_fine &= scenes.CurrentSceneName() == scene; });
  Send(options.touches, game.touches, is_fine);

  for (int frame = 1; HandleEvents(game); ++frame) {
    if (servers && servers->HaveMoved()) return {};
    const bool is_last = frame == options.frames;
    if (clock) clock->Advance(Seconds{1.0 / screen.FrameRate()});
    game.drawing.SetWatched(screenshots.BeginFrame(is_last) || !options.is_headless);
    loop.RunFrame();
    if (is_last || (options.is_headless && !is_fine)) break;
  }
  return screenshots.Finish() && is_fine;
}

/// Plays one game, from the login on. Nothing is returned when the servers have moved meanwhile:
/// the next game finds them.
std::optional<bool> PlayGame(const Options& options, HeadlessRun* headless,
                             const std::filesystem::path& servers_folder) {
  SteppedClock* const clock = headless ? &headless->clock : nullptr;
  const bool shares_servers = BringsServers() && !headless;
  LocalServers::News news;
  Configuration configuration = Configure(options, headless, servers_folder, news);
  const MakeCurrent<Configuration> current_configuration(configuration);
  const Glintara::LastCrash last_crash;  // if opening the screen fails, the next start reports it
  Random random(headless ? 1 : Random::SystemSeed());
  FrameLoop loop(clock ? *clock : Clock::Current(), random);
  const Glintara::GameLog log;
  Game game(loop, Screen::Current(), options.scene);
  std::optional<LocalServers::Keeper> servers;
  if (shares_servers) servers.emplace(game.shell.Online(), news);
  game.drawing.SetPreparing(!headless);

  const Lifetime telling = headless ? TellOfMoments(game.sounds, game.haptics) : Lifetime();
  const Handle login = options.is_veteran ? Glintara::BeginAsVeteran() : Handle();
  std::optional<Glintara::AutoPlay> player;
  if (options.plays_by_itself) player.emplace(loop);
  Open(options.popups);
  if (headless && headless->servers) Steer(options.commands, headless->servers->Backend());
  TellOfServers(news);
  const auto is_fine = RunFrames(game, loop, options, clock, servers ? &*servers : nullptr);
  game.Quit();
  return is_fine;
}

bool Play(Options options) {
  const MakeCurrent single_play(options.single_play);
  std::optional<HeadlessRun> headless;
  if (options.is_headless) {
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
    headless.emplace();
  } else {
    KeepConsoleQuiet();  // players read the log in its files
  }
  const auto servers_folder = DataFolder();
  if (!options.profile.empty()) OpenProfile(options.profile);
  Glintara::WatchForCrashes();
  const Screen screen = OpenScreen(options);
  DescribeDisplay(screen);
  std::optional<bool> is_fine;
  while (!is_fine) is_fine = PlayGame(options, headless ? &*headless : nullptr, servers_folder);
  return *is_fine;
}

}  // namespace

int main(int count, char** arguments) try {
  const auto options = Options::Read(std::span(arguments, count).subspan(1));
  if (!options.IsSuccessful()) {
    std::cerr << options.ErrorValue() << "\n./play --help names all options.\n";
    return 2;
  }
  if (options.SuccessValue().wants_help) {
    std::cout << Options::Usage;
    return EXIT_SUCCESS;
  }
  return Play(options.SuccessValue()) ? EXIT_SUCCESS : EXIT_FAILURE;
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return EXIT_FAILURE;
}
