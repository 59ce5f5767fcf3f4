/*
 * Declares the telemetry adapter that the rest of the game reaches through its base class. It
 * shares the service, the account flow and the device facts with their other owners, and owns the
 * timer for its pings. Calls are passed on directly, so it keeps no queue of its own.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "core/dispatchers/periodic_job_scheduler.h"
#include "framework/adapters/track_system_base.h"
#include "services/accounts/authentication_flow.h"
#include "telemetry/batched_track_service.h"

namespace Qtr::Tracking {

/// The way to the maker's telemetry.
class TrackSystem final : public TrackSystemBase {
 public:
  // Five minutes between pings.
  static constexpr Engine::Seconds PingInterval{300};

  TrackSystem(std::string build_number, std::function<std::string()> session_id,
              std::shared_ptr<Qorvel::Qdk::Services::Track::BatchedTrackService> service,
              std::shared_ptr<Qorvel::Authentication::AuthenticationFlow> accounts,
              std::shared_ptr<Qorvel::Core::Util::IHeartBeat> heart_beat,
              std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device_info);

  // Calls the function given to the constructor, which therefore must not be empty.
  std::string SessionId() const override { return _session_id(); }
  void Track(const AnalyticsEvent& event) override;
  void Log(Qorvel::Qdk::Services::Track::TrackEvent event) override {
    _service->Log(std::move(event));
  }
  void LogAssociate(std::int64_t user_id) override;
  void StartPingLog() override;

 private:
  void Ping();

  const std::string _build_number;
  // A function and not a text, because the session can change while this object lives.
  const std::function<std::string()> _session_id;
  const std::shared_ptr<Qorvel::Qdk::Services::Track::BatchedTrackService> _service;
  const std::shared_ptr<Qorvel::Authentication::AuthenticationFlow> _accounts;
  const std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> _device_info;
  Qorvel::Core::Util::PeriodicJobScheduler _pings;
  // Must stay below `_pings` and the members that Ping uses. Members are destroyed in reverse
  // order, so the subscription ends before anything its callback needs is gone.
  const Engine::Handle _on_ping;
};

}  // namespace Qtr::Tracking
