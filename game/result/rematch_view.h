#pragma once

#include <optional>
#include <stop_token>

#include "engine/runtime/clock.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/boosters/time_left.h"
#include "game/protocol/messages/match_responses.h"

namespace Glintara::Views::Game {

/// Offers another match against the same rival, while both are still at the table.
class RematchView final : public Engine::Component {
 public:
  /// The player leaves. If the rival asks for a rematch now, nothing happens.
  void Stop();

 protected:
  void OnEnable() override;
  void OnUpdate() override;
  void OnDestroy() override { _offer.request_stop(); }

 private:
  void Listen();
  void ShowThatRivalWaits();
  void LeaveTable();
  Engine::Task<> ChooseBoosters();
  void AskForRematch();
  void StartGame(const Network::Socket::Response::StartGameResponse& start);
  /// Ends the offer: the player can't ask for a rematch any more, and reads why. If both have asked
  /// before, the match still comes.
  void Close(const char* reason);

  Engine::Ref<Engine::Button> _button = Child("Button");
  Engine::Ref<Engine::Text> _label = Child("Button/Text");
  Engine::Ref<TimeLeft> _time_left = Child("TimeLeft");
  Engine::Ref<Engine::Object> _news = Child("News");
  Engine::Ref<Engine::Text> _closed = Child("Closed");
  std::optional<Engine::Seconds> _offered_until;
  std::stop_source _offer;  // stopped when it ends
};

}  // namespace Glintara::Views::Game
