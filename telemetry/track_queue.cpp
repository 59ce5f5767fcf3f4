#include "telemetry/track_queue.h"

#include <algorithm>
#include <utility>

#include "core/values/guid.h"
#include "engine/runtime/workers.h"
#include "telemetry/track_job.h"

namespace Qorvel::Qdk::Services::Track {

using Common::JobStorage;

namespace {

/// Damaged ones are given up.
std::shared_ptr<std::deque<TrackEvent>> Load(JobStorage& storage) {
  const auto events = std::make_shared<std::deque<TrackEvent>>();
  for (const auto& job : storage.Load()) {
    if (auto event = FromJob(job)) {
      events->push_back(*std::move(event));
    } else {
      storage.Remove({job.Place});
    }
  }
  return events;
}

}  // namespace

TrackQueue::TrackQueue(Settings settings, Batcher::RunJob send)
    : _settings(std::move(settings)),
      _old_events(Engine::Workers::Current().Run([storage = _settings.Storage] {
        return storage ? Load(*storage) : std::make_shared<OldEvents>();
      })),
      _batcher(_beats, std::move(send), _settings.Batches) {}

void TrackQueue::Add(TrackEvent event) {
  {
    const std::scoped_lock lock(_mutex);
    if (_batch_uuid.empty() || _next_index == _settings.EventsPerUuid) {
      _batch_uuid = Core::Util::NewGuid(_random);
      _next_index = 0;
    }
    event.BatchUuid = _batch_uuid;
    event.BatchIndex = _next_index++;
  }
  if (_settings.Storage) event.Place = _settings.Storage->Store(ToJob(event));
  _batcher.Add(std::move(event));
}

void TrackQueue::Beat() {
  AddOldEvents();
  _beats->Pump();
}

void TrackQueue::SendImmediately() {
  AddOldEvents();
  _batcher.SendBatchImmediately();
}

void TrackQueue::AddOldEvents() {
  if (!_old_events.IsDone() || _old_events.Result()->empty()) return;
  const int room = _settings.Batches.MaxBatchSize - _batcher.QueuedJobs();
  if (room <= 0) return;
  OldEvents& old_events = *_old_events.Result();
  const auto end = old_events.begin() + std::min<std::ptrdiff_t>(room, std::ssize(old_events));
  Batcher::Jobs next(std::make_move_iterator(old_events.begin()), std::make_move_iterator(end));
  old_events.erase(old_events.begin(), end);
  std::ranges::for_each(next, _settings.OnLoaded);
  _batcher.Add(std::move(next));
}

void TrackQueue::BeginBatch() const {
  if (_settings.Storage) _settings.Storage->BeginBatch();
}

void TrackQueue::Forget(const std::vector<TrackEvent>& events) const {
  if (!_settings.Storage) return;
  std::vector<int> places;
  for (const TrackEvent& event : events) places.push_back(event.Place);
  _settings.Storage->Remove(places);
}

}  // namespace Qorvel::Qdk::Services::Track
