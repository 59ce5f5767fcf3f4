#include "analytics/frame_time_reports.h"

#include <utility>

#include "core/text/text.h"

namespace Qorvel::Metrics::Analytics {

using Core::ToText;
using Qdk::Services::Track::QTrackGamePerformance;

FrameTimeReports::FrameTimeReports(std::shared_ptr<BatchedTrackService> service,
                                   std::function<std::string()> session_id,
                                   std::shared_ptr<MetricsLog> log)
    : _service(std::move(service)), _session_id(std::move(session_id)), _log(std::move(log)) {}

void FrameTimeReports::Add(const GamePlace& place, double milliseconds) {
  if (!IsTime(milliseconds)) return;
  _frames[place].Add(milliseconds);
  ++_count;
  _sum += milliseconds;

  constexpr double SlowFrame = 1000.0 / 15;
  if (_report_times.HasCome(Engine::Seconds{_sum / _count < SlowFrame ? 60 : 15})) Report();
}

void FrameTimeReports::Report() {
  for (auto& [place, frames] : _frames) {
    if (const auto figures = frames.Take()) Report(place, *figures);
  }
  _count = 0;
  _sum = 0;
}

void FrameTimeReports::Report(const GamePlace& place, const TimeFigures& figures) const {
  const std::string where = place.ToString();
  if (_log) _log->LogTimes("fps", figures, {where, _session_id()});
  for (std::size_t i = 0; i < figures.Values.size() && !_log; ++i) {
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
                              .GamePhase = place.Phase,
                              .UserData = place.UserData});
  }
}

}  // namespace Qorvel::Metrics::Analytics
