#pragma once

#include <array>
#include <atomic>
#include <optional>
#include <string>
#include <utility>

#include "services/taxonomy.h"

namespace Qorvel::Authentication {

enum class TrackMigrateState { Assign, Login, Migrate, Rollback };
constexpr auto EnumTexts(TrackMigrateState) {
  return std::array{"assign", "login", "migrate", "roll_back"};
}

enum class TrackMigrateInfo { Draft5, Initiate, Fail, Fallback, Success, Qis, None };
constexpr auto EnumTexts(TrackMigrateInfo) {
  return std::array{"draft_5", "initiate", "fail", "fall_back", "success", "qis", ""};
}

/// Where the player comes from.
enum class TrackMigrateSource { Anon, Fb, Install, None };
constexpr auto EnumTexts(TrackMigrateSource) {
  return std::array{"anon", "fb", "new_install", ""};
}

enum class TrackMigrateAction { View, Click, Success, Fail };
constexpr auto EnumTexts(TrackMigrateAction) {
  return std::array{"view", "click", "success", "fail"};
}

/// Counts how players come over from the account system before this one. For any thread.
class MigrationFlowTracking {
 public:
  /// An error or another detail.
  using Context = std::optional<std::string>;

  explicit MigrationFlowTracking(Qdk::Services::Track::LogCount log_count)
      : _log_count(std::move(log_count)) {}

  void MigrationStep(TrackMigrateState state, TrackMigrateInfo info, TrackMigrateSource source,
                     Context context = {});
  /// The player is asked to connect to the social network again.
  void MigrationStep(TrackMigrateAction action, Context context = {});

 private:
  void Count(const Qdk::Services::Track::Taxonomy& taxonomy);

  const Qdk::Services::Track::LogCount _log_count;
  std::atomic<std::int64_t> _next_value = 1;
};

}  // namespace Qorvel::Authentication
