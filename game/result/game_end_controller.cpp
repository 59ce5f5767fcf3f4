#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "framework/display/text_utils.h"
#include "game/match3/duel/game_manager.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/requests.h"
#include "game/result/match_rewards.h"
#include "game/result/rematch_view.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/systems/challenge_system.h"
#include "game/shell/systems/game_end_state_system.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using Data::GameManager;
using Network::GameService;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Format;
using Qorvel::Core::ToText;

namespace {

/// One of the two who have played.
class PlayerResult final : public Component {
 public:
  void Show(const Network::Socket::Response::PlayerInfo& player, int score) {
    _name->SetText(Qtr::Utils::TextUtils::GetShortName(player.Name.value_or("")));
    _score->SetText(ToText(score));
  }

 protected:
  void Bind(Fields& fields) override {
    fields.Child("Name", _name);
    fields.Child("Score", _score);
  }

 private:
  Ref<Text> _name;
  Ref<Text> _score;
};

class CurrencyView final : public Component {
 public:
  void Show(std::string_view picture, const MatchReward& reward) {
    _icon->SetPicture(picture);
    _amount->SetText((reward.Base > 0 ? "+" : "") + ToText(reward.Total()));
    _amount->Owner().SetSize({_amount->Width(), _amount->Owner().Size().y});
    _multiplier->SetText(Format("x{0}", reward.Multiplier));
    _flame->SetActive(reward.Multiplier > 1);
    Owner().SetActive(true);
  }

 protected:
  void Bind(Fields& fields) override {
    fields.Child("Icon", _icon);
    fields.Child("Amount", _amount);
    fields.Child("Flame", _flame);
    fields.Child("Multiplier", _multiplier);
  }

 private:
  Ref<Image> _icon;
  Ref<Text> _amount;
  Ref<Object> _flame;
  Ref<Text> _multiplier;
};

/// The match as its winner sees it, or its loser.
class MatchResult final : public Component {
 public:
  void Show(const Data::GameData& match) {
    _you->Show(match.MyPlayerInfo(), match.MyScore());
    _rival->Show(match.TheirPlayerInfo(), match.TheirScore());
    Owner().SetActive(true);
  }

  void Show(const MatchRewards& rewards) {
    if (rewards.Trophies) _trophies->Show("icon_trophy", *rewards.Trophies);
    if (rewards.Batteries) _trophies->Show("icon_battery", *rewards.Batteries);
    if (rewards.Coins) _coins->Show("icon_coin", *rewards.Coins);
    _rewards->SetActive(rewards.Trophies || rewards.Batteries || rewards.Coins);
    _shown = rewards;
  }

  /// What has been won flies to the rest.
  void Collect() const {
    const auto& flights = SignalBus::Get<Config::PlayCurrencyAnimationSignal>();
    if (!_shown.Coins) return;
    flights.Emit(EEffectType::Coin, _coins->Owner().Position());
    if (_shown.Trophies) flights.Emit(EEffectType::Trophy, _trophies->Owner().Position());
  }

 protected:
  void Bind(Fields& fields) override {
    fields.Child("You", _you);
    fields.Child("Rival", _rival);
    fields.Child("Rewards", _rewards);
    fields.Child("Trophies", _trophies);
    fields.OptionalChild("Coins", _coins);  // only winners get some
  }

 private:
  Ref<PlayerResult> _you;
  Ref<PlayerResult> _rival;
  Ref<Object> _rewards;
  Ref<CurrencyView> _trophies;
  Ref<CurrencyView> _coins;
  MatchRewards _shown;
};

/// Shows how the match has ended, and leads back to the lobby.
class GameEndController final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Child("Won", _won);
    fields.Child("Lost", _lost);
    fields.Child("Exit", _exit);
    fields.Child("Exit/Text", _exit_text);
    fields.Child("Rematch", _rematch);
    fields.Child("Header", _header);
  }

  void OnEnable() override {
    const GameManager& match = GameManager::Current();
    MatchResult& result = match.HasWon() ? *_won : *_lost;
    result.Show(match.Data());
    if (match.InTutorial()) {
      _exit_text->SetKey("Lobby/tutorial_end_start");
      _header->SetActive(false);
    } else if (!Systems::ChallengeSystem::Current().ChallengeGame()) {
      result.Show(Rewards(match.HasWon()));
    }
    Celebrate(result, match.HasWon());

    UntilDisabled() += _exit->OnClick([this] { Leave(); });
  }

 private:
  static MatchRewards Rewards(bool has_won) {
    const auto& end = Systems::GameEndStateSystem::Current();
    return MatchRewards::Of(end.GameEndResponse(), has_won,
                            {.Trophies = end.LastTrophyCount(),
                             .MaxTrophies = Data::EpisodesModel::Current().GetMaxTrophy(),
                             .IsStreakActive = Data::StreakModel::Current().IsStreakActive(),
                             .LeagueMultiplier = Data::LeagueModel::Current().CachedMultiplier()});
  }

  Task<> Celebrate(const MatchResult& result, bool has_won) {
    using Systems::Audio::SoundType;
    co_await Delay(1s, CancelOnDestroy());
    if (!IsAlive()) co_return;
    Systems::Audio::AudioPlayer::PlaySfx(has_won ? SoundType::Win : SoundType::Lose);
    result.Collect();
  }

  void Leave() {
    _exit->SetInteractable(false);
    _rematch->Stop();
    GameManager& match = GameManager::Current();
    const bool is_at_table =
        !match.InTutorial() && !match.DidPlayerLeaveTable() && !match.DidEnemyLeaveTable();
    match.CompleteTutorial();
    if (is_at_table) {
      GameService::Current().SendRequest(Network::Socket::Request::LeaveTableRequest());
    }
    match.SetDidPlayerLeaveTable(false);
    match.SetDidEnemyLeaveTable(false);
    SignalBus::Get<Config::ChangeSceneSignal>().Emit("LobbyScene");
  }

  Ref<MatchResult> _won;
  Ref<MatchResult> _lost;
  Ref<Button> _exit;
  Ref<Text> _exit_text;
  Ref<RematchView> _rematch;
  Ref<Object> _header;
};

const LayoutTag<PlayerResult> PlayerTag("PlayerResult");
const LayoutTag<CurrencyView> CurrencyTag("CurrencyView");
const LayoutTag<MatchResult> ResultTag("MatchResult");
const LayoutTag<GameEndController> Tag("GameEndController");

}  // namespace

}  // namespace Glintara::Views::Game
