#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "services/experiments/kvq_errors.h"
#include "services/service_client.h"

namespace Qorvel::Qdk::Services::KVQ {

enum class KVQEnvironment { Production, Staging, Development };
constexpr auto EnumTexts(KVQEnvironment) {
  return std::array{"production", "staging", "development"};
}

/// `View`: the player has seen the variant. `Result`: the player has done what the experiment
/// measures.
enum class KVQEventType { View, Result };
constexpr auto EnumTexts(KVQEventType) {
  return std::array{"view", "result"};
}

using Attributes = std::map<std::string, std::string>;

struct KVQEvent {
  std::string Experiment;
  KVQEventType Type{};
  /// The payload of the assignment.
  std::string Payload;
  std::optional<Attributes> Attributes;
};

/// The variant that a player sees, and its settings.
struct KVQAssignment {
  std::string Variant;
  std::map<std::string, std::string> Variables;
  /// Needed for events about this experiment.
  std::optional<std::string> Payload;
};

// Maps from the names of the experiments. Each may fail on its own.

using KVQAssignmentResult = Core::Util::Result<KVQAssignment, AssignmentError>;
using AssignmentsResult =
    Core::Util::Result<std::map<std::string, KVQAssignmentResult>, KVQServiceError>;
using LogEventsResult =
    Core::Util::Result<std::map<std::string, Core::Util::Result<LogEventError>>, KVQServiceError>;

struct KVQOptions {
  std::optional<Common::Qid> User;
  KVQEnvironment Environment = KVQEnvironment::Production;
  /// Adds all experiments of the game.
  bool IncludeGamewideExperiments = false;
  std::string ClientIp;
};

/// The client of the experiment service, which decides who sees which variant. The app has to name
/// the player in each request; a signed-in player must not. The returned tasks never fail: errors
/// are in their results. For any thread.
class KVQService {
 public:
  KVQService(std::shared_ptr<Common::ServiceClient> client,
             std::shared_ptr<Core::Platform::DeviceInfoBase> device_info)
      : _client(std::move(client)), _device_info(std::move(device_info)) {}

  Engine::Task<AssignmentsResult> Assignments(std::vector<std::string> experiments,
                                              std::optional<Attributes> attributes = {},
                                              KVQOptions options = {}) const;
  Engine::Task<LogEventsResult> LogEvents(std::vector<KVQEvent> events,
                                          KVQOptions options = {}) const;

 private:
  /// The members that all requests begin with.
  Core::JsonUtil::JsonObject BeginBody(const KVQOptions& options) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
};

}  // namespace Qorvel::Qdk::Services::KVQ
