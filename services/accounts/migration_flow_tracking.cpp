#include "services/accounts/migration_flow_tracking.h"

#include "core/json/record.h"

namespace Qorvel::Authentication {

using Qdk::Services::Track::Taxonomy;

namespace {

/// Numbers that put the steps in the order in which players take them.
std::string StepOf(TrackMigrateState state, TrackMigrateInfo info) {
  constexpr auto NoStep = "-3";
  switch (state) {
    case TrackMigrateState::Assign:
      return "1";
    case TrackMigrateState::Login:
      return info == TrackMigrateInfo::Draft5 ? "1" : info == TrackMigrateInfo::Qis ? "" : NoStep;
    case TrackMigrateState::Migrate:
      switch (info) {
        case TrackMigrateInfo::Initiate:
          return "2";
        case TrackMigrateInfo::Fail:
        case TrackMigrateInfo::Success:
          return "3";
        case TrackMigrateInfo::Fallback:
          return "4";
        default:
          return NoStep;
      }
    case TrackMigrateState::Rollback:
      return "5";
  }
  return NoStep;
}

std::string StepOf(TrackMigrateAction action) {
  constexpr std::array Steps{"1", "2", "3", "3"};
  return Steps[static_cast<std::size_t>(action)];
}

}  // namespace

void MigrationFlowTracking::Count(const Taxonomy& taxonomy) {
  _log_count("qis_migration", _next_value++, taxonomy);
}

void MigrationFlowTracking::MigrationStep(TrackMigrateState state, TrackMigrateInfo info,
                                          TrackMigrateSource source, Context context) {
  Count({TextOf(state), TextOf(info), TextOf(source), std::move(context), StepOf(state, info)});
}

void MigrationFlowTracking::MigrationStep(TrackMigrateAction action, Context context) {
  Count({"facebook_auth", "reconnect", TextOf(action), std::move(context), StepOf(action)});
}

}  // namespace Qorvel::Authentication
