#pragma once

#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/matchmaking/background_view.h"
#include "game/matchmaking/player_view.h"
#include "game/protocol/messages/match_responses.h"

namespace Glintara::Views::MatchMake {

/// Looks for a rival, and leads to the match with them. Friends who have challenged each other only
/// wait here for their match.
class MatchMakeController final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  void Search();
  void JoinTable(const Network::Socket::Response::JoinTableResponse& table);
  void StartGame(const Network::Socket::Response::StartGameResponse& start);
  Engine::Task<> CompleteMatchMake();
  void Cancel();
  /// Tells the player that something went wrong, and goes back to the lobby. With
  /// `is_still_searched_for`, the server is also told to end its search.
  Engine::Task<> GiveUp(bool is_still_searched_for = false);
  void ReturnToLobby();
  void ShowRival();

  Engine::Ref<Engine::Button> _exit;
  Engine::Ref<BackgroundView> _background;
  Engine::Ref<PlayerView> _you;
  Engine::Ref<PlayerView> _rival;
  Engine::Ref<Engine::Object> _glass;
  Engine::Lifetime _searching;
};

}  // namespace Glintara::Views::MatchMake
