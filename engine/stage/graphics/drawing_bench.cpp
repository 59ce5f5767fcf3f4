// What a frame of the duel costs: the whole screen while all stones fall. Bare SDL draws the very
// same quads after each frame.

#include <array>
#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <string>
#include <vector>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/sprite.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

// Copies the vertices and indices, because the caller may reuse its buffers before the bare pass
// replays them. The texture is merely pointed to and has to live until then.
struct Quads {
  SDL_Texture* texture;
  std::vector<SDL_Vertex> corners;
  std::vector<int> triangles;
};
std::vector<Quads> drawn;  // by the last frame of the stage

// Looks up the next definition of the name after this program's own, which is SDL's. The replay
// has to call this one: through the plain name it would append to `drawn` while walking over it.
const auto draw_quads =
    reinterpret_cast<decltype(&SDL_RenderGeometry)>(dlsym(RTLD_NEXT, "SDL_RenderGeometry"));

constexpr int Width = 1080;
constexpr int Height = 1920;

class Duel {
 public:
  // Builds the canvas in painting order, since later children lie on top. The frame at the end
  // keeps the cost of the first one out of the measured time.
  explicit Duel(Screen& screen) : _drawing(_main.loop, screen) {
    Show("bg_duel", {0, 0}, {Width, Height});
    AddSeat(62, "1,870", "avatar_cat");
    for (const float x : {158.0f, 270.0f, 382.0f}) Show("booster_slot_small", {x, 78}, {96, 96});
    for (const float x : {28.0f, 120.0f, 212.0f, 304.0f, 396.0f}) {
      Show("round_done", {x, 258}, {78, 42});
    }
    Show("meter_track", {492, 250}, {564, 56});
    Show("meter_fill_you", {496, 254}, {350, 48});
    Write("Your turn", {492, 250}, {564, 56}, 38);
    AddBoard();
    AddSeat(1434, "2,140", "avatar_fox");
    AddBooster("red", "booster_ice", 24);
    AddBooster("blue", "booster_lightning", 374);
    AddBooster("yellow", "booster_shield", 724);
    _main.Frame();
  }

  void Draw(int frame) {
    // Goes from 0 to 0.59 units in 60 frames and starts again. Counting from the stored place
    // keeps rounding errors from adding up.
    const float way = static_cast<float>(frame % 60) * 0.01f;
    for (auto& [stone, place] : _stones) stone->SetLocalPosition(place - Vector2{0, way});
    _main.Frame();
  }

 private:
  /// Both count from the upper left, as the pictures of the screens do.
  Object& Place(Vector2 corner, Vector2 size) {
    Object& object = _canvas.AddChild("");
    object.SetSize(size);
    // Changes a corner counted from the upper left into a centre counted from the middle, with y
    // upwards. A plaque of 1032 by 164 at {24, 62} lands at {0, 816}.
    object.SetLocalPosition({corner.x + (size.x - Width) / 2, (Height - size.y) / 2 - corner.y});
    return object;
  }

  void Show(const std::string& picture, Vector2 corner, Vector2 size) {
    Place(corner, size).Add<Image>().SetPicture(picture);
  }

  void Write(const std::string& words, Vector2 corner, Vector2 size, float font_size) {
    Text& text = Place(corner, size).Add<Text>();
    text.SetStyle({.font = Font::Title, .size = font_size});
    text.SetOutline(Color::FromHex(0x22184F));
    text.SetText(words);
  }

  void AddSeat(float y, const std::string& score, const std::string& avatar) {
    Show("plaque", {24, y}, {1032, 164});
    Show(avatar, {884, y - 6}, {176, 176});
    Write(score, {600, y + 60}, {270, 100}, 76);
  }

  void AddBooster(const std::string& color, const std::string& icon, float x) {
    Show("booster_slot_" + color, {x, 1622}, {332, 236});
    Show(icon, {x + 88, 1634}, {156, 156});
    Show("meter_track", {x + 24, 1794}, {284, 46});
    Show("meter_fill_" + color, {x + 28, 1798}, {200, 38});
    Write("2/3", {x + 24, 1794}, {284, 46}, 36);
  }

