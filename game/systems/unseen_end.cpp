#include "game/systems/unseen_end.h"

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/record_json.h"
#include "core/text/text.h"
#include "engine/storage/texts.h"
#include "game/duel/game_manager.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/systems/challenge_system.h"

namespace Glintara::Systems::UnseenEnd {

using Data::PlayerPreferences;

namespace {

constexpr auto DuelKey = "UnseenDuel";

/// What the player had before the duel ended.
struct Duel {
  std::int64_t GameCount = 0;
  std::int64_t Trophies = 0;
  bool IsWithFriend = false;
  bool IsSearch = false;  // nobody knows whether it has begun

  static void Members(auto& r, auto&& member) {
    member("games", r.GameCount);
    member("trophies", r.Trophies);
    member("friend", r.IsWithFriend);
    member("search", r.IsSearch);
  }
};

/// `Over` is how a duel with a friend ends, which counts for nothing.
enum class End { BrokenOff, Over, Won, Lost };

/// Compares what the player has now, because the server doesn't send the result again.
End EndOf(const Duel& duel) {
  const auto& user = Data::UserDataModel::Current();
  if (user.GameCount() == duel.GameCount && user.Trophy() == duel.Trophies) return End::BrokenOff;
  if (duel.IsWithFriend) return End::Over;
  return Data::StreakModel::Current().CurrentStreakProgress() > 0 ? End::Won : End::Lost;
}

std::string Describe(const Duel& duel) {
  auto& texts = Engine::Texts::Current();
  const std::int64_t lost = duel.Trophies - Data::UserDataModel::Current().Trophy();
  switch (EndOf(duel)) {
    case End::BrokenOff:
      return texts.Get("Lobby/duel_broken_off");
    case End::Over:
      return texts.Get("Lobby/duel_over");
    case End::Won:
      return texts.Get("Lobby/duel_won");
    case End::Lost:
      break;
  }
  if (lost <= 0) return texts.Get("Lobby/duel_lost");
  return Qorvel::Core::Format(texts.Get("Lobby/duel_cost"), lost);
}

std::optional<Duel> Remembered() {
  const std::string stored = PlayerPreferences::Current().GetString(DuelKey);
  if (stored.empty()) return {};
  return Qorvel::FromJson<Duel>(stored);
}

/// None, too, when a search has led to no duel.
std::optional<Duel> Ended() {
  const auto duel = Remembered();
  if (duel && duel->IsSearch && EndOf(*duel) == End::BrokenOff) return {};
  return duel;
}

void Keep(bool is_search) {
  const auto& user = Data::UserDataModel::Current();
  const auto& challenges = ChallengeSystem::Current();
  const Duel duel{.GameCount = user.GameCount(),
                  .Trophies = user.Trophy(),
                  .IsWithFriend = challenges.ChallengeActive() || challenges.ChallengeGame(),
                  .IsSearch = is_search};
  auto& preferences = PlayerPreferences::Current();
  preferences.SetString(DuelKey, Qorvel::ToJson(duel));
  preferences.Save();  // the game may be killed in the middle of the duel
}

}  // namespace

void Remember() {
  // A login may have told of its end already, while the duel was still on its way to the screen.
  const auto last = Remembered();
  if (!last || !last->IsSearch || EndOf(*last) == End::BrokenOff) Keep(false);
}

void RememberSearch() {
  Keep(true);
}

bool IsWithFriend() {
  const auto duel = Remembered();
  return duel && duel->IsWithFriend;
}

void Forget() {
  auto& preferences = PlayerPreferences::Current();
  preferences.DeleteKey(DuelKey);
  preferences.Save();  // nobody is told again after a crash
}

void CorrectResult() {
  const auto duel = Ended();
  if (!duel) return;
  const End end = EndOf(*duel);
  if (end == End::Won || end == End::Lost) {
    PlayerPreferences::Current().SetBool(Data::GameManager::HasWonKey, end == End::Won);
  } else {
    PlayerPreferences::Current().DeleteKey(Data::GameManager::HasWonKey);
  }
}

Engine::Task<> Tell() {
  const auto duel = Ended();
  if (!duel) co_return Forget();
  const std::string told = PlayerPreferences::Current().GetString(DuelKey);
  auto& texts = Engine::Texts::Current();
  const auto popup = co_await Views::Popup::ShowInfo({.Title = texts.Get("Lobby/your_duel"),
                                                      .Description = Describe(*duel),
                                                      .ActionButtonText = texts.Get("Lobby/ok"),
                                                      .HasCloseButton = false});
  if (!popup) co_return;
  // Whoever is called away before they have read it is told again. Meanwhile they may have got
  // ready for a friend's duel.
  const bool is_read = co_await popup->Answer() == Views::Popup::InfoAnswer::Action;
  if (is_read && PlayerPreferences::Current().GetString(DuelKey) == told) Forget();
  if (popup) co_await popup->Closed();
}

}  // namespace Glintara::Systems::UnseenEnd
