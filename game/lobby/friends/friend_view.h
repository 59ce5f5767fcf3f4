#pragma once

#include <cstdint>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/protocol/web/friend_model.h"

namespace Glintara::Views::Lobby::Friends {

/// A friend among the others. Who is online can be challenged to a duel.
class FriendView final : public Engine::Component {
 public:
  void Show(const Data::FriendModel& one);

 protected:
  void OnEnable() override;

 private:
  void ShowOnline(bool is_online);
  /// A friend who was just challenged can't be challenged again for a while.
  void ShowSent();
  void ShowFree();

  std::int64_t _user_id = 0;
  Engine::Ref<Engine::CanvasGroup> _player = Child("Player");
  Engine::Ref<Engine::Text> _name = Child("Name");
  Engine::Ref<Engine::Text> _trophies = Child("Trophies");
  Engine::Ref<Engine::Object> _online = Child("Online");
  Engine::Ref<Engine::Object> _offline = Child("Offline");
  Engine::Ref<Engine::Button> _challenge = Child("Challenge");
  Engine::Ref<Engine::Object> _to_send = Child("ToSend");
  Engine::Ref<Engine::Object> _sent = Child("Sent");
  Engine::Handle _pause;
};

}  // namespace Glintara::Views::Lobby::Friends
