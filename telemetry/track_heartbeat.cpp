/*
 * Adds up the calls that a hook reports and, at each update of the scheduler, logs the sums as one
 * more event through the same service. The results of ordinary flushes steer the scheduler: ten
 * failures in a row stop it and a success starts it. The constructor adds the listeners before it
 * starts the scheduler, so the first beat finds them in place.
 */
#include "telemetry/track_heartbeat.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Qorvel::Qdk::Services::Track {

using Core::ToText;

namespace {

/// The usual one, if the game's own makes no sense.
Engine::Seconds IntervalOf(const TrackSettings& settings) {
  const auto interval = settings.HeartbeatInterval;
  return interval > Engine::Seconds{0} ? interval : TrackSettings().HeartbeatInterval;
}

}  // namespace

TrackHeartbeat::TrackHeartbeat(std::shared_ptr<BatchedTrackService> service,
                               std::shared_ptr<Common::ServiceClient> client,
                               std::shared_ptr<Core::Util::IHeartBeat> heart_beat,
                               const std::shared_ptr<TrackHooks>& hooks,
                               const TrackSettings& settings)
    : _service(std::move(service)),
      _client(std::move(client)),
      _app_id(settings.HeartbeatAppId),
      _is_server(settings.InitializeForServer),
      _scheduler(std::move(heart_beat), IntervalOf(settings)) {
  _listening += hooks->TrackCallsGenerated.Add(
      [this](const std::string& type, int count) { CountCalls(type, count); });
  _listening +=
      hooks->AppLoadIdInitialized.Add([this](std::int64_t id) { _cold_app_load_id = id; });
  _listening += _service->OnBatchFlush(
      [this](bool success, bool is_high_priority) { NoteFlush(success, is_high_priority); });
  _listening += _scheduler.OnUpdate([this] { Beat(); });
  _scheduler.Start(IntervalOf(settings));
}

void TrackHeartbeat::CountCalls(std::string_view type, int count) {
  // A type that isn't listed gives 33, the size of the list, and the remainder turns this into 0.
  // "economy" gives 7 and stays 7.
  const auto place = std::ranges::find(CallTypes, type) - CallTypes.begin();
  const std::scoped_lock lock(_mutex);
  _calls[static_cast<std::size_t>(place) % CallTypes.size()] += count;
}

void TrackHeartbeat::Beat() {
  // Reads and clears in one step, so a call from another thread lands in this beat or the next.
  // The lock is released before the beat is logged, because the beat counts as a call too and
  // CountCalls takes the same mutex.
  const auto calls = [this] {
    const std::scoped_lock lock(_mutex);
    return std::exchange(_calls, {});
  }();
  // Comes after the counts are cleared, so a player who is sampled later doesn't report calls from
  // earlier intervals.
  if (!IsSampled()) return;
  std::string text;
  for (std::size_t i = 0; i < calls.size(); ++i) {
    if (i > 0) text += ';';
    text += Core::Format("{0}:{1}", i, calls[i]);
  }
  TrackEvent beat = ToTrackEvent(CountCall{
      .Counter = "csharp",
      .Value = std::accumulate(calls.begin(), calls.end(), 0),
      .Classes = {.Kingdom = _is_server ? "ServerQDKHeartbeatV1.0" : "MobileQDKHeartbeatV1.0",
                  .Class = _client->Settings().QorvelAppId,
                  .Family = ToText(_sequence++),
                  .Genus = text},
      .Attribute = ToText(_cold_app_load_id),
      .OverrideAppId = _app_id});
  // Makes AppendRecord add the time of sending.
  beat.IsHeartbeat = true;
  _service->Log(std::move(beat));
}

bool TrackHeartbeat::IsSampled() const {
  constexpr int SampleRate = 1000;
  if (_is_server) return true;
  const auto player = _client->PlayerId();
  // Player 3000 is sampled and 2500 isn't. Without a player nothing is sent.
  return player && player->Value() % SampleRate == 0;
}

void TrackHeartbeat::NoteFlush(bool success, bool is_high_priority) {
  // High-priority flushes neither add to the failures nor clear them.
  if (is_high_priority) return;
  _failures = success ? 0 : _failures + 1;
  if (success) _scheduler.Start();
  if (_failures >= MostFailures) _scheduler.Stop();
}

}  // namespace Qorvel::Qdk::Services::Track
