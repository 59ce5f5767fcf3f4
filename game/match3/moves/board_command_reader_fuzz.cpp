// Reads command logs of any numbers, and replays them on a board.

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <vector>

#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/replay.h"
#include "game/match3/tiles/board_drawing.h"

using namespace Glintara::Core::Match3;

namespace {

/// With power-ups that set off each other, and with every obstacle.
Board FullBoard() {
  Board board = DrawBoard({
      "RBGRBGRB",
      "YPOYPYYP",
      "GRGRBGPY",
      "OYPBPOBG",
      "ROBRBGRB",
      "YPo|xo*P",
      "GRB-BGRB",
      "OYPYPOPY",
  });
  board.SetObstacle(10, EObstacleType::Mine);
  board.SetObstacle(28, EObstacleType::Ice);
  board.SetObstacle(30, EObstacleType::Ivy);
  return board;
}

}  // namespace

/// A byte is a number of the log: only shuffles have higher ones.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  static const BoardState board(FullBoard());
  static Replay replay(10, {.Attack = 3, .Score = 3, .Defence = 4});

  const std::vector<int> log(bytes, bytes + size);
  const auto commands = ReadBoardCommands(log);
  if (!commands.IsSuccessful()) return 0;
  const auto replayed = replay.Run(board, commands.SuccessValue());
  if (!replayed.IsSuccessful()) return 0;
  const ReplayedPlay& play = replayed.SuccessValue();
  if (play.HitsMine && (play.Score != 0 || play.HasExtraMove)) std::abort();
  return 0;
}
