/*
 * Passes the time of every third frame on to analytics, together with the place it belongs to. The
 * constructor subscribes CountFrame to the loop's updates; the handle is the last member, so it's
 * released before anything CountFrame uses. CountFrame compares phase and tier with those it last
 * told, and tells a new place before the time, so that the time is counted for the right one.
 */
#include "app/frame_rate_tracker.h"

#include <chrono>
#include <utility>

#include "core/text/text.h"
#include "engine/runtime/frame_loop.h"
#include "framework/screens/scene_loading_system.h"
#include "framework/web/game_version.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

using Qorvel::Metrics::Analytics::GamePhase;

FrameRateTracker::FrameRateTracker(
    std::shared_ptr<Qorvel::Metrics::Analytics::AnalyticsService> analytics,
    std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device,
    const Qtr::Performance::PerformanceSystem& performance)
    : _analytics(std::move(analytics)),
      _device(std::move(device)),
      _performance(performance),
      _counting(
          Engine::FrameLoop::Current().On(Engine::FramePhase::Update, [this] { CountFrame(); })) {}

void FrameRateTracker::CountFrame() {
  constexpr int CountedFrame = 3;  // one in three is enough
  if (++_frames < CountedFrame) return;
  _frames = 0;
  const auto phase = Phase();
  const auto tier = _performance.CurrentTierName();
  if (phase != _phase || tier != _tier) {
    _phase = phase;
    _tier = tier;
    // Circumstances reads _tier, so the new tier has to be stored before this.
    _analytics->SetPlace({phase, Circumstances()});
  }
  // The time of this one frame, not the sum of the three.
  const std::chrono::duration<double, std::milli> time = Engine::Clock::Current().DeltaTime();
  _analytics->TrackFrameTime(time.count());
}

GamePhase FrameRateTracker::Phase() const {
  const auto& scene = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current().CurrentSceneName();
  if (scene == Scenes::Lobby) return GamePhase::InMainMenu;
  return scene == Scenes::Game ? GamePhase::InGame : _phase;
}

std::string FrameRateTracker::Circumstances() const {
  return Qorvel::Core::Format("{0}:{1}:{2}:{3}", Qtr::Build::GameVersion::Current().BuildNumber(),
                              _tier, _device->ScreenDpi(), _performance.CurrentDpi());
}

}  // namespace Glintara
