#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/continuous_task_runner.h"
#include "game/duel/game_manager.h"
#include "game/meta/league/league_tasks.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/requests.h"
#include "game/result/rematch_view.h"
#include "game/result/result_view.h"
#include "game/result/rewards_view.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/signals/league_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/sounds/audio_player.h"
#include "game/systems/challenge_system.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/unseen_end.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Data::GameManager;
using Systems::Audio::SoundType;

namespace {

MatchRewards RewardsOf(bool has_won) {
  const auto& end = Systems::GameEndStateSystem::Current();
  return MatchRewards::Of(end.GameEndResponse(), has_won,
                          {.Trophies = end.LastTrophyCount(),
                           .MaxTrophies = Data::EpisodesModel::Current().GetMaxTrophy(),
                           .IsStreakActive = Data::StreakModel::Current().IsStreakActive(),
                           .LeagueMultiplier = Data::LeagueModel::Current().CachedMultiplier()});
}

/// Shows how the match has ended and what it has brought, then what the player can do next.
class GameEndController final : public Component {
 protected:
  void OnEnable() override {
    const GameManager& match = GameManager::Current();
    _lesson->SetActive(match.InTutorial());
    _header->SetActive(!match.InTutorial());
    _start->Owner().SetActive(match.InTutorial());
    _exit->Owner().SetActive(!match.InTutorial());
    if (match.InTutorial()) {
      auto& lesson = *_lesson->Get<CanvasGroup>();
      lesson.SetAlpha(0);
      Tween::Fade(lesson, 1, 0.4s).SetDelay(2s);
    }
    if (!match.InTutorial()) Systems::UnseenEnd::Forget();  // the player sees it now
    Present(match.HasWon());
    ShowRewards(match.HasWon());
    for (Button* button : {&*_start, &*_exit}) {
      UntilDisabled() += button->OnClick([this] { Leave(); });
    }
    UntilDisabled() += Network::GameService::Current().OnDisconnected(
        [this](auto) { _offers.Pause(); });  // the lobby after the next login will show them
  }

  /// Whoever leaves early sees in the next screen what the match has brought.
  void OnDisable() override {
    for (const EEffectType type : {EEffectType::Trophy, EEffectType::Coin}) {
      Pennoro::Core::Signals::SignalBus::Get<Config::AnimationCompletedSignal>().Emit(type);
    }
  }

 private:
  Task<> Present(bool has_won) {
    ResultView& result = has_won ? *_won : *_lost;
    result.Enter(GameManager::Current());
    _choices->SetAlpha(0);
    _choices->SetTouchable(false);
    co_await Delay(1s);
    Systems::Audio::AudioPlayer::PlaySfx(has_won ? SoundType::Win : SoundType::Lose);
    result.Crown();

    co_await Delay(0.5s);
    _choices->SetTouchable(true);
    Tween::Fade(*_choices, 1, 0.25s);
    if (!Counts()) co_return;
    _offers.AddTask(Tasks::ShowSaveMultiplierPopupTask::Execute);
    // The server may not have sent the offer yet.
    _next_offer =
        Pennoro::Core::Signals::SignalBus::Get<Config::SaveMultiplierSignal>().AddListener(
            [this] { _offers.AddTask(Tasks::ShowSaveMultiplierPopupTask::Execute); });
  }

  /// A loss shows its cost at once, a win its rewards shortly before the winner is crowned.
  Task<> ShowRewards(bool has_won) {
    if (!Counts()) co_return;
    if (has_won) co_await Delay(0.75s);
    _rewards->Show(RewardsOf(has_won));
  }

  static bool Counts() {
    return !GameManager::Current().InTutorial() &&
           !Systems::ChallengeSystem::Current().ChallengeGame();
  }

  void Leave() {
    _start->SetInteractable(false);
    _exit->SetInteractable(false);
    _rematch->Stop();
    _next_offer.End();  // the lobby will show it
    _offers.Clear();
    GameManager& match = GameManager::Current();
    const bool is_at_table =
        !match.InTutorial() && !match.DidPlayerLeaveTable() && !match.DidEnemyLeaveTable();
    match.CompleteTutorial();
    if (is_at_table) {
      Network::GameService::Current().SendRequest(Network::Socket::Request::LeaveTableRequest());
    }
    Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Lobby);
  }

  Ref<ResultView> _won = Child("Won");
  Ref<ResultView> _lost = Child("Lost");
  Ref<RewardsView> _rewards = Child("Rewards");
  Ref<Object> _lesson = Child("Lesson");  // shown in place of the rewards after the tutorial
  Ref<CanvasGroup> _choices = Child("Choices");
  Ref<RematchView> _rematch = Child("Rematch");
  Ref<Button> _start = Child("Start");  // shown in place of the other buttons after the tutorial
  Ref<Button> _exit = Child("Exit");
  Ref<Object> _header = Child("Header");
  Handle _next_offer;
  Qtr::Tasks::ContinuousTaskRunner _offers;  // to buy lost multipliers back
};

const LayoutTag<GameEndController> Tag("GameEndController");

}  // namespace

}  // namespace Glintara::Views::Game
