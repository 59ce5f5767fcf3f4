#pragma once

#include <string>

#include "engine/runtime/clock.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/lifetime.h"
#include "engine/stage/objects/object.h"
#include "game/match3/tiles/move_finder.h"

namespace Glintara {

/// Plays in the player's place, with taps and swipes: the first duel as its lessons say, then from
/// the lobby through one duel after another, each with one rematch.
class AutoPlay {
 public:
  explicit AutoPlay(Engine::FrameLoop& loop);

 private:
  void Act();
  void Choose(const Engine::Object& scene, const std::string& name);
  void PlayDuel(const Engine::Object& table);
  void FollowLesson(const Engine::Object& table);
  void Move(const Engine::Object& table);

  Engine::Seconds _next_act{0};
  std::string _scene;
  bool _wants_rematch = true;
  Core::Match3::MoveFinder _moves{Core::Match3::MatchGrid};
  Engine::Handle _acting;
};

}  // namespace Glintara
