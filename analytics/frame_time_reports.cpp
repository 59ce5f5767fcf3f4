#include "analytics/frame_time_reports.h"

#include <utility>

#include "core/text/text.h"

namespace Qorvel::Metrics::Analytics {

using Core::ToText;
using Qdk::Services::Track::QTrackGamePerformance;

FrameTimeReports::FrameTimeReports(std::shared_ptr<BatchedTrackService> service,
                                   std::function<std::string()> session_id)
    : _service(std::move(service)),
      _session_id(std::move(session_id)),
      _last_report(Engine::Clock::Current().RealTime()) {}

void FrameTimeReports::Add(GamePhase phase, std::string_view user_data, double milliseconds) {
  if (!IsTime(milliseconds)) return;
  auto frames = _frames.find(std::tuple(phase, user_data));
  if (frames == _frames.end()) {
    frames = _frames.try_emplace({phase, std::string(user_data)}).first;
  }
  frames->second.Add(milliseconds);
  ++_count;
  _sum += milliseconds;

  constexpr double SlowFrame = 1000.0 / 15;
  const Engine::Seconds interval{_sum / _count < SlowFrame ? 60 : 15};
  const Engine::Seconds now = Engine::Clock::Current().RealTime();
  if (now < _last_report + interval * _patience) return;
  Report();
  _patience *= 2;
  _last_report = now;
}

void FrameTimeReports::Report() {
  for (auto& [key, frames] : _frames) {
    const auto& [phase, user_data] = key;
    if (const auto figures = frames.Take()) Report(phase, user_data, *figures);
  }
  _count = 0;
  _sum = 0;
}

void FrameTimeReports::Report(GamePhase phase, const std::string& user_data,
                              const TimeFigures& figures) const {
  const std::string where = ToText(phase) + (user_data.empty() ? "" : "-" + user_data);
  for (std::size_t i = 0; i < figures.Values.size(); ++i) {
    const std::string name = TimeFigures::Names[i];
    _service->LogCount("performance", figures.Values[i],
                       {.Kingdom = i == 0 ? "fps" : "fps_" + name,
                        .Phylum = where,
                        .Class = name,
                        .Family = ToText(figures.Count)},
                       _session_id());
  }
  for (std::size_t i = 0; i < figures.Values.size(); ++i) {
    _service->Log(
        QTrackGamePerformance{.FpsCategory = static_cast<QTrackGamePerformance::EFpsCategory>(i),
                              .FpsValue = ToText(figures.Values[i]),
                              .GamePhase = phase,
                              .UserData = user_data});
  }
}

}  // namespace Qorvel::Metrics::Analytics
