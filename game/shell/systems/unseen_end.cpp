/*
 * Keeps a note of the running duel in the preferences, so that the lobby can tell the player how
 * it ended if they missed it. `Remember` writes the note and `Forget` deletes it; a note that is
 * still there when `Tell` runs belongs to an end that nobody saw.
 */
#include "game/shell/systems/unseen_end.h"

#include <cstdint>
#include <optional>
#include <string>

#include "core/files/preferences.h"
#include "core/json/record_json.h"
#include "core/text/text.h"
#include "engine/storage/texts.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/systems/challenge_system.h"

namespace Glintara::Systems::UnseenEnd {

using Qorvel::Core::Util::Preferences;

namespace {

constexpr auto DuelKey = "UnseenDuel";

/// Whose duel it is, and what they had before it ended.
struct Duel {
  std::int64_t UserId = 0;
  std::int64_t GameCount = 0;
  std::int64_t Trophies = 0;
  bool IsWithFriend = false;

  // Notes from an earlier run are read by these names, so renaming one affects those already
  // stored.
  static void Members(auto& r, auto&& member) {
    member("user", r.UserId);
    member("games", r.GameCount);
    member("trophies", r.Trophies);
    member("friend", r.IsWithFriend);
  }
};

/// Finds out how the duel has ended by comparing what the player has now, because the server
/// doesn't send its result again.
std::string Describe(const Duel& duel) {
  auto& texts = Engine::Texts::Current();
  const auto& user = Data::UserDataModel::Current();
  // Positive when trophies are gone: 120 before and 112 now gives 8.
  const std::int64_t lost = duel.Trophies - user.Trophy();
  // Has to come first: with nothing changed, a streak from before the duel would otherwise pass
  // for a win.
  if (user.GameCount() == duel.GameCount && lost == 0) return texts.Get("Lobby/duel_broken_off");
  if (duel.IsWithFriend) return texts.Get("Lobby/duel_over");
  // Takes a running streak as the sign of a win; only after that do the trophies tell whether the
  // loss has cost any.
  if (Data::StreakModel::Current().CurrentStreakProgress() > 0) return texts.Get("Lobby/duel_won");
  if (lost <= 0) return texts.Get("Lobby/duel_lost");
  return Qorvel::Core::Format(texts.Get("Lobby/duel_cost"), lost);
}

}  // namespace

void Remember() {
  const auto& user = Data::UserDataModel::Current();
  const Duel duel{.UserId = user.UserId(),
                  .GameCount = user.GameCount(),
                  .Trophies = user.Trophy(),
                  .IsWithFriend = ChallengeSystem::Current().ChallengeGame()};
  // There is one key, so a new duel replaces the note of the one before.
  Preferences().SetString(DuelKey, Qorvel::ToJson(duel));
}

void Forget() {
  Preferences().DeleteKey(DuelKey);
}

Engine::Task<> Tell() {
  const std::string stored = Preferences().GetString(DuelKey);
  if (stored.empty()) co_return;
  // Deleted before anything is shown, so the player is told at most once, and a note that is
  // unreadable or another user's goes too.
  Forget();
  const auto duel = Qorvel::FromJson<Duel>(stored);
  if (!duel || duel->UserId != Data::UserDataModel::Current().UserId()) co_return;
  auto& texts = Engine::Texts::Current();
  const auto popup = co_await Views::Popup::ShowInfo({.Title = texts.Get("Lobby/your_duel"),
                                                      .Description = Describe(*duel),
                                                      .ActionButtonText = texts.Get("Lobby/ok"),
                                                      .HasCloseButton = false});
  // Ends only when the player has closed the popup, so the caller can show its next one
  // afterwards.
  if (popup) co_await popup->Closed();
}

}  // namespace Glintara::Systems::UnseenEnd
