/*
 * Saves pictures of the screen while a test runs, if PICTURES names a folder. LateUpdate decides
 * whether this frame is wanted and due, and EndOfFrame captures it.
 */
#pragma once

#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <utility>

#include "core/text/text.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/lifetime.h"
#include "engine/stage/graphics/drawing.h"

namespace Glintara::Views::Game {

/// `PICTURES=build build/release/game_session_test --gtest_filter=...` keeps what tests see in that
/// folder, every 50 ms.
class KeptPictures {
 public:
  // Both handlers hold references to the loop, the drawing and the screen, so these must outlive
  // the calls.
  KeptPictures(Engine::FrameLoop& loop, Engine::Drawing& drawing, Engine::Screen& screen,
               std::function<bool()> are_wanted)
      : _are_wanted(std::move(are_wanted)) {
    const char* const folder = std::getenv("PICTURES");
    if (!folder) return;
    _keeping += loop.On(Engine::FramePhase::LateUpdate, [&, this] {
      _is_next = _are_wanted() && Engine::Clock::Current().RealTime() >= _next;
      drawing.SetWatched(_is_next);
    });
    _keeping += loop.On(Engine::FramePhase::EndOfFrame, [&, this, folder = std::string(folder)] {
      if (!_is_next) return;
      // Slightly less than 50 ms, so a frame that comes a trifle early still counts.
      _next = Engine::Clock::Current().RealTime() + Engine::Seconds(0.049);
      const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
      screen.Capture().Scaled(540, 960).SavePng(
          Qorvel::Core::Format("{0}/{1}_{2:0000}.png", folder, test, ++_count));
    });
  }

 private:
  std::function<bool()> _are_wanted;
  bool _is_next = false;
  Engine::Seconds _next{0};
  int _count = 0;
  // Declared last and so destroyed first, while the members that the handlers use still exist.
  Engine::Lifetime _keeping;
};

}  // namespace Glintara::Views::Game