  void AddBoard() {
    constexpr std::array Stones{"stone_red",    "stone_blue", "stone_green",
                                "stone_yellow", "stone_pink", "stone_orange"};
    Show("board_frame", {0, 330}, {Width, Width});
    for (int tile = 0; tile < 64; ++tile) {
      const int column = tile % 8;
      const int row = tile / 8;
      // Tile 9 is in column 1 and row 1, so its corner is {156, 486}.
      const Vector2 corner{28 + 128 * static_cast<float>(column),
                           358 + 128 * static_cast<float>(row)};
      Show((column + row) % 2 == 0 ? "tile_light" : "tile_dark", corner, {128, 128});

      // A fixed mixture without chance: tiles 0 to 4 take the stones with index 0, 5, 4, 3 and 3.
      const std::string name = Stones[static_cast<std::size_t>(tile * 5 % 17) % Stones.size()];
      // Stones hang on the root and not on the canvas, so the centre of the tile is turned into
      // world units: for tile 9 it is {-320, 410} times the unit.
      Object& stone = _stage.Root().AddChild(name);
      stone.SetPosition(Vector2{corner.x + 64 - Width / 2, Height / 2 - corner.y - 64} *
                        Sprite::PictureUnit);
      stone.Add<Sprite>().SetPicture(name);
      _stones.emplace_back(&stone, stone.LocalPosition());
    }
  }

  // The loop comes first because the drawing and the stage are given it, and so it is destroyed
  // after both.
  Testing::SteppedLoop _main;
  Drawing _drawing;
  Stage _stage{_main.loop};
  Object& _canvas = _stage.Root().AddChild("Canvas").Add<Canvas>().Owner();
  std::vector<std::pair<Object*, Vector2>> _stones;
};

void FallingStones(benchmark::State& state) {
  const SystemClock clock;
  Screen screen = Screen::InMemory(Width, Height);
  SDL_Renderer* renderer = &screen.Renderer();
  Duel duel(screen);
  const auto measure = [&](const auto& draw) {
    const Seconds start = clock.RealTime();
    draw();
    std::uint32_t pixel = 0;  // reading one waits until everything has been drawn
    const SDL_Rect corner{0, 0, 1, 1};
    SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof(pixel));
    return clock.RealTime() - start;
  };
  int frame = 0;
  Seconds stage_time{0};
  Seconds bare_time{0};
  for (auto _ : state) {
    // Without this the bare pass would replay earlier frames too.
    drawn.clear();
    stage_time += measure([&] { duel.Draw(frame); });
    bare_time += measure([&] {
      SDL_RenderClear(renderer);
      for (const auto& [texture, corners, triangles] : drawn) {
        draw_quads(renderer, texture, corners.data(), static_cast<int>(corners.size()),
                   triangles.data(), static_cast<int>(triangles.size()));
      }
      SDL_RenderPresent(renderer);
    });
    ++frame;
  }
  state.counters["stage_ms"] = stage_time.count() * 1000 / frame;
  state.counters["bare_ms"] = bare_time.count() * 1000 / frame;
  state.counters["stage_to_bare"] = stage_time / bare_time;
}
// Real time counts, as waiting for the renderer may take no processor time. The benchmark's own
// figure covers both passes; the counters keep them apart.
BENCHMARK(FallingStones)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Engine

/// Takes the place of SDL's own function: records what is drawn, and passes it on.
int SDL_RenderGeometry(SDL_Renderer* renderer, SDL_Texture* texture, const SDL_Vertex* corners,
                       int corner_count, const int* triangles, int index_count) {
  Engine::drawn.push_back(
      {texture, {corners, corners + corner_count}, {triangles, triangles + index_count}});
  return Engine::draw_quads(renderer, texture, corners, corner_count, triangles, index_count);
}
