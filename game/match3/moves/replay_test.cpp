#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <gtest/gtest.h>
#include <initializer_list>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "game/match3/moves/board_command_serializer.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/combo_type.h"
#include "game/match3/moves/power_up_blast_data.h"
#include "game/match3/moves/testing.h"
#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_shuffler.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/match_finder.h"
#include "game/match3/tiles/move_finder.h"
#include "game/match3/tiles/tile_serialize_utils.h"
#include "game/match3/tiles/tile_utils.h"

// The rival's phone knows a move by its command log alone. So does the replay below, and it has to
// arrive at the very board, score and meter fills that the mover's phone announces.

namespace Glintara::Core::Match3 {
namespace {

void Require(bool condition, const char* what) {
  if (!condition) throw std::logic_error(what);
}

using Hit = PowerUpBlastData;

std::vector<Hit> ReadHits(std::span<const int> numbers) {
  Require(numbers.size() % 3 == 0, "half a hit");
  std::vector<Hit> hits;
  for (std::size_t i = 0; i < numbers.size(); i += 3) {
    hits.push_back({.ItemType = static_cast<EItemType>(numbers[i + 1]),
                    .ObstacleType = static_cast<EObstacleType>(numbers[i + 2]),
                    .TileIndex = numbers[i]});
  }
  return hits;
}

/// Applies a log to a board, record by record, and complains about records that make no sense
/// there, or that are missing.
class Replay {
 public:
  Replay(Board& board, MatchFinder& match_finder) : _board(board), _match_finder(match_finder) {}

  void Run(std::span<const int> log) {
    while (!log.empty()) {
      const auto end = std::ranges::find(log, BoardCommandSerializer::Separator);
      Require(end != log.end(), "record without an end");
      const std::size_t size = end - log.begin();
      Require(size > 0, "empty record");
      const auto type = static_cast<EBoardCommandType>(log[0]);
      const bool belongs_to_chain = type == EBoardCommandType::TriggerPowerUp ||
                                    type == EBoardCommandType::TriggerCombo ||
                                    type == EBoardCommandType::HitMineObstacle;
      if (!belongs_to_chain) EndChain();
      Apply(type, log.subspan(1, size - 1));
      Require(type == EBoardCommandType::HitMineObstacle || HitsMine() == _has_touched_mine,
              "a mine and its record don't agree");
      ++RecordCounts[type];
      log = log.subspan(size + 1);
    }
    EndChain();
  }

  std::map<EBoardCommandType, int> RecordCounts;
  std::map<EItemType, int> StonesEarned;

  bool HitsMine() const { return RecordCounts.contains(EBoardCommandType::HitMineObstacle); }

 private:
  void Apply(EBoardCommandType type, std::span<const int> arguments) {
    const auto expect_arguments = [&](std::size_t least, std::size_t most) {
      Require(least <= arguments.size() && arguments.size() <= most, "wrong number of arguments");
    };
    switch (type) {
      case EBoardCommandType::Spawn:
        expect_arguments(2, 2);
        return Spawn(arguments[0], static_cast<EItemType>(arguments[1]));
      case EBoardCommandType::Shift:
        expect_arguments(2, 2);
        return Shift(arguments[0], arguments[1]);
      case EBoardCommandType::AutoMatch:
        expect_arguments(3, 3);
        return Match(arguments);
      case EBoardCommandType::AutoMerge:
        expect_arguments(7, 9);
        Match(arguments.subspan(3));
        return _board.SetItemAtIndex(arguments[2], static_cast<EItemType>(arguments[1]));
      case EBoardCommandType::ValidSwipe:
        expect_arguments(2, 2);
        return Swipe(arguments[0], arguments[1]);
      case EBoardCommandType::InvalidSwipe:
        return expect_arguments(2, 2);
      case EBoardCommandType::TriggerPowerUp:
        return TriggerPowerUp(arguments[0], static_cast<EItemType>(arguments[1]),
                              ReadHits(arguments.subspan(2)));
      case EBoardCommandType::TriggerCombo:
        return TriggerCombo(arguments[0], arguments[1], ReadHits(arguments.subspan(2)));
      case EBoardCommandType::UseBooster:
        return UseBooster(static_cast<EBoosterType>(arguments[0]), ReadHits(arguments.subspan(2)));
      case EBoardCommandType::Shuffle:
        return Shuffle(arguments);
      case EBoardCommandType::RemoveObstacles:
        expect_arguments(0, 0);
        return _board.RemoveAllObstacles();
      case EBoardCommandType::HitMineObstacle:
        expect_arguments(0, 0);
        return Require(!HitsMine(), "second mine");
      default:
        Require(false, "unknown record");
    }
  }

