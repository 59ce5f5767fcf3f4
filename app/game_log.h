#pragma once

namespace Glintara {

/// The game's log, as long as this lives. It has to outlive all else.
class GameLog {
 public:
  GameLog();
  ~GameLog();
  GameLog(const GameLog&) = delete;
  GameLog& operator=(const GameLog&) = delete;
};

}  // namespace Glintara
