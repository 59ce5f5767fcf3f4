#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

#include "core/dispatchers/batcher.h"
#include "core/web/net_status.h"
#include "telemetry/events/calls.h"
#include "telemetry/events/q_track_event.h"
#include "telemetry/track_service_json.h"

namespace Qorvel::Qdk::Services::Track {

/// Takes everything that the game and its packages tell telemetry, and sends it in batches as soon
/// as the device is online and a player is signed in.
///
///     service.Log(QTrackClientMemory{.ClientMemory = "512"});
///     service.LogCount("ping", 1, {.Kingdom = build_number});
class BatchedTrackService {
 public:
  BatchedTrackService(std::shared_ptr<TrackServiceJson> sender,
                      std::shared_ptr<Common::ServiceClient> client,
                      std::shared_ptr<Core::Net::NetStatus> net_status,
                      const std::shared_ptr<Core::Util::IHeartBeat>& heart_beat);

  /// For any thread. Returns false when the event lacks something that it needs.
  bool Log(TrackEvent event);
  /// For every event and every call that telemetry knows.
  template <Record T>
  bool Log(const T& event) {
    return Log(ToTrackEvent(event));
  }
  bool LogCount(std::string counter, std::int64_t value, Taxonomy taxonomy = {},
                std::string attribute = {});

  /// Doesn't wait until there are more events.
  void SendImmediately();

 private:
  using Batcher = Core::Util::Batcher<TrackEvent>;

  bool CanSend() const;
  void Send(Batcher::Jobs events, const Batcher::Callback& end);

  const std::shared_ptr<TrackServiceJson> _sender;
  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Net::NetStatus> _net_status;

  std::mutex _mutex;  // for the two below
  std::string _batch_uuid;
  int _next_index = 0;

  /// Beats only while events can be sent.
  const std::shared_ptr<Core::Util::ManualHeartBeat> _sending =
      std::make_shared<Core::Util::ManualHeartBeat>();
  Batcher _batcher;
  const Engine::Handle _beats;
};

}  // namespace Qorvel::Qdk::Services::Track
