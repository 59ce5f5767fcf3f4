#include "engine/stage/pixels/preparation.h"

#include "engine/runtime/clock.h"
#include "engine/runtime/waits.h"
#include "engine/runtime/workers.h"

namespace Engine {

namespace {

/// The part of each frame that may be spent on preparing what later frames show.
class FrameShare {
 public:
  /// The task ends when there is time for more.
  Task<> Wait() {
    const Clock& clock = Clock::Current();
    if (clock.FrameCount() == _frame) {
      if (!_begin) _begin = clock.RealTime();
      if (clock.RealTime() - *_begin <= Share) co_return;
      co_await NextFrame();
    }
    _frame = clock.FrameCount();
    _begin.reset();
  }

 private:
  static constexpr Seconds Share{0.004};

  std::int64_t _frame = -1;
  /// When the frame's first step has ended. That one may wait until the graphics processor has
  /// drawn the last frame, and the others don't have to.
  std::optional<Seconds> _begin;
};

}  // namespace

void Preparation::Add(std::function<Pixels()> make, std::function<void(const Pixels&)> keep) {
  current<Preparation>.load()->_pictures.emplace_back(Workers::Current().Run(std::move(make)),
                                                      std::move(keep));
}

void Preparation::Add(std::function<void()> step) {
  current<Preparation>.load()->_steps.push_back(std::move(step));
}

Task<> Preparation::Finish(Preparation preparation) {
  if (preparation._steps.empty() && preparation._pictures.empty()) co_return;
  co_await NextFrame();  // to find out what is missing has taken this one's time
  FrameShare share;
  for (const auto& step : preparation._steps) {
    co_await share.Wait();
    step();
  }
  for (auto& picture : preparation._pictures) {
    const auto [pixels, keep] = std::move(picture);  // whose memory is free once it is kept
    co_await pixels.Ended();
    co_await share.Wait();
    if (pixels.IsDone()) keep(pixels.Result());
  }
}

}  // namespace Engine
