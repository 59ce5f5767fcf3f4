#pragma once

#include "engine/runtime/task.h"

/// Tells players how a duel has ended while they were away, because the connection was lost for too
/// long, or the game was closed. The data for that is kept when the program ends.
namespace Glintara::Systems::UnseenEnd {

/// Call this when the duel is on the screen.
void Remember();
/// Call this when the player asks for a duel, or is ready for one with a friend: it may begin and
/// end without them.
void RememberSearch();
/// Whether the duel that was on the screen, or was to begin, is one between friends. After a new
/// login, nobody else knows.
bool IsWithFriend();
/// Call this when the player will see the end of the duel.
void Forget();

/// Call this before the lobby opens, whose friends comment on the last duel: one that doesn't count
/// was neither won nor lost.
void CorrectResult();
/// In the lobby: says what has become of it. Ends at once when there is nothing to say.
Engine::Task<> Tell();

}  // namespace Glintara::Systems::UnseenEnd
