/*
 * Keeps events between logging and sending. New events are stored, if there is a storage, and then
 * handed to the batcher; those of earlier launches are read from the constructor on and fill up
 * the batches at each beat or immediate send. An event stays stored until Forget removes it by its
 * place.
 */
#include "telemetry/track_queue.h"

#include <algorithm>
#include <utility>

#include "engine/runtime/workers.h"
#include "telemetry/track_job.h"

namespace Qorvel::Qdk::Services::Track {

using Common::JobStorage;

namespace {

/// Reads the stored events. Damaged ones are removed.
std::shared_ptr<std::deque<TrackEvent>> Load(JobStorage& storage) {
  const auto events = std::make_shared<std::deque<TrackEvent>>();
  for (const auto& job : storage.Load()) {
    if (auto event = FromJob(job)) {
      events->push_back(*std::move(event));
    } else {
      // Otherwise the same damaged job would be read again at the next launch.
      storage.Remove({job.Place});
    }
  }
  return events;
}

auto BeginToLoad(const TrackQueue::Settings& settings) {
  using OldEvents = std::shared_ptr<std::deque<TrackEvent>>;
  if (!settings.Storage)
    return Engine::Task<OldEvents>::Done(std::make_shared<std::deque<TrackEvent>>());
  if (settings.IsStorageForMainThread)
    return Engine::Task<OldEvents>::Done(Load(*settings.Storage));
  // The worker's function shares ownership of the storage, so it doesn't depend on the queue's
  // lifetime.
  return Engine::Workers::Current().Run([storage = settings.Storage] { return Load(*storage); });
}

}  // namespace

TrackQueue::TrackQueue(Settings settings, Batcher::RunJob send)
    : _settings(std::move(settings)),
      _old_events(BeginToLoad(_settings)),
      _batcher(_beats, std::move(send), _settings.Batches) {}

void TrackQueue::GiveId(TrackEvent& event) {
  // Guards the random source too, which a new BatchId draws from. With EventsPerUuid at 3, the
  // fourth event finds three given and starts another batch id.
  const std::scoped_lock lock(_mutex);
  if (!_batch || _batch->Given() == _settings.EventsPerUuid) _batch.emplace(_random);
  _batch->GiveTo(event);
}

void TrackQueue::Add(TrackEvent event) {
  // Stored before it is queued, because Forget needs the place that the storage gives it.
  if (_settings.Storage) event.Place = _settings.Storage->Store(ToJob(event));
  _batcher.Add(std::move(event));
}

void TrackQueue::Beat() {
  // Comes before the pump, so that this very beat can count the old events.
  AddOldEvents();
  _beats->Pump();
}

void TrackQueue::SendImmediately() {
  AddOldEvents();
  _batcher.SendBatchImmediately();
}

void TrackQueue::AddOldEvents() {
  if (!_old_events.IsDone() || _old_events.Result()->empty()) return;
  // Old events only fill what new ones leave free: with a maximum of 50 and 45 queued, five are
  // moved over and the rest wait for a later call.
  const int room = _batcher.Settings().MaxBatchSize - _batcher.QueuedJobs();
  if (room <= 0) return;
  OldEvents& old_events = *_old_events.Result();
  const auto end = old_events.begin() + std::min<std::ptrdiff_t>(room, std::ssize(old_events));
  Batcher::Jobs next(std::make_move_iterator(old_events.begin()), std::make_move_iterator(end));
  old_events.erase(old_events.begin(), end);
  for (TrackEvent& event : next) {
    if (event.BatchUuid.empty()) {
      // Kept from call to call, and apart from the one that GiveId uses under the mutex.
      if (!_old_batch) _old_batch.emplace();
      _old_batch->GiveTo(event);
    }
    // Must be set if the storage can hold events, since calling an empty std::function throws.
    _settings.OnLoaded(event);
  }
  _batcher.Add(std::move(next));
}

void TrackQueue::OnOldEventsRead(std::function<void()> listener) {
  _old_events.Then([listener = std::move(listener)](const auto&) { listener(); });
}

std::deque<TrackEvent> TrackQueue::TakeOldEvents() {
  // Leaves an empty deque behind, so AddOldEvents finds nothing more to send. Before the reading
  // is done nothing is taken, and the events are still queued later; OnOldEventsRead tells when to
  // call.
  return _old_events.IsDone() ? std::exchange(*_old_events.Result(), {}) : OldEvents();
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
