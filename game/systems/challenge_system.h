#pragma once

#include <cstdint>
#include <deque>
#include <stop_token>
#include <string>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "game/boosters/booster_selection.h"
#include "game/boosters/challenge.h"

namespace Glintara::Network::Socket::Response {
struct FriendChallengeResponse;
struct JoinChallengeResponse;
struct StartGameResponse;
}  // namespace Glintara::Network::Socket::Response

namespace Glintara::Systems {

/// Duels between friends: one challenges the other, both choose their boosters, and the match
/// begins.
class ChallengeSystem {
 public:
  static ChallengeSystem& Current() { return *Engine::current<ChallengeSystem>; }

  ChallengeSystem();
  ~ChallengeSystem();

  void SendChallengeRequest(std::int64_t friend_uid);

  /// The player gives up waiting for the match.
  void LeaveTable();

  /// Whether the player and a friend have agreed to play, and their match hasn't begun.
  bool ChallengeActive() const { return _is_active; }
  /// In real time: until then, both can choose boosters. It has passed when the server doesn't say.
  Engine::Seconds ChoiceEndsAt() const { return _choice_ends_at; }
  /// The last match came from a challenge, and counts for nothing.
  bool ChallengeGame() const { return _is_challenge_game; }
  void ResetChallengeGame() { _is_challenge_game = false; }
  /// Of the other player in the match. Whoever came with a challenge is a friend, even before the
  /// list of friends has been fetched.
  std::string RivalName() const;

 private:
  void Receive(const Network::Socket::Response::FriendChallengeResponse& challenge);
  /// A friend whom the player has challenged won't play.
  void FailToChallenge(const Network::Socket::Response::FriendChallengeResponse& failure);

  /// Shows the challenges that wait, one after the other.
  Engine::Task<> OfferChallenges(std::stop_token end);
  // They end the question when the server has answered, whatever it says.

  Engine::Task<> Accept(std::stop_source question);
  static Engine::Task<> Deny(std::int64_t friend_uid, std::stop_source question = {});

  Engine::Task<> SitDown(Network::Socket::Response::JoinChallengeResponse table);
  Engine::Task<> SelectBoosters(std::stop_token end_of_table);
  Engine::Task<> StartMatch(Network::Socket::Response::StartGameResponse match,
                            std::stop_token end_of_table);
  void ClearTable();

  /// The last one. The server may not say whom an error is about.
  std::int64_t _challenged_friend = 0;

  std::deque<Views::Popup::ChallengePopupData> _incoming_challenges;
  /// The one that the player is asked about. Nobody has the id 0.
  Views::Popup::ChallengePopupData _challenge;
  /// Closes the question, even if it is still opening.
  std::stop_source _end_of_challenge;
  bool _is_offering = false;
  /// Why an accepted challenge leads nowhere. Ends when the player has read it.
  Engine::Task<> _explanation = Engine::Task<>::Done();

  bool _is_active = false;
  Engine::Seconds _choice_ends_at{0};
  bool _is_challenge_game = false;
  /// If so, the "MatchMakeScene" is shown before the match.
  bool _has_chosen_boosters = false;
  /// Whether the player has left the table, and not the friend.
  bool _has_left = false;
  std::stop_source _table;
  Engine::Lifetime _at_table;
  Engine::Ref<Views::Popup::BoosterSelection> _booster_selection;

  std::stop_source _end;
  Engine::Lifetime _listening;
  Engine::MakeCurrent<ChallengeSystem> _current{*this};
};

}  // namespace Glintara::Systems