  void Spawn(int tile, EItemType item) {
    Require(_board.Tiles().at(tile).IsSpawner(), "spawn on a plain tile");
    Require(!_board.Tiles()[tile].HasItem(), "spawn onto an item");
    _board.SetItemAtIndex(tile, item);
  }

  void Shift(int from, int to) {
    const int columns = _board.ColumnCount();
    Require(_board.Tiles().at(from).HasItem(), "shift of nothing");
    Require(!_board.Tiles().at(to).HasItem(), "shift onto an item");
    Require(!_board.IsTileBlocked(from) && !_board.IsTileBlocked(to), "shift of a blocked tile");
    Require(TileUtils::IndexToRow(from, columns) - TileUtils::IndexToRow(to, columns) == 1 &&
                std::abs(TileUtils::IndexToColumn(from, columns) -
                         TileUtils::IndexToColumn(to, columns)) <= 1,
            "shift to a place that isn't below");
    _board.SwipeItems(from, to);
  }

  void Match(std::span<const int> tiles) {
    EItemType color = EItemType::None;
    for (const int tile : tiles) {
      // A power-up of the same swipe may have taken the stone already.
      const EItemType item = _board.Tiles().at(tile).ItemType;
      if (item == EItemType::None) continue;
      Require(ItemUtils::HasColor(item) && (color == EItemType::None || item == color),
              "match of different items");
      color = item;
    }
    for (const int tile : tiles) {
      TryToEarn(tile);
      if (!_board.IsTileBlocked(tile)) _board.RemoveItemAtIndex(tile);
      RemoveObstacle(tile);
    }
  }

  void Swipe(int start, int end) {
    _board.SwipeItems(start, end);
    _lit = {start, end};
    // Where the power-up of a merge is to appear, the stone belongs to the merge and to no blast.
    for (const MatchResult& match : _match_finder.FindMatches(_board)) {
      if (match.PivotTile >= 0) _reserved.insert(match.PivotTile);
    }
  }

  void TriggerPowerUp(int tile, EItemType power_up, std::vector<Hit> hits) {
    const bool is_tap = RecordCounts.empty() || (RecordCounts.size() == 1 && HitsMine());
    Require(is_tap || NextLit() == tile, "not the next power-up to go off");
    Require(_board.GetItemAtIndex(tile) == power_up, "another power-up lies there");
    CheckItems(hits);
    Clear(tile);
    Blast(hits);
    std::erase_if(hits, [&](const Hit& hit) { return _reserved.contains(hit.TileIndex); });
    Light(hits);
  }

  void TriggerCombo(int start, int end, const std::vector<Hit>& hits) {
    const EComboType combo =
        ComboUtils::GetComboType(_board.GetItemAtIndex(start), _board.GetItemAtIndex(end));
    Require(combo != EComboType::None, "no combo lies there");
    // The hits that show what they become instead of what they were.
    std::size_t turned = 0;
    if (combo == EComboType::PropellerAndPowerUp) turned = 1;
    if (combo == EComboType::SuperStoneAndPowerUp) turned = hits.size();

    CheckItems(std::span(hits).first(hits.size() - turned));
    Clear(start);
    Clear(end);
    _reserved.clear();
    for (const Hit& hit : std::span(hits).last(turned)) {
      _board.SetItemAtIndex(hit.TileIndex, hit.ItemType);
      if (!hit.IsBlocked()) _reserved.insert(hit.TileIndex);
    }
    Blast(hits);
    Light(hits);
    // What a propeller carries goes off first, and under ice as well.
    if (combo == EComboType::PropellerAndPowerUp) _lit.insert(_lit.begin(), hits.back().TileIndex);
  }

  void UseBooster(EBoosterType booster, std::span<const Hit> hits) {
    CheckItems(hits);
    if (BoosterUtils::IsAttackBooster(booster)) {
      const std::map<EBoosterType, EObstacleType> obstacles = {
          {EBoosterType::Ice, EObstacleType::Ice},
          {EBoosterType::Ivy, EObstacleType::Ivy},
          {EBoosterType::Mine, EObstacleType::Mine}};
      for (const Hit& hit : hits) {
        Require(_board.GetObstacleAtIndex(hit.TileIndex) == hit.ObstacleType,
                "another obstacle lies there");
      }
      for (const Hit& hit : hits) _board.SetObstacle(hit.TileIndex, obstacles.at(booster));
    } else if (booster == EBoosterType::SlingShot) {
      Require(!hits.front().IsBlocked(), "a slingshot knows no ice");
      Blast(hits.subspan(1));
      Clear(hits.front().TileIndex);
    } else {
      Blast(hits);
      Light(hits);
    }
  }

