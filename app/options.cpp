#include "app/options.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <string_view>

namespace Glintara {

const char* const Options::Usage = R"(Usage: ./play [options]

  --headless              run without a display; the same options always give the same picture
  --size WIDTH,HEIGHT     of that run's screen, in pixels (1080,1920)
  --frames N              end after N frames; 60 make a second (120, or until the last screenshot)
  --profile NAME          play as somebody else, with accounts and settings of their own. Two games
                          that look for a rival find each other; one alone gets a bot after seconds
  --scene NAME            begin there, and not with "LoginScene"; a missing scene ends a headless run
  --board TILES           play alone on this board: 64 numbers, as the game's log has them
  --moves NUMBERS         replay this command log first, as the rival's
  --screenshot FILE       keep the last frame as a PNG picture
  --screenshot T,FILE     keep what is seen T seconds after the start; may be given several times
  --touch T,X,Y           T seconds after the start, tap at X, Y (pixels from the lower left)
  --touch T,X,Y,TOX,TOY   the same, but swipe to another place
  --popup T,NAME          T seconds after the start, open a popup like "Popup - Info"
  --popup T,NAME,above    the same, but over those that are open already
)";

namespace {

/// Numbers between commas; empty when there is anything else.
template <class Number = float>
std::vector<Number> ReadNumbers(std::string_view text) {
  std::vector<Number> numbers;
  const char* const end = text.data() + text.size();
  for (const char* at = text.data();; ++at) {
    const auto [next, error] = std::from_chars(at, end, numbers.emplace_back());
    if (error != std::errc()) return {};
    if (next == end) return numbers;
    if (*next != ',') return {};
    at = next;
  }
}

/// Good for a folder, too.
bool IsName(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](unsigned char character) {
    return std::isalnum(character) || character == '-' || character == '_';
  });
}

/// "2.5,Popup - Info,above"
std::optional<Options::Popup> ReadPopup(std::string_view text) {
  constexpr std::string_view Above = ",above";
  const auto comma = std::min(text.find(','), text.size());
  const auto at = ReadNumbers(text.substr(0, comma));
  if (at.size() != 1 || comma == text.size()) return std::nullopt;
  const bool is_above = text.ends_with(Above);
  if (is_above) text.remove_suffix(Above.size());
  return Options::Popup{Engine::Seconds{at[0]}, std::string(text.substr(comma + 1)), is_above};
}

/// "shot.png" or "2.5,shot.png"
Options::Screenshot ReadScreenshot(std::string_view text) {
  const auto comma = std::min(text.find(','), text.size());
  const auto at = ReadNumbers(text.substr(0, comma));
  if (at.size() != 1 || comma == text.size()) return {std::nullopt, std::string(text)};
  return {Engine::Seconds{at[0]}, std::string(text.substr(comma + 1))};
}

/// Long enough for everything that is asked for.
int UsualFrames(const Options& options) {
  Engine::Seconds end{2};
  for (const auto& shot : options.screenshots) end = std::max(end, shot.at.value_or(end));
  return static_cast<int>(std::ceil(end.count() * 60));
}

}  // namespace

std::optional<Options> Options::Read(std::span<const char* const> arguments) {
  Options options;
  while (!arguments.empty()) {
    const std::string_view name = arguments.front();
    arguments = arguments.subspan(1);
    if (name == "--headless") {
      options.is_headless = true;
      continue;
    }

    if (arguments.empty()) return std::nullopt;
    const std::string_view value = arguments.front();
    arguments = arguments.subspan(1);
    const auto numbers = ReadNumbers(value);
    if (name == "--screenshot") {
      options.screenshots.push_back(ReadScreenshot(value));
    } else if (name == "--profile" && IsName(value)) {
      options.profile = value;
    } else if (name == "--scene") {
      options.scene = value;
    } else if (name == "--board" && !numbers.empty()) {
      options.scene = "GameScene";
      options.single_play.Match.Board = ReadNumbers<int>(value);
    } else if (name == "--moves" && !numbers.empty()) {
      options.single_play.Moves = ReadNumbers<int>(value);
    } else if (name == "--size" && numbers.size() == 2 && numbers[0] >= 1 && numbers[1] >= 1) {
      options.size = {numbers[0], numbers[1]};
    } else if (name == "--frames" && numbers.size() == 1 && numbers[0] >= 1) {
      options.frames = static_cast<int>(numbers[0]);
    } else if (name == "--touch" && (numbers.size() == 3 || numbers.size() == 5)) {
      const Engine::Vector2 from{numbers[1], numbers[2]};
      const Engine::Vector2 to{numbers[numbers.size() - 2], numbers[numbers.size() - 1]};
      options.touches.push_back({Engine::Seconds{numbers[0]}, from, to});
    } else if (const auto popup = ReadPopup(value); name == "--popup" && popup) {
      options.popups.push_back(*popup);
    } else {
      return std::nullopt;
    }
  }
  if (options.is_headless && !options.frames) options.frames = UsualFrames(options);
  return options;
}

}  // namespace Glintara
