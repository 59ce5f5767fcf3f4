#include <algorithm>
#include <array>
#include <cstddef>
#include <string>

#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "game/lobby/speech_bubble.h"
#include "game/match3/duel/game_manager.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using Config::LobbyPage;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// What the friends say after so many matches, and depending on how the last one went.
std::string Greeting() {
  struct Line {
    const char* after_win;
    const char* after_loss;
  };
  constexpr std::array<Line, 7> Lines{{{"greeting_first", "greeting_first"},
                                       {"greeting_won", "greeting_lost"},
                                       {"greeting_won_again", "greeting_lost"},
                                       {"greeting_ready", "greeting_lost"},
                                       {"greeting_won", "greeting_ready"},
                                       {"greeting_won_again", "greeting_lost"},
                                       {"greeting_ready", "greeting_ready"}}};
  const auto& user = Data::UserDataModel::Current();
  const auto matches = static_cast<std::size_t>(std::max<std::int64_t>(user.GameCount(), 0));
  const Line& line = Lines[std::min(matches, Lines.size() - 1)];
  const bool has_won = Qorvel::Core::Util::Preferences().GetBool(Data::GameManager::HasWonKey);
  std::string words = has_won ? line.after_win : line.after_loss;
  if (words == "greeting_lost" && !Data::GameManager::Current().WasClose())
    words = "greeting_again";
  return Qorvel::Core::Format(Texts::Current().Get("Lobby/" + words),
                              Qtr::Utils::TextUtils::GetShortName(user.Name()));
}

/// In the first episode, the friends at the table greet the player: when the lobby has opened, and
/// once more when the player comes back from another page.
class FirstEpisodeGreeting final : public Component {
 protected:
  void Bind(Fields& fields) override { fields.Child("Greeting", _speech); }

  void OnEnable() override {
    if (Data::UserDataModel::Current().EpisodeIndex() > 0) return;
    UntilDisabled() +=
        SignalBus::Get<Config::LobbyTasksCompleteSignal>().AddListener([this] { Greet(); });
    UntilDisabled() +=
        SignalBus::Get<Config::LobbyPageChangeCompleteSignal>().AddListener([this](LobbyPage page) {
          if (page != LobbyPage::Play) return _speech->Hush();
          if (_greetings == 1) Greet();
        });
    UntilDisabled() += Texts::Current().OnLanguageChanged([this] { _speech->Hush(); });
  }

 private:
  void Greet() {
    if (_speech->Owner().IsActive()) return;
    ++_greetings;
    _speech->Say(Greeting());
  }

  Ref<SpeechBubble> _speech;
  int _greetings = 0;
};

const LayoutTag<FirstEpisodeGreeting> Tag("FirstEpisodeGreeting");

}  // namespace

}  // namespace Glintara::Views::Lobby
