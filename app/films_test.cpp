/*
 * Runs the game program without a window, once per film, and compares its screenshots and its log
 * with those kept in app/films. A Film holds the command-line options and the moments to look at;
 * Play starts the program, puts its screenshots into one picture and strips the log of what
 * changes from run to run. The test then compares the pictures moment by moment and the logs line
 * by line. When something differs, the new picture and log are left beside the programs, ready to
 * replace the kept ones.
 */
#include <SDL_image.h>
#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <initializer_list>
#include <ostream>
#include <re2/re2.h>
#include <stdexcept>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

#include "backend/world/boosters.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/stage/pixels/bitmap.h"
#include "engine/storage/files.h"
#include "engine/storage/folders.h"
#include "engine/storage/temporary_folder.h"
#include "game/match3/tiles/board_drawing.h"

using Engine::Bitmap;
using Glintara::Servers::Booster;
using Glintara::Servers::Boosters;
using Glintara::Servers::FindBooster;
using Qorvel::Core::Format;
using enum Glintara::Core::Match3::EBoosterType;

namespace {

namespace fs = std::filesystem;

constexpr int ScreenWidth = 180;
constexpr int ScreenHeight = 320;
constexpr int LongScreen = 400;
/// Nobody sees them, and without them files are smaller by a third.
constexpr Bitmap::Pixel LowestBits = 0x070707;

/// Regular moments, in seconds.
struct Span {
  // {1.1, 0.1, 96} stands for 96 moments from 1.1 to 10.6.
  double First;
  double Pause;
  int Count;
};

/// What is seen at some moments of a game that plays by itself, or is touched.
struct Film {
  const char* Name;
  // Goes into a shell command as it stands, so a value with spaces or special characters must
  // bring its own quotes.
  std::string Options;
  std::vector<Span> Spans;
  /// Long films are kept in smaller pictures.
  int Scale = 1;
  int Height = ScreenHeight;

  // The position in this list is the moment's number everywhere else: in the name of its
  // screenshot and in its place in the picture. A span put in front therefore moves all later
  // moments.
  std::vector<double> Seconds() const {
    std::vector<double> seconds;
    for (const auto& [first, pause, count] : Spans) {
      for (int i = 0; i < count; ++i) seconds.push_back(first + i * pause);
    }
    return seconds;
  }

