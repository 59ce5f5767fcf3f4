/*
 * Turns the auth state of a client into results that a service can check before it sends a
 * request. The simple checks ask whether the player or the app is signed in, and the template adds
 * a check of the player's id on top of them.
 */
#pragma once

#include <optional>

#include "core/results/preconditions.h"
#include "services/service_client.h"

/// Checks whether a request is allowed.
namespace Qorvel::Qdk::Services::Common::ServicesPreconditions {

using Core::ErrorHandling::Preconditions;
using Core::ErrorHandling::PreconditionsResult;

inline PreconditionsResult HasUserAuth(const ServiceClient& client) {
  return Preconditions::True(client.HasUserAuth(), "serviceClient has user auth.");
}

inline PreconditionsResult HasInternalAuth(const ServiceClient& client) {
  return Preconditions::True(client.HasInternalAuth(), "serviceClient has internal auth.");
}

inline PreconditionsResult HasUserOrInternalAuth(const ServiceClient& client) {
  return Preconditions::True(client.HasUserAuth() || client.HasInternalAuth(),
                             "serviceClient has user or internal auth.");
}

/// Requests of a player must not name a player; requests of the app have to.
template <class Id>
PreconditionsResult HasUserOrInternalAuth(const ServiceClient& client,
                                          const std::optional<Id>& player) {
  // Comes first, so that a client with no auth at all fails for that reason and not over the id.
  if (auto result = HasUserOrInternalAuth(client); !result) return result;
  // Without internal auth, user auth is certain at this point, so the id has to be empty.
  return client.HasInternalAuth() ? Preconditions::NotNullStruct(player)
                                  : Preconditions::NullStruct(player);
}

}  // namespace Qorvel::Qdk::Services::Common::ServicesPreconditions
