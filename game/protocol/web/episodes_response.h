/*
 * Maps the episodes and their trophy ranges to one-letter JSON keys; "l" is the whole list in
 * `EpisodesResponse` but the lower trophy bound within an `Episode`.
 */
#pragma once

#include <string>
#include <vector>

namespace Glintara::Data {

/// A part of the way to the leagues.
struct Episode {
  std::string EpisodeTitle;
  int TrophyLower = 0;
  int TrophyUpper = 0;
  int EpisodeNumber = 0;

  static void Members(auto& r, auto&& member) {
    member("n", r.EpisodeTitle);
    member("l", r.TrophyLower);
    member("u", r.TrophyUpper);
    member("e", r.EpisodeNumber);
  }
};

struct EpisodesResponse {
  std::vector<Episode> Episodes;

  static void Members(auto& r, auto&& member) { member("l", r.Episodes); }
};

}  // namespace Glintara::Data
