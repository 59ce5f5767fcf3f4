/*
 * Lists the failures that the experiment service reports for a request, for one experiment and for
 * one event. Each enum counts on its own: -3 is ChannelAssignmentFailure in one and
 * ExperimentDoesNotExist in another. The spelling of the names matters, because the texts that
 * replies are compared with are made from them.
 */
#pragma once

#include <array>

#include "core/text/enum_name.h"

/// The errors of the experiment service. It writes them in capitals, like "PATH_NOT_FOUND".
namespace Qorvel::Qdk::Services::KVQ {

/// The whole request has failed.
enum class KVQServiceError {
  Unknown = -1,
  ImplementationError = -2,
  PathNotFound = -100,
  InvalidAuthorization = -101,
  InvalidContentType = -102,
  InvalidPayloadAssign = -103,
  SnidAndUserIdNotFound = -104,
  QidNotFound = -105,
  InvalidPayloadAssignMulti = -106,
  InvalidMessagePayload = -107,
  ExperimentAssignmentFailure = -108,
  ClientTimeout = -109,
  InternalError = -110,
  LookupErrorClientidGroups = -111,
  LookupInvalidClientidGroups = -112,
  LookupErrorAttributeDefinitions = -113,
  BadGateway = -114,
  UnexpectedResult = -115,
  MaxRequestBodySizeExceeded = -116,
  InvalidPayload = -117
};

/// One experiment has failed.
enum class AssignmentError {
  Unknown = -1,
  InternalError = -2,
  ChannelAssignmentFailure = -3,
  ChannelNotFound = -4,
  UnableToCreateChannelController = -5,
  ExperimentDoesNotExist = -6,
  RequiredAttributesUnavailable = -7,
  PlatformNotFound = -8,
  ConfigurationNotFound = -9,
  VariantAssignmentFailure = -10,
  VariantNotFound = -11,
  WekaRecommendationFailure = -12,
  UnableToGenerateEventPayloadMessage = -13,
  UnableToGenerateEventPayloadMac = -14
};

/// One event has failed.
enum class LogEventError {
  Unknown = -1,
  InternalError = -2,
  ExperimentDoesNotExist = -3,
  PlatformNotFound = -4,
  ConfigurationNotFound = -5,
  NoEventType = -6,
  InvalidAssignEvent = -7,
  InvalidEventPayload = -8,
  InvalidEventPayloadExperiment = -9,
  InvalidEventPayloadEnvironment = -10,
  InvalidEventPayloadMac = -11,
  MissingEventPayload = -12,
  // -13 has no name, so the numbers can't be taken as positions in a list.
  InvalidPayloadEvents = -14,
  InvalidPayloadLogMulti = -15
};

}  // namespace Qorvel::Qdk::Services::KVQ

// Holds the numbers from -119 (i = 0) to 0 (i = 119), lowest first. Numbers without an enumerator
// are among them, so whoever walks the list has to skip those. An error below -119 would be left
// out. The order puts InvalidPayload (-117) ahead of InvalidPayloadAssign (-103), which counts
// where the first fitting name wins.
template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Qdk::Services::KVQ::KVQServiceError> = [] {
  using Error = ::Qorvel::Qdk::Services::KVQ::KVQServiceError;
  std::array<Error, 120> values{};
  for (int i = 0; i < 120; ++i) values[static_cast<std::size_t>(i)] = static_cast<Error>(i - 119);
  return values;
}();
