/*
 * Chooses targets from sets of tiles. Super stones get a whole color, while propellers go through
 * the power-ups by rank and turn to a random stone when none is free. Only that last step uses
 * random numbers.
 */
#include "game/match3/moves/blast_targets.h"

namespace Glintara::Core::Match3 {

using enum EItemType;

TileSet GetMostFrequentStones(const BoardState& board, TileSet avoided) {
  TileSet most_frequent;
  int most = 0;
  // Of equally frequent colors, the first one here wins.
  for (const EItemType color : {Blue, Red, Yellow, Green, Pink, Orange}) {
    const TileSet stones = board.TilesWith(color);
    // Avoided stones don't count here but are still returned with their color. If no stone counts,
    // the result is empty.
    const int count = (stones - avoided).Count();
    if (count > most) {
      most_frequent = stones;
      most = count;
    }
  }
  return most_frequent;
}

int PickPropellerTarget(const BoardState& board, TileSet avoided, Engine::Random& random) {
  // Both directions share one rank, so the rocket on the lowest tile wins.
  const TileSet rockets = board.TilesWith(HorizontalRocket) | board.TilesWith(VerticalRocket);
  for (const TileSet wanted :
       {board.TilesWith(SuperStone), board.TilesWith(Bomb), rockets, board.TilesWith(Propeller)}) {
    const TileSet free = wanted - avoided;
    if (!free.IsEmpty()) return free.Lowest();
  }
  return PickRandomStone(board, avoided, random);
}

int PickRandomStone(const BoardState& board, TileSet avoided, Engine::Random& random) {
  TileSet free = board.Stones() - avoided;
  if (free.IsEmpty()) return random.Range(0, board.Grid().TileCount());
  // Drops a random number of the lowest tiles, at most all but one. With 2, 3, 8 and 11 free,
  // skipping two gives 8.
  for (int skipped = random.Range(0, free.Count()); skipped > 0; --skipped) {
    free.Remove(free.Lowest());
  }
  return free.Lowest();
}

}  // namespace Glintara::Core::Match3
