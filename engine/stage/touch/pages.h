#pragma once

#include <algorithm>
#include <functional>

#include "engine/runtime/listeners.h"
#include "engine/stage/touch/touch_area.h"
#include "engine/stage/tweens/tween.h"

namespace Engine {

/// Its children side by side, each as far from the next as this is wide. They follow the finger,
/// and one of them comes to rest in the middle. A page that is a `Clip` costs nothing while it is
/// out of sight.
class Pages final : public Component {
 public:
  /// The page that is shown, or will be when the pages come to rest.
  int Page() const { return std::min(_page, LastPage()); }
  /// Where the pages are: 1.25 is a quarter of the way from page 1 to 2.
  float Position() const { return _position; }
  /// Slides to this page from anywhere, even while a finger drags the pages. Does nothing when they
  /// are on their way there already.
  void TurnTo(int page, Seconds duration = Seconds{0.3});

  /// The finger has let go, and they slide to this page, perhaps the old one.
  Handle OnSwipe(std::function<void(int page)> action) { return _swiped.Add(std::move(action)); }
  /// They have come to rest, whoever moved them.
  Handle OnArrive(std::function<void(int page)> action) { return _arrived.Add(std::move(action)); }

 protected:
  /// `page` is the first one to be shown.
  void Bind(Fields& fields) override;
  void OnCreate() override;
  void OnLayout() override;

 private:
  int LastPage() const;
  void Follow(const Touch& touch);

  int _page = 0;
  float _position = 0;
  Ref<TouchArea> _area;
  bool _is_held = false;
  float _began_at = 0;
  Tween _slide;

  Listeners<int> _swiped;
  Listeners<int> _arrived;
};

}  // namespace Engine
