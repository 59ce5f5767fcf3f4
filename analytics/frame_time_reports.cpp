/*
 * Gathers frame times by place and tells telemetry their figures when a report is due. Each frame
 * goes into the FrameTimes of its place, while one count and one sum for all places decide which
 * waiting time applies. A report empties all places together and starts the average anew.
 */
#include "analytics/frame_time_reports.h"

#include "core/text/text.h"

namespace Qorvel::Metrics::Analytics {

using Core::ToText;
using Qdk::Services::Track::QTrackGamePerformance;

void FrameTimeReports::Add(const GamePlace& place, double milliseconds) {
  // The first frame at a place creates its entry. Entries stay after a report, and Take() gives
  // nothing for them until new frames come.
  _frames.try_emplace(place, _settings).first->second.Add(milliseconds);
  ++_count;
  _sum += milliseconds;

  // `_count` has just been raised, so it isn't 0 here.
  const bool are_slow = _sum / _count >= _settings.LowFrameRateInMs;
  if (_report_times.HasCome(are_slow ? _settings.SendFpsToBackendForLowFrameRatesTimeSpan
                                     : _settings.SendFpsToBackendForHighFrameRatesTimeSpan)) {
    Report();
  }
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
  // The log takes the place of the counts only; the performance events below are sent either way.
  if (_log) {
    _log->LogTimes("fps", figures, {where, _session_id});
  } else {
    for (std::size_t i = 0; i < figures.Values.size(); ++i) {
      const std::string name = TimeFigures::Names[i];
      _telemetry->LogCount("performance", figures.Values[i],
                           {.Kingdom = i == 0 ? "fps" : "fps_" + name,
                            .Phylum = where,
                            .Class = name,
                            .Family = ToText(figures.Count)},
                           _session_id);
    }
  }
  // The index doubles as the category, so the order of the figures must match that of
  // EFpsCategory.
  for (std::size_t i = 0; i < figures.Values.size(); ++i) {
    _telemetry->Log(
        QTrackGamePerformance{.FpsCategory = static_cast<QTrackGamePerformance::EFpsCategory>(i),
                              .FpsValue = ToText(figures.Values[i]),
                              .GamePhase = place.Phase,
                              .UserData = place.UserData});
  }
}

}  // namespace Qorvel::Metrics::Analytics
