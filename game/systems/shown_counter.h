#pragma once

#include <cstdint>

namespace Glintara::Systems {

/// A number on the screen that grows as coins or trophies land on it, and is right in the end.
class ShownCounter {
 public:
  /// So many of them fly for each gain, however large it is.
  static constexpr int EmissionCount = 10;

  std::int64_t Shown() const { return _shown; }

  void Start(std::int64_t shown, std::int64_t target);
  /// Changes the number that will be shown in the end. A loss is shown at once, a gain as its coins
  /// land. If they have landed before this call, they have landed for it.
  void ChangeTo(std::int64_t target);
  /// Changes only the number that will be shown in the end, not the one that is shown now.
  void SetTarget(std::int64_t target) { _target = target; }

  /// Those of one gain are on their way.
  void TakeOff();
  /// One has arrived, with its part of what isn't shown yet. False when nothing changes.
  bool Land();
  /// Shows everything that nothing flies for.
  void Settle();

 private:
  std::int64_t _shown = 0;
  std::int64_t _target = 0;
  int _flying = 0;
  /// Some have landed, and the server hasn't told yet what for.
  bool _is_gain_due = false;
};

}  // namespace Glintara::Systems
