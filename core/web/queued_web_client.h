#pragma once

#include <functional>
#include <memory>

#include "core/web/net_settings.h"
#include "core/web/net_status.h"
#include "core/web/web_client_base.h"

namespace Qorvel::Core::Net {

/// Sends the requests of another client a few at a time, and only while the device is online.
/// Offline they wait for the network, and fail together when it doesn't come back in time.
class QueuedWebClient final : public WebClientBase {
 public:
  static constexpr std::size_t MaxRequestQueueSize = 256;

  QueuedWebClient(std::shared_ptr<WebClientBase> client, std::shared_ptr<NetStatus> status,
                  const NetSettings& settings);

  /// Calls `start` with false when it is its turn, or with true when the queue has been given up.
  /// Returns false when the queue is full.
  bool QueueDelayedRequest(std::function<void(bool failure)> start);

 protected:
  SharedRequest MakeRequest(std::shared_ptr<WebEvents> client_events) override;

 private:
  class Queue;
  class QueuedRequest;

  const std::shared_ptr<Queue> _queue;
  const NetSettings _settings;
};

}  // namespace Qorvel::Core::Net
