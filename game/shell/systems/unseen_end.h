#pragma once

#include "engine/runtime/task.h"

/// A duel may end while its player is away: the connection was lost for too long, or the game was
/// closed. What they read of it then outlives the program, as the duel does.
namespace Glintara::Systems::UnseenEnd {

/// The duel is on the screen.
void Remember();
/// Its end will be seen.
void Forget();

/// In the lobby: says what has become of it. Ends at once when there is nothing to say.
Engine::Task<> Tell();

}  // namespace Glintara::Systems::UnseenEnd
