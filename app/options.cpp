/*
 * Turns the command line into Options, or into a sentence about the first argument that is wrong.
 * Read goes through the arguments once, looks each name up in AllOptions and hands the value to
 * the reader of that entry. All readers write into the same Options: where two set the same field,
 * the later one wins, while screenshots, touches, popups and commands add up. A reader may leave
 * something half done when it refuses a value, since Read then returns only the error.
 */
#include "app/options.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <string_view>

#include "engine/runtime/plain_text.h"

namespace Glintara {

using Engine::Seconds;
using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Result;

// Nothing ties this text to AllOptions or to the defaults: whoever changes an option has to change
// it here, too.
const char* const Options::Usage = R"(Usage: ./play [options]

  --headless              run without a display, with servers of its own, as fast as it can; the same
                          options always give the same pictures, in the language that LANG names
  --size WIDTH,HEIGHT     of that run's screen, in pixels (1080,1920); with --autoplay,
                          another size gives other duels
  --frames N              end after N frames; 60 make a second (120, or until the last screenshot)
  --autoplay              the game plays by itself: the first duel, then duels and rematches
  --profile NAME          play as somebody else, with accounts and settings of their own. Two games
                          that look for a rival find each other; one alone gets a bot after seconds
  --veteran               play as Noah, who has had all lessons and gifts, with friends, a league
                          and boosters: "--profile noah", after years
  --scene NAME            begin there, and not with "LoginScene"; a missing scene ends a headless run
  --tutorial              begin with the first duel, which follows a script
  --board TILES           play alone on this board: 64 numbers, as the game's log has them
  --rounds TOTAL,CURRENT  how many rounds that match has, and which it begins with (5,1), up to 10
  --moves NUMBERS         replay this command log first
  --screenshot FILE       keep the last frame as a PNG picture
  --screenshot T,FILE     keep what is seen T seconds after the start; may be given several times
  --touch T,NAME          T seconds after the start, tap what has this name in its layout, such as
                          Play or Several/Buy; when nothing has that a finger reaches, the run fails
  --touch T,NAME,N        the same, but tap the Nth of those that have this name: LobbyTab,5
  --touch T,X,Y           tap at X, Y (pixels from the lower left), whatever is there
  --touch T,X,Y,TOX,TOY   the same, but swipe to another place
  --popup T,NAME          T seconds after the start, open a popup like "Popup - Info"
  --popup T,NAME,above    the same, but over those that are open already
  --steer T,WORDS         T seconds after the start, tell the servers of a headless run something of
                          backend/README.md, such as "cut 1000"
)";

