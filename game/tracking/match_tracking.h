#pragma once

#include <cstdint>
#include <string>

#include "engine/runtime/clock.h"

/// Events about a match: its start, each of the player's turns, and its end. There are none in
/// practice and in the tutorial. `MatchCounts` counts what happens in between.
namespace Glintara::Tracking {

namespace GameStartTrackingHelper {

// Where matches are started from.
inline constexpr auto DirectoryPlayLobby = "play_lobby";
inline constexpr auto DirectoryRematch = "rematch_first_directory";
inline constexpr auto DirectoryChallenge = "challenge_friend";

/// A button that leads to a match has been pressed.
void SetGameStartDirectory(const std::string& directory);

/// The match screen opens. It may do so several times in a match, which starts only once.
void TrackGameStart(bool is_bot_active);

}  // namespace GameStartTrackingHelper

namespace RoundEndTrackingHelper {

/// How long the turns of the match that begins will be.
void SetTotalGivenTime(Engine::Seconds time);

// These look whose turn it is themselves.
void StartTurn();
void StartAttackTurn();
/// Before the turn passes to the other player.
void TrackRoundEnd();

}  // namespace RoundEndTrackingHelper

namespace GameEndTrackingHelper {

inline constexpr auto GameEndResultLeave = "leave";
inline constexpr auto GameEndResultWin = "win";
inline constexpr auto GameEndResultLose = "lose";

/// Once a player has left, later results are ignored.
void SetGameEndResult(const std::string& result);
/// The score that is shown.
void SetTotalScore(bool is_mine, int score);
void SetTrophyChange(std::int64_t change);
void SetCoinChange(std::int64_t change);

/// Tells the end of the last match, unless that was done before. The lobby asks for it, too,
/// because the game may have been closed before the match was settled.
void TrackGameEnd();

}  // namespace GameEndTrackingHelper

}  // namespace Glintara::Tracking
