#pragma once

#include <array>

#include "engine/runtime/task.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/tweens/tween.h"
#include "game/lobby/speech_bubble.h"
#include "game/protocol/messages/player_responses.h"

namespace Glintara::Views::Lobby {

/// A chest with what a new episode brings: boosters that could not be had before, and coins.
class EpisodeChestView final : public Engine::Component {
 public:
  /// Ends when all rewards are flying to their places in the lobby.
  Engine::Task<> Show(Network::Socket::Response::EpisodeIncreasedResponse unlocked);

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Tween DropIn();
  Engine::Tween Open();
  void Sparkle(const Engine::Object& reward);
  std::array<Engine::Object*, 3> Rewards() const;

  Engine::Ref<Engine::CanvasGroup> _group;
  Engine::Ref<Engine::Image> _chest = Child("Chest");
  Engine::Ref<Engine::Object> _light = Child("Light");
  Engine::Ref<SpeechBubble> _speech = Child("Speech");
  Engine::Ref<Engine::Image> _attack_booster = Child("AttackBooster");
  Engine::Ref<Engine::Image> _score_booster = Child("ScoreBooster");
  Engine::Ref<Engine::Object> _coins = Child("Coins");
  Engine::Ref<Engine::Text> _coin_count = Child("Coins/Count");
  Engine::Ref<Engine::Particles> _effects = Child("Effects");
};

}  // namespace Glintara::Views::Lobby