namespace {

/// Numbers between commas or blanks. None when the text has anything else in it.
template <class Number = float>
std::optional<std::vector<Number>> ReadNumbers(std::string_view text) {
  // Stays empty for an empty text, which is not the same as none: callers that need numbers check
  // the size before they take one.
  std::vector<Number> numbers;
  for (text = Engine::Trimmed(text); !text.empty(); text = Engine::Trimmed(text)) {
    const auto number = Engine::ToNumber<Number>(Engine::TakeUntil(text, ", "));
    // Infinity and NaN count as unreadable, so times and places are finite wherever they are used
    // later.
    if (!number || !std::isfinite(*number)) return {};
    numbers.push_back(*number);
  }
  return numbers;
}

bool ReadSize(Options& options, std::string_view value) {
  const auto size = ReadNumbers<int>(value);
  if (!size || size->size() != 2 || size->at(0) < 1 || size->at(1) < 1) return false;
  options.size = {static_cast<float>(size->at(0)), static_cast<float>(size->at(1))};
  return true;
}

bool ReadFrames(Options& options, std::string_view value) {
  const auto frames = ReadNumbers<int>(value);
  if (!frames || frames->size() != 1 || frames->front() < 1) return false;
  options.frames = frames->front();
  return true;
}

/// Allows only names that can also be the name of a folder.
bool ReadProfile(Options& options, std::string_view value) {
  options.profile = value;
  // The empty name needs its own check, as all_of is true for it. Dots and slashes are refused, so
  // the name stays a single folder under "profiles". The character is unsigned because isalnum is
  // undefined for negative values.
  return !value.empty() && std::ranges::all_of(value, [](unsigned char character) {
    return std::isalnum(character) || character == '-' || character == '_';
  });
}

/// A single number is accepted, but doesn't change the list.
bool ReadList(std::vector<int>& list, std::string_view value) {
  const auto numbers = ReadNumbers<int>(value);
  if (numbers && numbers->size() > 1) list = *numbers;
  return numbers.has_value();
}

bool ReadBoard(Options& options, std::string_view value) {
  // Switches the scene as well, so a --scene further right on the command line replaces it.
  options.scene = Scenes::Game;
  return ReadList(options.single_play.Match.Board, value);
}

bool ReadMoves(Options& options, std::string_view value) {
  options.scene = Scenes::Game;
  return ReadList(options.single_play.Moves, value);
}

bool ReadRounds(Options& options, std::string_view value) {
  const auto rounds = ReadNumbers<int>(value);
  if (!rounds || rounds->size() != 2) return false;
  options.scene = Scenes::Game;
  // Numbers out of range are moved to the nearest limit, not refused: "12,0" becomes 10 rounds,
  // beginning with the first.
  options.single_play.Match.TotalRound = std::clamp(rounds->at(0), 1, 10);
  options.single_play.Match.CurrentRound = std::clamp(rounds->at(1), 1, 10);
  return true;
}

/// "2.5,shot.png"
struct Moment {
  Seconds at;
  // Only a view into the argument: whoever keeps it has to copy it into a string.
  std::string_view what;
};

/// None when the text doesn't begin with a time.
std::optional<Moment> ReadMoment(std::string_view text) {
  // Without a comma this is npos, and the whole text is tried as a time. "2.5" alone is therefore
  // no moment, and --screenshot takes it as the name of a file.
  const auto comma = text.find(',');
  const auto time = ReadNumbers(text.substr(0, comma));
  if (!time || time->size() != 1 || comma == std::string_view::npos) return {};
  return Moment{Seconds{time->front()}, text.substr(comma + 1)};
}

/// "shot.png" or "2.5,shot.png"
bool ReadScreenshot(Options& options, std::string_view value) {
  Options::Screenshot& shot = options.screenshots.emplace_back();
  // Without a time, `at` stays empty, which stands for the last frame.
  if (const auto moment = ReadMoment(value)) {
    shot.at = moment->at;
    value = moment->what;
  }
  shot.file = value;
  return !value.empty();
}

/// "2.5,Play", "2.5,LobbyTab,5", or with places: "2.5,90,70" and "2.5,90,70,90,100"
bool ReadTouch(Options& options, std::string_view value) {
  Options::Touch& touch = options.touches.emplace_back();
  // Tried first, because "2.5,90,70" would also pass as a moment with the name "90". So a name
  // made of digits alone can't be touched this way.
  if (const auto numbers = ReadNumbers(value)) {
    if (numbers->size() != 3 && numbers->size() != 5) return false;
    touch.at = Seconds{numbers->front()};
    touch.from = {numbers->at(1), numbers->at(2)};
    // Counted from the end, this serves both forms: of three numbers it is `from` again, a tap;
    // "2.5,90,70,90,100" swipes from 90,70 to 90,100.
    touch.to = {numbers->at(numbers->size() - 2), numbers->back()};
    return true;
  }
  auto moment = ReadMoment(value);
  if (!moment) return false;
  touch.at = moment->at;
  // Also cuts the name off `what`, so that the next line finds only the number there.
  touch.name = Engine::TakeUntil(moment->what, ",");
  // Counts from 1. "LobbyTab,5" gives 5 and "Play" gives 1; "Play,x" gives 0, which is refused
  // below.
  touch.number = moment->what.empty() ? 1 : Engine::ToNumber<int>(moment->what).value_or(0);
  return !touch.name.empty() && touch.number > 0;
}

/// "2.5,Popup - Info,above"
bool ReadPopup(Options& options, std::string_view value) {
  constexpr std::string_view Above = ",above";
  const bool is_above = value.ends_with(Above);
  // Has to go before the moment is read: that splits at the first comma only, and the ending would
  // become part of the popup's address.
  if (is_above) value.remove_suffix(Above.size());
  const auto moment = ReadMoment(value);
  if (moment) options.popups.push_back({moment->at, std::string(moment->what), is_above});
  return moment.has_value();
}

/// "2.5,set 1000 coins 50"
bool ReadCommand(Options& options, std::string_view value) {
  const auto moment = ReadMoment(value);
  // The words are kept whole, with any further commas; whether they mean something turns out only
  // when the servers get them.
  if (moment) options.commands.push_back({moment->at, std::string(moment->what)});
  return moment.has_value();
}

struct Option {
  std::string_view name;
  /// False when the value makes no sense.
  bool (*read)(Options& options, std::string_view value);
  // When this is false, `read` gets the option's own name as its value and has to ignore it.
  bool has_value = true;
};

constexpr std::array AllOptions{
    Option{"--help", [](Options& options, auto) { return options.wants_help = true; }, false},
    Option{"--headless", [](Options& options, auto) { return options.is_headless = true; }, false},
    Option{"--autoplay", [](Options& options, auto) { return options.plays_by_itself = true; },
           false},
    Option{"--veteran",
           [](Options& options, auto) {
             // A --profile further right changes the name, but the player stays a veteran.
             options.profile = "noah";
             return options.is_veteran = true;
           },
           false},
    Option{"--tutorial",
           [](Options& options, auto) {
             options.scene = Scenes::Game;
             return options.single_play.IsTutorial = true;
           },
           false},
    Option{"--scene",
           [](Options& options, std::string_view value) {
             options.scene = value;
             return !value.empty();
           }},
    Option{"--size", ReadSize},
    Option{"--frames", ReadFrames},
    Option{"--profile", ReadProfile},
    Option{"--board", ReadBoard},
    Option{"--moves", ReadMoves},
    Option{"--rounds", ReadRounds},
    Option{"--screenshot", ReadScreenshot},
    Option{"--touch", ReadTouch},
    Option{"--popup", ReadPopup},
    Option{"--steer", ReadCommand},
};

/// The number of frames when the options name none: enough for all screenshots.
int UsualFrames(const Options& options) {
  // At least 2 seconds, which are 120 frames. A screenshot at 30 seconds makes it 1800; one
  // without a time changes nothing.
  Seconds end{2};
  for (const auto& shot : options.screenshots) end = std::max(end, shot.at.value_or(end));
  // Less than the largest int, because converting a greater double to int would be undefined.
  constexpr double Most = 1e9;
  return static_cast<int>(std::min(std::ceil(end.count() * 60), Most));
}

}  // namespace

Result<Options, std::string> Options::Read(std::span<const char* const> arguments) {
  Options options;
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    const std::string name = arguments[i];
    const auto option = std::ranges::find(AllOptions, name, &Option::name);
    if (option == AllOptions.end()) return Fail("unknown option " + name);
    // Moves on to the value only for options that have one. Whatever comes next is taken, even if
    // it looks like an option: "--scene --headless" names a scene.
    if (option->has_value && ++i == arguments.size()) return Fail(name + " needs a value");
    if (!option->read(options, arguments[i])) {
      return Fail(name + " can't be \"" + arguments[i] + '"');
    }
  }
  // Checked after the loop, so that --steer may also stand before --headless.
  if (!options.commands.empty() && !options.is_headless) return Fail("--steer needs --headless");
  // With a display, the number stays empty, and the game runs until the player closes it.
  if (options.is_headless && !options.frames) options.frames = UsualFrames(options);
  return options;
}

}  // namespace Glintara
