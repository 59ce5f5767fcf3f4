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

/// The player has seen what an experiment has changed, or has done what it is about.
enum class KVQEventType { View, Result };
constexpr auto EnumTexts(KVQEventType) {
  return std::array{"view", "result"};
}

using Attributes = std::map<std::string, std::string>;

struct KVQEvent {
  std::string Experiment;
  KVQEventType Type{};
  /// As it came with the assignment.
  std::string Payload;
  std::optional<Attributes> Attributes;
};

/// The variant of an experiment that a player sees, and what is different there.
struct KVQAssignment {
  std::string Variant;
  std::map<std::string, std::string> Variables;
  /// To be given back with events.
  std::optional<std::string> Payload;
};

// By the experiments' names. Each may have failed by itself.

using KVQAssignmentResult = Core::Util::Result<KVQAssignment, AssignmentError>;
using AssignmentsResult =
    Core::Util::Result<std::map<std::string, KVQAssignmentResult>, KVQServiceError>;
using LogEventsResult =
    Core::Util::Result<std::map<std::string, Core::Util::Result<LogEventError>>, KVQServiceError>;

struct KVQOptions {
  std::optional<Common::Qid> User;
  KVQEnvironment Environment = KVQEnvironment::Production;
  /// Also of experiments that weren't asked for.
  bool IncludeGamewideExperiments = false;
  std::string ClientIp;
};

/// Which variant of each experiment a player sees.
///
/// Whoever is signed in asks for themselves. Only an app names the player it asks for, and it has
/// to. No request fails its task. For any thread.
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
  /// What every request begins with.
  Core::JsonUtil::JsonObject BeginBody(const KVQOptions& options) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
};

}  // namespace Qorvel::Qdk::Services::KVQ
