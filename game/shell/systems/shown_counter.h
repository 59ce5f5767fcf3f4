#pragma once

#include <cstdint>

namespace Glintara::Systems {

/// A number on the screen that grows as coins or trophies fly to it, and is right in the end.
class ShownCounter {
 public:
  /// So many of them fly for each gain, however large it is.
  static constexpr int EmissionCount = 10;

  std::int64_t Shown() const { return _shown; }

  void Start(std::int64_t shown, std::int64_t target);
  /// Changes the number that will be shown in the end. A loss is shown at once. A gain is shown as
  /// its coins land; some may have landed before this call.
  void ChangeTo(std::int64_t target);
  /// Changes only the number that will be shown in the end, not the one that is shown now.
  void SetTarget(std::int64_t target);

  /// One has arrived. False when nothing changes.
  bool Land();
  void Complete();

 private:
  std::int64_t _shown = 0;
  std::int64_t _target = 0;
  std::int64_t _increase = 0;
  int _landed = 0;
  /// How many have landed before the server has told of the gain.
  int _landed_early = 0;
};

}  // namespace Glintara::Systems
