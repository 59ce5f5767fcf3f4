/*
 * Lets the guides at the table talk to players whose episode index is still 0. Enabling picks one
 * conversation from the number of matches and the last result, and hides the boy for the one that
 * is held without him. Two lobby signals then start it, and a counter keeps returns to the Play
 * page from repeating it again and again.
 */
#include <algorithm>
#include <array>
#include <cstddef>
#include <span>

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/texts.h"
#include "game/duel/game_manager.h"
#include "game/lobby/table_talk.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Config::LobbyPage;
using Pennoro::Core::Signals::SignalBus;

namespace {

constexpr std::array First{Line{Guide::Girl, "Talk/first_girl"}, Line{Guide::Boy, "Talk/first_boy"},
                           Line{Guide::Bird, "Talk/first_bird"}};
constexpr std::array Won{Line{Guide::Girl, "Talk/won_girl"}, Line{Guide::Boy, "Talk/won_boy"}};
constexpr std::array WonAgain{Line{Guide::Girl, "Talk/won_again_girl"},
                              Line{Guide::Bird, "Talk/won_again_bird"},
                              Line{Guide::Girl, "Talk/won_again_girl_2"}};
constexpr std::array Lost{Line{Guide::Girl, "Talk/lost_girl"}, Line{Guide::Bird, "Talk/lost_bird"},
                          Line{Guide::Girl, "Talk/lost_girl_2"}};
/// The boy is missing in this conversation, because he is playing elsewhere.
constexpr std::array WithoutBoy{Line{Guide::Girl, "Talk/without_boy_girl"},
                                Line{Guide::Girl, "Talk/without_boy_girl_2"}};

/// What the friends talk about after so many matches, and depending on how the last one went.
std::span<const Line> Conversation(std::int64_t matches) {
  const auto& preferences = Data::PlayerPreferences::Current();
  const bool has_won = preferences.GetBool(Data::GameManager::HasWonKey);
  // Matches without a stored result get this conversation. Before the first match a missing key
  // doesn't matter, because both sides of the first choice are the same.
  if (matches > 0 && !preferences.HasKey(Data::GameManager::HasWonKey)) return WithoutBoy;
  struct Choice {
    std::span<const Line> after_win;
    std::span<const Line> after_loss;
  };
  // The index is the number of matches, and the last entry serves all higher counts. Two matches
  // and a loss pick Lost from the third entry; nine matches are clamped to 6 and pick WithoutBoy
  // either way.
  const std::array<Choice, 7> choices{{{First, First},
                                       {Won, Lost},
                                       {WonAgain, Lost},
                                       {WithoutBoy, Lost},
                                       {Won, WithoutBoy},
                                       {WonAgain, Lost},
                                       {WithoutBoy, WithoutBoy}}};
  const auto last = static_cast<std::int64_t>(choices.size() - 1);
  const Choice& choice =
      choices.at(static_cast<std::size_t>(std::clamp<std::int64_t>(matches, 0, last)));
  // The spans point to constants of the file, not into the local table, so they stay valid after
  // the return.
  return has_won ? choice.after_win : choice.after_loss;
}

/// In the first episode, the friends at the table have something to say: when the lobby has opened,
/// and once more when the player comes back from another page.
class FirstEpisodeGreeting final : public Component {
 protected:
  void Bind(Fields&) override { _talk = Owner().Get<TableTalk>(); }

  void OnEnable() override {
    const auto& user = Data::UserDataModel::Current();
    // Beyond the first episode nothing is registered, so neither signal can start a talk.
    if (user.EpisodeIndex() > 0) return;
    if (user.GameCount() == 0) FirstTimeConfig::SetDone(FirstTime::Lobby);
    _conversation = Conversation(user.GameCount());
    // Spans have no equality operator, so addresses are compared. This works because Conversation
    // returns a span over that very array.
    _boy->SetActive(_conversation.data() != WithoutBoy.data());

    UntilDisabled() +=
        SignalBus::Get<Config::LobbyTasksCompleteSignal>().AddListener([this] { Greet(); });
    UntilDisabled() +=
        SignalBus::Get<Config::LobbyPageChangeCompleteSignal>().AddListener([this](LobbyPage page) {
          if (page != LobbyPage::Play) return _talk->Hush();
          // A count of 1 means that the opening talk was started and this is the first return. At
          // 0 that talk is still to come, and from 2 on the friends stay silent here.
          if (_greetings == 1) Greet();
        });
    UntilDisabled() += Texts::Current().OnLanguageChanged([this] { _talk->Hush(); });
  }

 private:
  void Greet() {
    ++_greetings;
    _talk->Hold(_conversation);
  }

  Ref<TableTalk> _talk;
  Ref<Object> _boy = Child("Boy");
  std::span<const Line> _conversation;
  // Not reset on enabling, so it counts over the whole life of the component.
  int _greetings = 0;
};

const LayoutTag<FirstEpisodeGreeting> Tag("FirstEpisodeGreeting");

}  // namespace

}  // namespace Glintara::Views::Lobby
