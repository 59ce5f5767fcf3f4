// What the stage costs on top of bare SDL: the same 300 turning stones and the same text, frame by
// frame in turns.

#include <SDL_image.h>
#include <array>
#include <benchmark/benchmark.h>
#include <string>
#include <vector>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/sprite.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/storage/folders.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

constexpr int Width = 1080;
constexpr int Height = 1920;
constexpr int Sprites = 300;
constexpr int StoneSize = 128;
constexpr std::array Stones{"stone_red",    "stone_blue", "stone_green",
                            "stone_yellow", "stone_pink", "stone_orange"};
constexpr std::string_view Words = "Turning stones";
constexpr int TextSize = 84;

/// Middle of a sprite, in pixels from the upper left.
SDL_FPoint PlaceOf(int sprite) {
  return {static_cast<float>(sprite % 15 * 68 + 64), static_cast<float>(sprite / 15 * 94 + 64)};
}

/// Waits until the renderer has really drawn what was presented.
void Finish(SDL_Renderer* renderer) {
  std::uint32_t pixel = 0;
  const SDL_Rect corner{0, 0, 1, 1};
  SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof(pixel));
}

/// One texture holds the stones side by side and the text below, as a careful program would do it.
class BareFrames {
 public:
  explicit BareFrames(SDL_Renderer* renderer) : _renderer(renderer) {
    Bitmap sheet(StoneSize * static_cast<int>(Stones.size()), StoneSize + _text.h);
    SDL_Rect place{0, 0, StoneSize, StoneSize};
    for (const std::string name : Stones) {
      SDL_RWops* file =
          SDL_RWFromFile((AssetsFolder() / "pictures" / (name + ".svg")).c_str(), "rb");
      Copy(Bitmap(IMG_LoadSizedSVG_RW(file, StoneSize, StoneSize)), sheet, place);
      SDL_RWclose(file);
      place.x += StoneSize;
    }
    const Typeface typeface("/usr/share/fonts/opentype/cherrybomb/CherryBomb-Regular.otf");
    float pen = 0;
    for (const char character : Words) {
      const auto letter = typeface.Draw(static_cast<char32_t>(character), TextSize, {});
      place = {static_cast<int>(pen), _text.y + TextSize, 0, 0};
      if (letter)
        Copy(letter->pixels, sheet, {place.x + letter->left, place.y - letter->top, 0, 0});
      pen += typeface.Advance(static_cast<char32_t>(character)) * TextSize;
    }
    _sheet = SDL_CreateTextureFromSurface(renderer, &sheet.Surface());
  }
  ~BareFrames() { SDL_DestroyTexture(_sheet); }

  void Draw(int frame) {
    SDL_SetRenderDrawColor(_renderer, 0, 0, 0, 255);
    SDL_RenderClear(_renderer);
    for (int i = 0; i < Sprites; ++i) {
      const auto [x, y] = PlaceOf(i);
      const int stone = i % static_cast<int>(Stones.size());
      const SDL_Rect from{stone * StoneSize, 0, StoneSize, StoneSize};
      const SDL_FRect to{x - StoneSize / 2, y - StoneSize / 2, StoneSize, StoneSize};
      SDL_RenderCopyExF(_renderer, _sheet, &from, &to, frame * 2 + i, nullptr, SDL_FLIP_NONE);
    }
    const SDL_Rect to{(Width - _text.w) / 2, (Height - _text.h) / 2, _text.w, _text.h};
    SDL_RenderCopy(_renderer, _sheet, &_text, &to);
    SDL_RenderPresent(_renderer);
  }

 private:
  static void Copy(const Bitmap& from, const Bitmap& to, SDL_Rect place) {
    SDL_SetSurfaceBlendMode(&from.Surface(), SDL_BLENDMODE_NONE);
    SDL_BlitSurface(&from.Surface(), nullptr, &to.Surface(), &place);
  }

  static constexpr SDL_Rect _text{0, StoneSize, StoneSize* static_cast<int>(Stones.size()), 120};
  SDL_Renderer* _renderer;
  SDL_Texture* _sheet = nullptr;
};

class StageFrames {
 public:
  explicit StageFrames(Screen& screen) : _drawing(_main.loop, screen) {
    for (int i = 0; i < Sprites; ++i) {
      const auto [x, y] = PlaceOf(i);
      Object& stone = _stage.Root().AddChild("Stone");
      stone.SetPosition(Vector2{x - Width / 2, Height / 2 - y} / 100);
      stone.Add<Sprite>().SetPicture(Stones[static_cast<std::size_t>(i) % Stones.size()]);
      _stones.push_back(&stone);
    }
    Object& canvas = _stage.Root().AddChild("Canvas");
    canvas.Add<Canvas>();
    Text& text = canvas.Add<Text>();
    text.SetStyle({.font = Font::Title, .size = TextSize});
    text.SetText(std::string(Words));
  }

  void Draw(int frame) {
    for (int i = 0; i < Sprites; ++i) {
      _stones[static_cast<std::size_t>(i)]->SetRotation(static_cast<float>(-frame * 2 - i));
    }
    _main.Frame();
  }

 private:
  Testing::SteppedLoop _main;
  Drawing _drawing;
  Stage _stage{_main.loop};
  std::vector<Object*> _stones;
};

void TurningStones(benchmark::State& state) {
  const SystemClock clock;
  Screen screen = Screen::InMemory(Width, Height);
  BareFrames bare(&screen.Renderer());
  StageFrames stage(screen);
  int frame = 0;
  Seconds bare_time{0};
  Seconds stage_time{0};
  const auto measure = [&](auto& frames) {
    const Seconds start = clock.RealTime();
    frames.Draw(frame);
    Finish(&screen.Renderer());
    return clock.RealTime() - start;
  };
  for (auto _ : state) {
    bare_time += measure(bare);
    stage_time += measure(stage);
    ++frame;
  }
  state.counters["bare_ms"] = bare_time.count() * 1000 / frame;
  state.counters["stage_ms"] = stage_time.count() * 1000 / frame;
  state.counters["stage_to_bare"] = stage_time / bare_time;
}
BENCHMARK(TurningStones)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
