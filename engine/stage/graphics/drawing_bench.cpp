// What a frame of the duel costs: the whole screen while all stones fall. Bare SDL draws the same
// pictures in turns with it, each from a texture of just the size that is seen.

#include <array>
#include <benchmark/benchmark.h>
#include <map>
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

constexpr int Width = 1080;
constexpr int Height = 1920;

class Duel {
 public:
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
    const float way = static_cast<float>(frame % 60) * 0.01f;
    for (auto& [stone, place] : _stones) stone->SetLocalPosition(place - Vector2{0, way});
    _main.Frame();
  }

  const std::vector<Graphic*>& Graphics() const { return _graphics; }

 private:
  /// Both count from the upper left, as the pictures of the screens do.
  Object& Place(const std::string& name, Vector2 corner, Vector2 size) {
    Object& object = _canvas.AddChild(name);
    object.SetSize(size);
    object.SetLocalPosition({corner.x + (size.x - Width) / 2, (Height - size.y) / 2 - corner.y});
    return object;
  }

  void Show(const std::string& picture, Vector2 corner, Vector2 size) {
    Image& image = Place(picture, corner, size).Add<Image>();
    image.SetPicture(picture);
    _graphics.push_back(&image);
  }

  void Write(const std::string& words, Vector2 corner, Vector2 size, float font_size) {
    Text& text = Place(words, corner, size).Add<Text>();
    text.SetStyle({.font = Font::Title, .size = font_size});
    text.SetOutline(Color::FromHex(0x22184F));
    text.SetText(words);
    _graphics.push_back(&text);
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
      const Vector2 corner{28 + 128 * static_cast<float>(column),
                           358 + 128 * static_cast<float>(row)};
      Show((column + row) % 2 == 0 ? "tile_light" : "tile_dark", corner, {128, 128});

      const std::string name = Stones[static_cast<std::size_t>(tile * 5 % 17) % Stones.size()];
      Object& stone = _stage.Root().AddChild(name);
      stone.SetPosition(Vector2{corner.x + 64 - Width / 2, Height / 2 - corner.y - 64} *
                        Sprite::PictureUnit);
      Sprite& sprite = stone.Add<Sprite>();
      sprite.SetPicture(name);
      _graphics.push_back(&sprite);
      _stones.emplace_back(&stone, stone.LocalPosition());
    }
  }

  Testing::SteppedLoop _main;
  Drawing _drawing;
  Stage _stage{_main.loop};
  Object& _canvas = _stage.Root().AddChild("Canvas").Add<Canvas>().Owner();
  std::vector<Graphic*> _graphics;
  std::vector<std::pair<Object*, Vector2>> _stones;
};

class BareDuel {
 public:
  BareDuel(SDL_Renderer* renderer, const Duel& duel) : _renderer(renderer) {
    for (Graphic* graphic : duel.Graphics()) {
      const Object& object = graphic->Owner();
      const float density = object.ToWorld().x_axis.x / Sprite::PictureUnit;
      const Rect bounds = graphic->Bounds();
      const Vector2 upper_left = object.ToWorld() * Vector2{bounds.Min().x, bounds.Max().y};
      const Vector2 corner = upper_left / Sprite::PictureUnit * Vector2{1, -1};
      const Vector2 size = bounds.size * density;
      _pictures.push_back({TextureOf(*graphic, density, size),
                           {corner.x + Width / 2, corner.y + Height / 2, size.x, size.y},
                           dynamic_cast<Sprite*>(graphic) != nullptr});
    }
  }
  ~BareDuel() {
    for (const auto& [name, texture] : _textures) SDL_DestroyTexture(texture);
  }

  void Draw(int frame) {
    SDL_SetRenderDrawColor(_renderer, 0, 0, 0, 255);
    SDL_RenderClear(_renderer);
    for (const auto& [texture, area, is_stone] : _pictures) {
      SDL_FRect to = area;
      if (is_stone) to.y += static_cast<float>(frame % 60);
      SDL_RenderCopyF(_renderer, texture, nullptr, &to);
    }
    SDL_RenderPresent(_renderer);
  }

 private:
  struct Shown {
    SDL_Texture* texture;
    SDL_FRect area;
    bool is_stone;
  };

  SDL_Texture* TextureOf(Graphic& graphic, float density, Vector2 size) {
    const auto width = static_cast<int>(size.x);
    SDL_Texture*& texture = _textures[{graphic.Owner().Name(), width}];
    if (texture) return texture;
    texture = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width,
                                static_cast<int>(size.y));
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetRenderTarget(_renderer, texture);
    SDL_SetRenderDrawColor(_renderer, 0, 0, 0, 0);
    SDL_RenderClear(_renderer);
    const Rect bounds = graphic.Bounds();
    const Vector2 origin{-bounds.Min().x * density, bounds.Max().y * density};
    Painter painter(*_renderer);
    graphic.Draw({painter, {{density, 0}, {0, -density}, origin}, density, {}});
    painter.Flush();
    SDL_SetRenderTarget(_renderer, nullptr);
    return texture;
  }

  SDL_Renderer* _renderer;
  std::map<std::pair<std::string, int>, SDL_Texture*> _textures;
  std::vector<Shown> _pictures;
};

void FallingStones(benchmark::State& state) {
  const SystemClock clock;
  Screen screen = Screen::InMemory(Width, Height);
  Duel duel(screen);
  BareDuel bare(&screen.Renderer(), duel);
  int frame = 0;
  const auto measure = [&](auto& frames) {
    const Seconds start = clock.RealTime();
    frames.Draw(frame);
    std::uint32_t pixel = 0;  // reading one waits until everything has been drawn
    const SDL_Rect corner{0, 0, 1, 1};
    SDL_RenderReadPixels(&screen.Renderer(), &corner, SDL_PIXELFORMAT_RGBA32, &pixel, 4);
    return clock.RealTime() - start;
  };
  measure(bare);
  measure(duel);
  Seconds bare_time{0};
  Seconds stage_time{0};
  for (auto _ : state) {
    bare_time += measure(bare);
    stage_time += measure(duel);
    ++frame;
  }
  state.counters["bare_ms"] = bare_time.count() * 1000 / frame;
  state.counters["stage_ms"] = stage_time.count() * 1000 / frame;
  state.counters["stage_to_bare"] = stage_time / bare_time;
}
BENCHMARK(FallingStones)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Engine
