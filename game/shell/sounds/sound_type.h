/*
 * Lists the effects and the music that can be asked for; the audio system remembers by these
 * values what it has started.
 */
#pragma once

namespace Glintara::Systems::Audio {

// A piece of music needs "Music" in its name, because the test chooses between `PlayMusic` and
// `PlaySfx` by it.
enum class SoundType {
  BackgroundMusic,
  Back,
  Button,
  Close,
  BackgroundMusic2,
  BoardMusic,
  Win,
  Lose,
  Rematch,
  TurnEndFiveSec,
  CorrectMatch,
  Move,
  MissMatch,
  Shuffle,
  BoosterReady,
  BoosterUse,
  YourTurn,
  TurnEnd,
  CoinEarn,
  PowerUpCreate,
  Propeller,
  Rocket,
  Bomb,
  SuperStone
};

}  // namespace Glintara::Systems::Audio
