#pragma once

namespace Glintara::Data {

/// Which part of what we were told about a match can't be played with.
enum class MatchDataError {
  Players,
  Board,
  Scores,
  SelectedBoosters,
  BoosterFillCounts,
  ActivationCosts,
};

}  // namespace Glintara::Data
