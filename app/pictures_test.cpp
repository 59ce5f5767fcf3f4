/*
 * Runs the real game without a display, joins its screenshots into one picture for each film, and
 * compares that with the picture kept in `app/pictures`. `Play` puts the moments where
 * `Film::PlaceOf` says, and the test compares at the same places, so a difference can be named by
 * its second. The game must lie beside the test program, and the working directory must be the one
 * with `assets` and `app`.
 */
#include <SDL_image.h>
#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <filesystem>
#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "core/text/text.h"
#include "engine/stage/pixels/bitmap.h"
#include "engine/storage/temporary_folder.h"

using Engine::Bitmap;
using Qorvel::Core::Format;

namespace {

namespace fs = std::filesystem;

// Width and height divide evenly by the scales in use: at scale 2, a moment takes 90 by 160
// pixels.
constexpr int ScreenWidth = 180;
constexpr int ScreenHeight = 320;

/// What is seen at some moments of a game that plays by itself, or is touched.
struct Film {
  const char* Name;
  std::string Options;
  std::vector<double> Seconds;
  /// Long films are kept in smaller pictures.
  int Scale = 1;

  /// Where a moment is in the picture of all.
  SDL_Rect PlaceOf(std::size_t moment) const {
    // A row holds more moments as they get smaller, so the whole stays 1440 pixels wide. At scale
    // 2, a row has 16: moment 17 is the second of the second row, at x 90 and y 160.
    const int in_a_row = 8 * Scale;
    const int width = ScreenWidth / Scale;
    const int height = ScreenHeight / Scale;
    const int index = static_cast<int>(moment);
    return {index % in_a_row * width, index / in_a_row * height, width, height};
  }
};

// Multiplies instead of adding up, so that rounding errors don't grow along a film. `Moments(1,
// 0.75, 96)` ends at 72.25.
std::vector<double> Moments(double first, double pause, int count) {
  std::vector<double> moments;
  for (int i = 0; i < count; ++i) moments.push_back(first + i * pause);
  return moments;
}

/// One popup above the other.
Film EveryPopup() {
  std::vector<std::string> names;
  for (const auto& file : fs::directory_iterator("assets/layouts")) {
    const std::string name = file.path().stem().string();
    if (name.starts_with("Popup - ")) names.push_back(name);
  }
  // A directory is listed in no particular order. Without sorting, popups could change places from
  // one machine to another.
  std::ranges::sort(names);
  // Popups open at seconds 3, 4, 5 and so on, and the screenshots at 3.9, 4.9, 5.9 show each of
  // them 0.9 seconds after it was asked for. A new layout moves all that sort after it by one
  // place.
  Film film{"popups", "--veteran", Moments(3.9, 1, static_cast<int>(names.size()))};
  int second = 3;
  for (const auto& name : names) film.Options += Format(" --popup '{0},{1},above'", second++, name);
  return film;
}

/// All moments side by side.
Bitmap Play(const Film& film, const fs::path& game) {
  const Engine::TemporaryFolder folder;
  const auto file = [&](std::size_t moment) {
    return Format("{0}/{1}.png", folder.Path().string(), moment);
  };
  std::string command = Format("'{0}' --headless --size {1},{2} {3}", game.string(), ScreenWidth,
                               ScreenHeight, film.Options);
  for (std::size_t i = 0; i < film.Seconds.size(); ++i) {
    command += Format(" --screenshot {0},{1}", film.Seconds[i], file(i));
  }
  // The output of the game is dropped, so a failure shows the command, to be run by hand.
  EXPECT_EQ(std::system((command + " > /dev/null 2>&1").c_str()), 0) << command;

  // The height follows from the last moment, so a film needs at least one.
  const SDL_Rect last = film.PlaceOf(film.Seconds.size() - 1);
  Bitmap all(8 * ScreenWidth, last.y + last.h);
  for (std::size_t i = 0; i < film.Seconds.size(); ++i) {
    const SDL_Rect place = film.PlaceOf(i);
    const Bitmap moment = Bitmap(IMG_Load(file(i).c_str())).Scaled(place.w, place.h);
    for (int y = 0; y < place.h; ++y) {
      std::ranges::copy(moment.Row(y), all.Row(place.y + y).begin() + place.x);
    }
  }
  return all;
}

/// Whether somebody would see it. Processors round a little differently.
bool Differ(Bitmap::Pixel a, Bitmap::Pixel b) {
  constexpr int Visible = 16;
  // Compares the four bytes of a pixel one by one: 100 and 116 count as equal, 100 and 117 don't.
  for (int shift = 0; shift < 32; shift += 8) {
    const int change = static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255);
    if (std::abs(change) > Visible) return true;
  }
  return false;
}

// Up to four differing pixels are let through, the fifth counts. `place` must lie within both
// pictures.
bool Differ(const Bitmap& a, const Bitmap& b, const SDL_Rect& place) {
  constexpr int Unseen = 4;  // pixels
  int count = 0;
  for (int y = place.y; y < place.y + place.h; ++y) {
    const auto row_a = a.Row(y).subspan(place.x, place.w);
    const auto row_b = b.Row(y).subspan(place.x, place.w);
    for (int x = 0; x < place.w; ++x) count += Differ(row_a[x], row_b[x]) ? 1 : 0;
  }
  return count > Unseen;
}

TEST(Pictures, ShowTheGameAsItWas) {
  const fs::path programs = fs::read_symlink("/proc/self/exe").parent_path();
  fs::create_directories(programs / "pictures");

  // The last moment of "pages" is 0.15 + 15 × 0.8 = 12.15, just after the settings are asked for
  // at 12.
  const Film films[] = {
      {"first_visit", "", {0.1, 0.3, 0.6, 1, 2, 3.5, 4.2, 5}},
      {"first_duel", "--tutorial --autoplay", Moments(1, 0.75, 96), 2},
      {"duel", "--veteran --autoplay", Moments(6, 0.85, 160), 2},
      {"pages",
       "--veteran --touch 2,18,14 --touch 4,75,14 --touch 6,134,14 --touch 8,165,14 "
       "--touch 10,77,14 --popup '12,Popup - Settings'",
       Moments(0.15, 0.8, 16)},
      EveryPopup(),
  };
  for (const Film& film : films) {
    const fs::path kept = Format("app/pictures/{0}.png", film.Name);
    const fs::path seen = programs / "pictures" / kept.filename();
    const Bitmap now = Play(film, programs / "glintara");
    // Saved before anything is compared, so that the file is there for the `cp` in the message.
    ASSERT_TRUE(now.SavePng(seen));

    SDL_Surface* surface = IMG_Load(kept.c_str());
    // Without a kept picture, a single pixel stands in for it, and every moment counts as new.
    const Bitmap before = surface ? Bitmap(surface) : Bitmap(1, 1);
    std::vector<double> changes;
    for (std::size_t i = 0; i < film.Seconds.size(); ++i) {
      const SDL_Rect place = film.PlaceOf(i);
      // Must be checked before `Differ`, which would otherwise read rows that the kept picture
      // doesn't have. When a film gets longer, its earlier rows are still compared.
      const bool is_new = before.Width() < now.Width() || before.Height() < place.y + place.h;
      if (is_new || Differ(before, now, place)) changes.push_back(film.Seconds[i]);
    }
    EXPECT_THAT(changes, testing::IsEmpty())
        << "At these seconds, the game looks otherwise than in " << kept.string()
        << ". If that's what players should see:\ncp " << seen.string() << " " << kept.string();
  }
}

}  // namespace
