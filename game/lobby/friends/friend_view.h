#pragma once

#include <cstdint>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "game/shell/models/friend_model.h"

namespace Glintara::Views::Lobby::Friends {

/// A friend among the others. Who is online can be challenged to a duel.
class FriendView final : public Engine::Component {
 public:
  void Show(const Data::FriendModel& one);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  void ShowOnline(bool is_online);
  /// A friend who was just challenged can't be challenged again for a while.
  void ShowSent();
  void ShowFree();

  std::int64_t _user_id = 0;
  Engine::Ref<Engine::CanvasGroup> _player;
  Engine::Ref<Engine::Text> _name;
  Engine::Ref<Engine::Text> _trophies;
  Engine::Ref<Engine::Object> _online;
  Engine::Ref<Engine::Object> _offline;
  Engine::Ref<Engine::Button> _challenge;
  Engine::Ref<Engine::Object> _to_send;
  Engine::Ref<Engine::Object> _sent;
  Engine::Handle _pause;
};

}  // namespace Glintara::Views::Lobby::Friends
