/*
 * Counts a game's calls by type and reports the sums through the BatchedTrackService, as a count
 * call. The object works by itself once it is built: the constructor listens to the hooks, the
 * flushes and the scheduler, and these drive the private methods. Calls raise the counts, a beat
 * empties them, and the results of flushes decide whether beats go on.
 */
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string_view>

#include "core/dispatchers/periodic_job_scheduler.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Qdk::Services::Track {

/// Tells the service now and then how many calls of each type this game has made. Only one player
/// in a thousand does so, and not while the service can't be reached.
class TrackHeartbeat {
 public:
  /// The place of a type is its number in a heartbeat. The first stands for all that aren't listed.
  static constexpr std::array<std::string_view, 33> CallTypes{"unknown",
                                                              "appFriend",
                                                              "associate",
                                                              "auth",
                                                              "count",
                                                              "countDetail",
                                                              "demographic",
                                                              "economy",
                                                              "encryptAssociate",
                                                              "goodsPurchase",
                                                              "goodsUse",
                                                              "install",
                                                              "installSendKey",
                                                              "language",
                                                              "level",
                                                              "message",
                                                              "messageClick",
                                                              "messageClickSendKey",
                                                              "messageSendKey",
                                                              "milestone",
                                                              "numFriends",
                                                              "payment",
                                                              "perf",
                                                              "preInstall",
                                                              "preinstallSendkey",
                                                              "session",
                                                              "social",
                                                              "socialNetworkTransition",
                                                              "uninstall",
                                                              "userAgent",
                                                              "versionTracker",
                                                              "visit",
                                                              "visitSendKey"};

  // Starts the scheduler at once. The service and the hooks are dereferenced here and so can't be
  // null. The values needed from the settings are copied, so changing them later has no effect.
  TrackHeartbeat(std::shared_ptr<BatchedTrackService> service,
                 std::shared_ptr<Common::ServiceClient> client,
                 std::shared_ptr<Core::Util::IHeartBeat> heart_beat,
                 const std::shared_ptr<TrackHooks>& hooks, const TrackSettings& settings);

 private:
  // Nine failures and then a success begin again at zero; the tenth in a row stops the beats.
  static constexpr int MostFailures = 10;

  // Can be called from different threads, as the hooks can.
  void CountCalls(std::string_view type, int count);
  // Empties the counts even when nothing is sent.
  void Beat();
  // A stop isn't final, but a stopped heartbeat sends nothing itself. It needs other events of the
  // game to bring about the successful flush that starts it again.
  void NoteFlush(bool success, bool is_high_priority);
  // Asked at each beat, so it follows a change of player. Servers are exempt from the sampling.
  bool IsSampled() const;

  const std::shared_ptr<BatchedTrackService> _service;
  const std::shared_ptr<Common::ServiceClient> _client;
  // Goes into each beat as its OverrideAppId.
  const std::optional<std::string> _app_id;
  const bool _is_server;

  std::mutex _mutex;  // for the calls
  // One sum for each place in CallTypes, since the last beat.
  std::array<int, CallTypes.size()> _calls{};

  // Empty until the hook tells an id. Each beat carries the latest one.
  std::optional<std::int64_t> _cold_app_load_id;
  // The number of the next beat that is sent. It begins at 0 with each new object, and beats that
  // are skipped don't use one up.
  std::int64_t _sequence = 0;
  // Failed ordinary flushes since the last success.
  int _failures = 0;
  Core::Util::PeriodicJobScheduler _scheduler;
  // Holds the listeners, which use this object. As the last member it is destroyed first, before
  // the state that they touch.
  Engine::Lifetime _listening;
};

}  // namespace Qorvel::Qdk::Services::Track