  void Shuffle(std::span<const int> serialized_tiles) {
    std::vector<Tile> tiles = _board.Tiles();
    Require(serialized_tiles.size() == tiles.size(), "half a shuffle");
    for (std::size_t i = 0; i < tiles.size(); ++i) {
      const Tile before = tiles[i];
      tiles[i] = TileSerializeUtils::Deserialize(serialized_tiles[i], before).value();
      const bool is_free_stone = ItemUtils::HasColor(before.ItemType) && !before.IsBlocked();
      Require(is_free_stone ? ItemUtils::HasColor(tiles[i].ItemType)
                            : tiles[i].ItemType == before.ItemType,
              "shuffle of more than free stones");
      Require(tiles[i].ObstacleType == before.ObstacleType, "shuffle of obstacles");
    }
    _board.SetTiles(tiles);
  }

  /// The log shows players what flies away: it has to be what lies there.
  void CheckItems(std::span<const Hit> hits) const {
    for (const Hit& hit : hits) {
      Require(_board.Tiles().at(hit.TileIndex).ItemType == hit.ItemType, "another item lies there");
    }
  }

  /// Ice and ivy save what they cover, once. Power-ups wait for their own record.
  void Blast(std::span<const Hit> hits) {
    for (const Hit& hit : hits) {
      Require(_board.GetObstacleAtIndex(hit.TileIndex) == hit.ObstacleType,
              "another obstacle lies there");
      if (!_reserved.contains(hit.TileIndex)) TryToEarn(hit.TileIndex);
      if (!hit.IsBlocked() && !ItemUtils::HasPowerUp(_board.GetItemAtIndex(hit.TileIndex))) {
        _board.RemoveItemAtIndex(hit.TileIndex);
      }
    }
    for (const Hit& hit : hits) RemoveObstacle(hit.TileIndex);
  }

  void Clear(int tile) {
    _board.RemoveItemAtIndex(tile);
    RemoveObstacle(tile);
  }

  void RemoveObstacle(int tile) {
    if (_board.GetObstacleAtIndex(tile) == EObstacleType::Mine) _has_touched_mine = true;
    _board.RemoveObstacleAtIndex(tile);
  }

  void TryToEarn(int tile) {
    const Tile& stone = _board.Tiles().at(tile);
    if (!stone.HasObstacle() && ItemUtils::HasColor(stone.ItemType)) ++StonesEarned[stone.ItemType];
  }

  /// What these hits set off comes before everything that was waiting.
  void Light(std::span<const Hit> hits) {
    std::vector<int> lit;
    for (const Hit& hit : hits) {
      if (!hit.IsBlocked()) lit.push_back(hit.TileIndex);
    }
    _lit.insert(_lit.begin(), lit.begin(), lit.end());
  }

  /// Where the next power-up has to go off.
  std::optional<int> NextLit() const {
    const auto next = std::ranges::find_if(
        _lit, [&](int tile) { return ItemUtils::HasPowerUp(_board.GetItemAtIndex(tile)); });
    return next == _lit.end() ? std::nullopt : std::optional(*next);
  }

  void EndChain() {
    Require(!NextLit(), "a power-up didn't go off");
    _lit.clear();
  }

  Board& _board;
  MatchFinder& _match_finder;
  std::vector<int> _lit;  // by the swipe or a blast, in order; some hold no power-up (any more)
  std::set<int> _reserved;
  bool _has_touched_mine = false;
};

class Dice {
 public:
  explicit Dice(int seed) : _random(seed) {}

  int Roll(int count) { return _random.Range(0, count); }
  bool OneIn(int count) { return Roll(count) == 0; }
  template <class T>
  T Pick(std::initializer_list<T> choices) {
    return choices.begin()[Roll(static_cast<int>(choices.size()))];
  }