  /// Where a moment is in the picture of all.
  SDL_Rect PlaceOf(std::size_t moment) const {
    // Smaller pictures stand closer, so that a full row stays 8 * 180 = 1440 pixels wide. With a
    // scale of 3, 24 pictures of 60 by 106 fit in a row, and moment 25 is at x 60, y 106.
    const int in_a_row = 8 * Scale;
    const int width = ScreenWidth / Scale;
    const int height = Height / Scale;
    const int index = static_cast<int>(moment);
    return {index % in_a_row * width, index / in_a_row * height, width, height};
  }
};

/// One popup above the other.
Film EveryPopup() {
  std::vector<std::string> names;
  for (const auto& file : fs::directory_iterator(Engine::AssetsFolder() / "layouts")) {
    const std::string name = file.path().stem().string();
    if (name.starts_with("Popup - ")) names.push_back(name);
  }
  // Each popup is tied to a second by its position, so the order must not depend on the file
  // system.
  std::ranges::sort(names);
  // The first popup opens at second 3 and is pictured at 3.9, the next opens at 4 and is pictured
  // at 4.9: each has 0.9 seconds to appear. A new layout shifts all popups that sort after it.
  Film film{"popups", "--veteran", {{3.9, 1, static_cast<int>(names.size())}}};
  int second = 3;
  for (const auto& name : names) film.Options += Format(" --popup '{0},{1},above'", second++, name);
  return film;
}

/// The game's log, without what only describes this machine or was drawn at random.
std::string WhatWasTold(std::string log) {
  RE2::GlobalReplace(&log, R"("os":"[^"]*","device_name":"[^"]*","conn":"[^"]*",)", "");
  // Drops whole lines: events with a quoted word that begins like one of these. The (?m) lets ^
  // match at the start of each line and not just of the log. The two literals join into one
  // pattern, so the bar at the end of the first one is needed.
  RE2::GlobalReplace(&log,
                     R"((?m)^Event .*"(client_|device_|time_zone|sku|load_time|cold_app_load_id|)"
                     R"(server_load_id|count.package_version)[^"]*".*\n)",
                     "");
  // These two are cut out of their lines, with the comma before them, so the rest of the event is
  // still compared.
  RE2::GlobalReplace(&log, R"(,"(appLoadId":"[^"]*"|index":\d+))", "");
  // Another booster would change all films.
  RE2::GlobalReplace(&log, R"((booster/definition >> \d+ ).*)", R"(\1…)");
  RE2::GlobalReplace(&log, R"(\b\d+:0/)", "");
  // Ids of 8, 4, 4, 4 and 12 hexadecimal digits all become the same sign, so the log still shows
  // that there was one.
  RE2::GlobalReplace(&log, "[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}", "…");
  return log;
}

struct Record {
  /// All moments side by side.
  Bitmap Seen;
  /// What the game has logged.
  std::string Told;
};

Record Play(const Film& film, const fs::path& game) {
  // Screenshots and log are kept here only for the length of this call, so both are read into
  // memory before it returns.
  const Engine::TemporaryFolder folder;
  const auto file = [&](std::size_t moment) {
    return Format("{0}/{1}.png", folder.Path().string(), moment);
  };
  const fs::path log_file = folder.Path() / "log";
  // Fixes the language and the time zone and gives an empty configuration, so that the settings of
  // whoever runs the test don't show in the film. The log is what the program writes to its
  // standard error.
  std::string command = Format(
      "LC_ALL=C TZ=UTC EGL_LOG_LEVEL=fatal GLINTARA_CONFIG=/dev/null '{0}' --headless "
      "--size {1},{2} {3} 2> '{4}'",
      game.string(), ScreenWidth, film.Height, film.Options, log_file.string());
  const std::vector<double> seconds = film.Seconds();
  for (std::size_t i = 0; i < seconds.size(); ++i) {
    // These follow the redirection of the log, which a shell allows anywhere among the arguments.
    command += Format(" --screenshot {0},'{1}'", seconds[i], file(i));
  }
  const int status = std::system(command.c_str());
  std::error_code error;
  std::string log = Engine::ReadFile(log_file, error);
  // The log is read before this check, so that a run that failed can tell why, together with the
  // command to repeat it.
  if (status != 0) throw std::runtime_error(command + "\n" + log);

  // The last moment decides the height, so a film needs at least one. With 96 moments at a scale
  // of 3, the last is in the fourth row: 318 + 106 = 424 pixels.
  const SDL_Rect last = film.PlaceOf(seconds.size() - 1);
  Bitmap all(8 * ScreenWidth, last.y + last.h);
  for (std::size_t i = 0; i < seconds.size(); ++i) {
    const SDL_Rect place = film.PlaceOf(i);
    const Bitmap moment = Bitmap(IMG_Load(file(i).c_str())).Scaled(place.w, place.h);
    for (int y = 0; y < place.h; ++y) {
      // Sets the three lowest bits of each colour, so 0x40 to 0x47 all become 0x47, and
      // neighbouring pixels are equal more often.
      std::ranges::transform(moment.Row(y), all.Row(place.y + y).begin() + place.x,
                             [](Bitmap::Pixel pixel) { return pixel | LowestBits; });
    }
  }
  return {std::move(all), WhatWasTold(std::move(log))};
}

/// Whether somebody would see it. Processors round a little differently.
bool Differ(Bitmap::Pixel a, Bitmap::Pixel b) {
  // With the lowest bits set, colours move in steps of 8. A change of 16 still passes, and 24 is
  // the first that counts.
  constexpr int Visible = 16;
  for (int shift = 0; shift < 32; shift += 8) {
    // Both bytes become signed before the subtraction; unsigned, a darker pixel would wrap round
    // to a huge change.
    const int change = static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255);
    if (std::abs(change) > Visible) return true;
  }
  return false;
}

// The place must lie inside both pictures; the test makes sure of it before it calls this.
bool Differ(const Bitmap& a, const Bitmap& b, const SDL_Rect& place) {
  constexpr int Unseen = 4;  // pixels
  int count = 0;
  for (int y = place.y; y < place.y + place.h; ++y) {
    const auto row_a = a.Row(y).subspan(place.x, place.w);
    const auto row_b = b.Row(y).subspan(place.x, place.w);
    for (int x = 0; x < place.w; ++x) count += Differ(row_a[x], row_b[x]) ? 1 : 0;
  }
  // Four changed pixels in one moment pass, the fifth makes it differ.
  return count > Unseen;
}

std::vector<std::string> Lines(std::string_view text) {
  std::vector<std::string> lines;
  while (!text.empty()) lines.emplace_back(Engine::TakeUntil(text, "\n"));
  return lines;
}

/// All lines that differ, from shortly before they do.
std::string Changes(const std::vector<std::string>& before, const std::vector<std::string>& now) {
  using namespace testing::internal::edit_distance;
  // Shows at most 100 characters, from 30 before the first difference: one at 250 gives the text
  // from 220 on. The difference is signed because it can go below zero; then the line is shown
  // from its start, as it is when the other line is empty.
  const auto part = [](const std::string& line, const std::string& other) {
    const auto same = std::ranges::mismatch(line, other).in1 - line.begin();
    return line.substr(static_cast<std::size_t>(std::max<std::ptrdiff_t>(same - 30, 0)), 100) +
           '\n';
  };
  std::string changes;
  auto old_line = before.begin();
  auto new_line = now.begin();
  // Each edit must consume the right lines, or all later ones would be paired wrongly: an added
  // line moves only through the new log, a removed one only through the old, and a match or a
  // replacement through both.
  for (const EditType edit : CalculateOptimalEdits(before, now)) {
    const std::string was = edit == kAdd ? "" : *old_line++;
    const std::string is = edit == kRemove ? "" : *new_line++;
    if (edit == kRemove || edit == kReplace) changes += "- " + part(was, is);
    if (edit == kAdd || edit == kReplace) changes += "+ " + part(is, was);
  }
  return changes;
}

// GoogleTest prints a test's parameter with this, so a failure shows the options to run the film
// by hand.
std::ostream& operator<<(std::ostream& out, const Film& film) {
  return out << film.Options;
}

class Films : public testing::TestWithParam<Film> {};

TEST_P(Films, ShowTheGameAsItWas) {
  const Film& film = GetParam();
  const fs::path kept = Format("app/films/{0}", film.Name);
  // The game is looked for beside the test program, wherever that is started. The kept films have
  // a relative path instead, so the working directory must be the one that contains app/films.
  const fs::path programs = fs::read_symlink("/proc/self/exe").parent_path();
  const fs::path seen = programs / "films" / film.Name;
  const std::string advice =
      Format("If '{0}.png' shows what it should:\ncp '{0}'.* app/films/", seen.string());

  const Record now = Play(film, programs / "glintara");
  SDL_Surface* surface = IMG_Load((kept.string() + ".png").c_str());
  // Without a kept picture, a single pixel takes its place. It is narrower than any film, so every
  // moment counts as changed.
  const Bitmap before = surface ? Bitmap(surface) : Bitmap(1, 1);
  const std::vector<double> seconds = film.Seconds();
  std::vector<double> changes;
  for (std::size_t i = 0; i < seconds.size(); ++i) {
    const SDL_Rect place = film.PlaceOf(i);
    // Height is checked per moment: when a film has grown by some rows, the old rows are still
    // compared and only the new ones are reported. This also keeps Differ inside the old picture.
    const bool is_new = before.Width() < now.Seen.Width() || before.Height() < place.y + place.h;
    if (is_new || Differ(before, now.Seen, place)) changes.push_back(seconds[i]);
  }
  // Doesn't end the test, so a failure here is followed by the comparison of the logs, which often
  // explains it.
  EXPECT_THAT(changes, testing::IsEmpty())
      << "At these seconds, the game looks otherwise than in " << kept << ".png. " << advice;

  std::error_code error;
  const std::string told_before = Engine::ReadFile(kept.string() + ".txt", error);
  // For a new film, one sentence stands for the whole log. It isn't empty, so the test fails and
  // leaves the files to copy.
  const std::string changes_told =
      surface ? Changes(Lines(told_before), Lines(now.Told)) : "There is none yet.\n";
  EXPECT_TRUE(changes_told.empty()) << "The log differs from " << kept << ".txt:\n"
                                    << changes_told << advice;
  if (HasFailure()) {
    fs::create_directories(seen.parent_path());
    EXPECT_TRUE(now.Seen.SavePng(seen.string() + ".png"));
    std::ofstream(seen.string() + ".txt") << now.Told;
  } else {
    // Clears what an earlier failure has left, so that nobody copies an outdated film. Removing a
    // file that doesn't exist is no error.
    fs::remove(seen.string() + ".png");
    fs::remove(seen.string() + ".txt");
  }
}

/// Taps a booster on its shelf.
std::string Tap(double second, Glintara::Core::Match3::EBoosterType type) {
  const auto& booster = *FindBooster(type);
  // Shelves are sorted by class and, within a class, by the order in Boosters, which the addresses
  // stand for.
  const auto place = [](const Booster& one) { return std::pair(one.Class(), &one); };
  const auto before = std::ranges::count_if(
      Boosters, [&](const Booster& other) { return place(other) < place(booster); });
  // Cards are counted from 1: with two boosters before it, this one is "BoosterCard,3".
  return Format(" --touch {0},BoosterCard,{1}", second, before + 1);
}

/// The player has these boosters, and chooses them for the first duel.
std::string With(std::initializer_list<Glintara::Core::Match3::EBoosterType> boosters) {
  std::string options = "--veteran --autoplay";
  double second = 0.7;
  for (const auto booster : boosters) {
    options += Format(" --steer '0,set 103 booster-{0} 9'", static_cast<int>(booster));
    // The second grows before it is used: the taps come at 0.85, 1.0 and so on, after the steering
    // at 0 has given the player the boosters.
    options += Tap(second += 0.15, booster);
  }
  return options;
}

/// A board where nothing matches, with these two in its middle.
std::string BoardWith(std::string_view both) {
  // Needs exactly two signs to fill the row of eight: "oo" gives "BYooBYRG".
  const std::string row = "BY" + std::string(both) + "BYRG";
  const auto board = Glintara::Core::Match3::DrawBoard({
      "YOBPGYRB",
      "RGYGPORO",
      "YOBPGYRB",
      "RGYGPORO",
      row,
      "RGYGPORO",
      "YOBPGYRB",
      "RGYGPORO",
  });
  return board.ToString();
}

/// One power-up is swiped onto the other.
Film Combination(const char* name, std::string_view both) {
  // The finger starts at second 1 and goes 44 to the right, about two eighths of the 180 wide
  // screen, so it doesn't count as a tap. The 32 moments from 1.2 to 6.16 fill two rows at a scale
  // of 2.
  return {
      name, Format("--board {0} --touch 1,57,164,101,164", BoardWith(both)), {{1.2, 0.16, 32}}, 2};
}

/// Their moments fit how the dice fall now. When they fall otherwise, look for new ones that show
/// what the name says. A film's log tells when a booster is used: "UsedBoosterType:Meteor".
std::vector<Film> AllFilms() {
  // Each entry gives name, options, spans and, if needed, scale and height. "newcomer" has 264
  // moments from 0.4 to 92.45; at a scale of 3 they fill 11 rows. A name serves as file name and
  // as test name, so it must be unique and made of letters, digits and underscores.
  return {
      {"first_visit", "", {{0.1, 0.2, 4}, {1, 1.2, 4}}},
      {"newcomer", "--autoplay", {{0.4, 0.35, 264}}, 3},
      {"rematch", "--autoplay", {{215.9, 0.1, 48}}, 3},
      {"idle_player", "--veteran --touch 1,Play --touch 2,Play", {{255.6, 0.5, 48}}, 2},
      {"gifts",
       "--veteran --steer '0,set 103 away 8' --touch 1.2,Claim --touch 6.8,Claim",
       {{1.1, 0.1, 96}},
       3},
      {"to_the_leagues",
       "--veteran --autoplay --steer '0,set 103 trophies 495 streak 3 league 0'",
       {{0.5, 0.15, 72}, {12, 0.98, 156}, {165.5, 0.1, 60}},
       3},
      {"episode",
       "--veteran --autoplay --steer '0,set 103 trophies 196 episode 1'",
       {{166.9, 0.1, 144}},
       3},
      {"first_book",
       "--autoplay --steer '100,set 1000 trophies 45'",
       {{220.5, 0.1, 40}, {226.6, 0.1, 32}},
       3},
      {"league_end",
       "--veteran --steer '0.2,league end' --touch 4,Continue --touch 8,Tap --touch 16,Tap",
       {{0.3, 0.15, 120}},
       3},
      {"mine_and_lightning", With({Mine, Lightning}), {{182.9, 0.1, 32}, {189.9, 0.1, 48}}, 2},
      {"ivy_and_line_bomb", With({Ivy, LineBomb}), {{63.9, 0.1, 24}, {88.9, 0.1, 40}}, 2},
      {"ice_hammer_and_meteor",
       With({Meteor}),
       {{18.9, 0.1, 24}, {72.5, 0.1, 32}, {84.3, 0.1, 24}},
       2},
      {"slingshot", With({SlingShot}), {{72.9, 0.1, 48}}, 2},
      {"triceratops", With({Triceratops}), {{72.5, 0.1, 48}}, 2},
      {"line_bomb_high_up",
       Format("--board {0} --moves "
              "9,14,42,42,3,0,43,5,0,41,6,0,44,2,0,40,4,0,45,4,0,46,1,0,47,3,0,255",
              BoardWith("RP")),
       {{1, 0.1, 24}},
       2},
      Combination("bombs", "oo"),
      Combination("bomb_and_rocket", "o-"),
      Combination("rockets", "-|"),
      Combination("propellers", "xx"),
      Combination("propeller_and_bomb", "xo"),
      Combination("super_stones", "**"),
      Combination("super_stone_and_rocket", "*|"),
      Combination("super_stone_and_stone", "*Y"),
      // Whoever is attacked doesn't see where the mines fall.
      {"mines_of_the_rival",
       "--veteran --touch 1,Play --touch 2,Play --steer '0,board 103 1 2 3 4 5 6 1 2 3 4 5 6 1 2 "
       "3 "
       "4 5 6 1 2 3 4 5 6 1 2 3 4 5 6 1 2 3 4 5 6 1 2 3 4 5 6 1 2 3 4 5 6 1 2 3 4 5 6 1 2 3 4 5 6 "
       "1 "
       "2 3 4' "
       "--steer '45,send 103 00 00 00 13 94 0F 00 9D 09 09 14 14 03 00 13 02 00 15 04 00 CC FF C2'",
       {{47.6, 0.2, 32}},
       2},
      {"lost_connection",
       "--veteran --autoplay --steer '20,cut 103' --steer '20,refuse' --steer '26,accept' "
       "--steer '36,cut 103' --steer '36,refuse' --steer '90,accept'",
       {{20.4, 1.5, 48}},
       2},
      {"shop",
       "--veteran --steer '0,simulator on' --touch 1,LobbyTab,1 --touch 3,CoinPack/Buy "
       "--touch 5,Pay --touch 9,Bundle/Buy --touch 11,Pay",
       {{3.2, 0.15, 72}},
       3},
      {"boosters",
       "--veteran --steer '0,set 103 coins 200' --touch 1,LobbyTab,2" + Tap(3, Ivy) +
           " --touch 6,Several/Buy" + Tap(9, Triceratops) + " --touch 12,One/Buy",
       {{1.2, 0.8, 16}},
       2},
      {"left_duel",
       "--veteran --touch 1,Play --touch 2,Play --touch 13,MenuButton --touch 14.5,Leave "
       "--touch 17,Action --touch 21,Save --touch 25,Exit",
       {{13.2, 0.25, 16}, {17.2, 0.15, 16}, {21, 0.5, 16}},
       2},
      {"settings",
       "--veteran --touch 1,Settings --touch 2,Switch,1 --touch 2.5,Switch,5 --touch 3,Language "
       "--touch 5,Rows/Button,2 --touch 6.5,Legal --touch 8,Close --touch 9.5,Feedback "
       "--touch 12,Close --touch 14,LogOut --touch 17,Facebook",
       {{2.9, 0.7, 24}},
       2},
      {"must_update", "--veteran --steer '0,build 2 3'", {{0.3, 0.5, 4}}},
      {"can_update", "--veteran --steer '0,build 1 3'", {{0.3, 0.5, 4}}},
      {"new_terms", "--veteran --steer '0,terms 2' --touch 2,Accept", {{0.3, 0.7, 4}}},
      {"no_game_server", "--veteran --steer '0,refuse' --touch 11,Close", {{9.3, 0.7, 8}}, 2},
      {"how_to_play",
       "--veteran --popup '1,Popup - Soft Tutorial' --touch 4.2,Next --touch 10,Next "
       "--touch 12,Next",
       {{1.1, 0.1, 96}, {10.5, 0.3, 9}},
       3},
      {"pages",
       "--veteran --touch 2,LobbyTab,1 --touch 4,LobbyTab,2 --touch 6,LobbyTab,4 "
       "--touch 8,LobbyTab,5 --touch 10,LobbyTab,3 --popup '12,Popup - Settings'",
       {{0.15, 0.8, 16}}},
      EveryPopup(),
      // On a longer phone, whatever flies in or leaves has further to go.
      {"long_phone",
       "--veteran --autoplay --steer '0,set 103 trophies 196 episode 1'",
       {{8.7, 0.1, 16}, {111.7, 0.1, 20}, {116.9, 0.1, 12}},
       2,
       LongScreen},
      {"long_phone_league_end",
       "--veteran --steer '0.2,league end' --touch 4,Continue --touch 7,90,397",
       {{4.4, 0.1, 8}, {7, 0.2, 8}},
       2,
       LongScreen},
      {"long_phone_slingshot",
       Format("--board {0} --moves 9,16,36,36,5,0,0,1,0,6,1,0,14,1,0,16,1,0,22,1,0,26,1,0,30,1,0,"
              "32,1,0,38,1,0,46,1,0,48,1,0,54,1,0,62,1,0,255",
              BoardWith("RP")),
       {{1, 0.04, 8}, {2.98, 0.04, 8}},
       2,
       LongScreen},
  };
}

// A film can be run alone by its name, as in Game/Films.ShowTheGameAsItWas/shop. The whole list is
// built when the tests are registered, so the layouts folder is read even when another film is
// chosen.
INSTANTIATE_TEST_SUITE_P(Game, Films, testing::ValuesIn(AllFilms()),
                         [](const auto& film) { return film.param.Name; });

}  // namespace
