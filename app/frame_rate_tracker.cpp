#include "app/frame_rate_tracker.h"

#include <chrono>
#include <utility>

#include "core/text/text.h"
#include "engine/runtime/frame_loop.h"
#include "framework/adapters/track_system_base.h"
#include "framework/screens/scene_loading_system.h"
#include "framework/web/game_version.h"

namespace Glintara {

FrameRateTracker::FrameRateTracker(
    std::shared_ptr<Qorvel::Metrics::Analytics::BatchedTrackService> telemetry,
    std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device,
    const Qtr::Performance::PerformanceSystem& performance)
    : _device(std::move(device)),
      _performance(performance),
      _reports(std::move(telemetry),
               [] { return Qtr::Tracking::TrackSystemBase::Current().SessionId(); }),
      _counting(
          Engine::FrameLoop::Current().On(Engine::FramePhase::Update, [this] { CountFrame(); })) {}

void FrameRateTracker::CountFrame() {
  constexpr int CountedFrame = 3;  // one in three is enough
  if (++_frames < CountedFrame) return;
  _frames = 0;
  FollowScene();
  const std::chrono::duration<double, std::milli> time =
      Engine::Clock::Current().UnscaledDeltaTime();
  _reports.Add(_phase, Circumstances(), time.count());
}

void FrameRateTracker::FollowScene() {
  using Qorvel::Metrics::Analytics::GamePhase;
  const auto& scene = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current().CurrentSceneName();
  if (scene == "LobbyScene") _phase = GamePhase::InMainMenu;
  if (scene == "GameScene") _phase = GamePhase::InGame;
}

const std::string& FrameRateTracker::Circumstances() {
  if (const auto tier = _performance.CurrentTierName(); tier != _tier) {
    _tier = tier;
    _circumstances =
        Qorvel::Core::Format("{0}:{1}:{2}:{3}", Qtr::Build::GameVersion::Current().BuildNumber(),
                             tier, _device->ScreenDpi(), _performance.CurrentDpi());
  }
  return _circumstances;
}

}  // namespace Glintara