 private:
  Engine::Random _random;
};

/// Boards of all sorts, and far from what a match looks like: few colors or many, full of power-ups
/// or of obstacles, with holes, and with spawners that bring a single color or nothing at all.
Board RollBoard(Dice& dice) {
  SpawnerPreset weights = AllColorsAlike;
  if (dice.OneIn(20)) {
    weights = {};
    for (int count = dice.Roll(4); count > 0; --count) {
      weights.WeightOf(Colors[dice.Roll(6)]) = dice.Roll(50);
    }
  }
  const int color_count = 1 + dice.Roll(6);
  const int power_ups = dice.Pick({0, 3, 10, 50, 100});
  const int obstacles = dice.Pick({0, 0, 5, 30, 80});
  const int holes = dice.Pick({0, 0, 0, 10});

  std::vector<Tile> tiles(64);
  for (int index = 0; index < 64; ++index) {
    Tile& tile = tiles[index];
    tile = {.TileType = ETileType::Refillable,
            .ItemType = Colors[dice.Roll(color_count)],
            .SpawnerValue = index >= 56 ? 1 : 0,
            .SpawnerPreset = weights};
    if (dice.Roll(100) < power_ups) tile.ItemType = static_cast<EItemType>(7 + dice.Roll(5));
    if (dice.Roll(100) < obstacles)
      tile.ObstacleType = static_cast<EObstacleType>(1 + dice.Roll(3));
    if (dice.Roll(100) < holes) tile.ItemType = EItemType::None;
    if (dice.Roll(100) < holes) tile.TileType = ETileType::Disabled;
  }
  return Board(MatchGrid, std::move(tiles));
}

SwipeData RollSwipe(Dice& dice) {
  const int start = dice.Roll(64);
  const int column = start % 8;
  const int row = start / 8;
  // To either side, but back from an edge.
  const auto step = [&](int place) { return place == 0 || (place < 7 && dice.OneIn(2)) ? 1 : -1; };
  return SwipeTo(start, dice.OneIn(2) ? start + step(column) : start + 8 * step(row));
}

const PlayData& RollAction(Dice& dice, BoardCommandsGenerator& generator) {
  const int kind = dice.Roll(10);
  if (kind < 5) return generator.GetPlayData(RollSwipe(dice));
  if (kind < 7) return generator.GetPlayData(dice.Roll(64));
  if (kind < 9) {
    const auto booster = static_cast<EBoosterType>(dice.Roll(24));
    return generator.GetPlayData(booster, dice.Roll(64));
  }
  return generator.GetPlayDataToRemoveObstacles();
}

std::vector<int> Serialize(const Board& board) {
  std::vector<int> numbers;
  for (const Tile& tile : board.Tiles()) numbers.push_back(TileSerializeUtils::Serialize(tile));
  return numbers;
}

constexpr MoveSettings Settings = {.ScoreMultiplier = 10,
                                   .MeterSizes = {.Red = 3, .Blue = 3, .Yellow = 4}};

void ExpectSameEarnings(const PlayData& play, const Replay& replay) {
  const auto count = [&](EItemType color) {
    const auto stones = replay.StonesEarned.find(color);
    return stones == replay.StonesEarned.end() ? 0 : stones->second;
  };
  const bool fills_meters = !replay.HitsMine() && play.UsedBoosterType == EBoosterType::None;
  const auto fill = [&](EItemType color, int size) {
    return fills_meters ? std::min(count(color), size) : 0;
  };
  EXPECT_EQ(play.CollectedRedCount, fill(EItemType::Red, Settings.MeterSizes.Red));
  EXPECT_EQ(play.CollectedBlueCount, fill(EItemType::Blue, Settings.MeterSizes.Blue));
  EXPECT_EQ(play.CollectedYellowCount, fill(EItemType::Yellow, Settings.MeterSizes.Yellow));
  EXPECT_EQ(play.HasExtraMove,
            fills_meters && replay.RecordCounts.contains(EBoardCommandType::AutoMerge));

  int stones = 0;
  for (const EItemType color : Colors) stones += count(color);
  EXPECT_EQ(play.Score, replay.HitsMine() ? 0 : stones * Settings.ScoreMultiplier);
}

/// Whether players have something to do, or at least nothing could help them.
bool IsPlayable(BoardState board, MoveFinder& move_finder, const SpawnerPreset& color_weights,
                std::uint32_t seed) {
  return move_finder.HasValidMove(board) ||
         !BoardShuffler(color_weights).Run(board, move_finder, seed);
}

TEST(Replay, EveryLogLeadsToWhatTheMoverAnnounced) {
  MatchFinder match_finder(MatchGrid);
  MoveFinder move_finder(MatchGrid);
  std::map<EBoardCommandType, int> record_counts;
  for (int seed = 0; seed < 5000; ++seed) {
    Dice dice(seed);
    Board board = RollBoard(dice);
    MoveSettings settings = Settings;
    settings.ColorWeights = board.Tiles()[0].SpawnerPreset;
    Engine::SteppedClock clock{Engine::UtcTime(std::chrono::seconds(seed))};
    Engine::Random random(seed);
    BoardCommandsGenerator generator(board, settings, clock, random);
    for (int action = 0; action < 4; ++action) {
      const Board before = board;
      const PlayData& play = RollAction(dice, generator);
      Replay replay(board, match_finder);
      EXPECT_NO_THROW(replay.Run(play.Moves));
      EXPECT_EQ(Serialize(board), play.BoardLastState);
      ExpectSameEarnings(play, replay);
      if (play.HasAnyMoves()) {
        EXPECT_TRUE(IsPlayable(board, move_finder, settings.ColorWeights, seed));
      }
      if (HasFailure()) {
        FAIL() << "seed " << seed << ", action " << action << "\nboard " << before.ToString()
               << "\n"
               << play.ToString();
      }
      for (const auto& [type, count] : replay.RecordCounts) record_counts[type] += count;
    }
  }
  EXPECT_EQ(record_counts.size(), 12u);  // nothing was left out
}

}  // namespace
}  // namespace Glintara::Core::Match3
