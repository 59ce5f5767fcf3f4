#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "engine/stage/touch/button.h"
#include "game/board/view/board_controller.h"
#include "game/session/booster_brief.h"
#include "game/session/dropdown_menu.h"
#include "game/session/ftue_helper.h"
#include "game/session/game_audio_controller.h"
#include "game/session/game_ui_controller.h"
#include "game/session/match_banner.h"
#include "game/session/match_flow.h"
#include "game/session/technical_loss_controller.h"
#include "game/shell/tooltip.h"

namespace Glintara::Views::Game {

/// The screen of a match. When there is no match, a developer plays alone: see `SinglePlaySetup`.
class GameController final : public Engine::Component, public MatchView {
 public:
  Engine::Task<> Open() override;
  Engine::Task<> Replay(std::vector<Core::Match3::BoardCommand> commands,
                        Core::Match3::ReplayedPlay play) override;
  Engine::Task<> Announce(MatchNews news) override;
  void Refresh() override;
  void LetPlayerMove() override { _board->SetTurn(); }
  void ShowRivalAway(Engine::Seconds time_to_come_back) override;
  void ShowRivalBack() override;
  void ShowConnectionLost() override;
  void ChangeScene(std::string scene) override;

  /// For the tutorial, which runs its match by itself.
  MatchFlow& Flow() { return *_flow; }

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnResume() override;
  /// The match goes at once, though routines may keep this in memory.
  void OnDestroy() override { _flow.reset(); }

 private:
  void PrepareSinglePlay(const GameDebugData& data);
  Engine::Task<> ReplayLog(std::vector<int> log);

  Engine::Task<> GoTo(std::string scene);
  void ShowExtraMove();
  void ShowShield(const Data::PlayerBoosters& attacker);

  /// Shows what a stone has earned: points and a stone for the boosters fly to the player's seat.
  void Earn(Engine::Vector2 place, Core::Match3::EItemType stone);

  void ShowHint();
  /// Whether it can be chosen in this turn, now or later.
  bool IsDue(Core::Match3::EBoosterType booster);
  bool CanChoose(Core::Match3::EBoosterType booster);
  void ChooseBooster(Core::Match3::EBoosterType booster);
  void StopAiming();
  Engine::Task<> AskWhetherToLeave();

  Data::GameManager& _match = Data::GameManager::Current();
  Data::BoosterManager& _boosters = Data::BoosterManager::Current();
  std::optional<MatchFlow> _flow;

  // Of the play that is being shown.
  Core::Match3::BoosterCalculator _stones_for_meters{{}};
  Core::Match3::TileSet _new_power_ups;

  Engine::Ref<BoardController> _board = Child("Board");
  Engine::Ref<BoardAnimationController> _animations = Child("Board");
  Engine::Ref<GameUIController> _ui = Child("Ui");
  Engine::Ref<GameAudioController> _audio;
  Engine::Ref<MatchBanner> _banner = Child("Banner");
  Engine::Ref<BoosterBrief> _brief = Child("Brief");
  Engine::Ref<FtueHelper> _hint = Child("Hint");
  Engine::Ref<Engine::Object> _attack_veil = Child("AttackVeil");
  Engine::Ref<Engine::Particles> _flights = Child("Flights");
  Engine::Ref<UI::Tooltip> _shield_tooltip = Child("ShieldTooltip");
  Engine::Ref<Engine::Button> _skip = Child("Skip");
  Engine::Ref<Engine::Button> _menu_button = Child("MenuButton");
  Engine::Ref<DropdownMenu> _menu = Child("Menu");
  Engine::Ref<TechnicalLossController> _rival_away = Child("RivalAway");
  Engine::Ref<Engine::Object> _connection_lost = Child("ConnectionLost");
};

}  // namespace Glintara::Views::Game
