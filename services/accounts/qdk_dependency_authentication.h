#pragma once

#include "services/messaging/qdk_dependency_services_messaging.h"

namespace Qorvel::Authentication {

/// Players' accounts: the identity service, what this device keeps, and `AuthenticationFlow`. A
/// game replaces `AuthenticationFlowSettings` and adds to `LoginChannels`; telemetry replaces
/// `LogCount`.
struct QdkDependencyAuthentication
    : Core::Qdk::Dependency<Qdk::Services::Messaging::QdkDependencyServicesMessaging> {
  static void Init(Core::Qdk::Builder& builder);
};

/// Adds the social network's login. A game replaces its settings, and `Engine::SocialLogin`.
struct QdkDependencyAuthenticationFacebook : Core::Qdk::Dependency<QdkDependencyAuthentication> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Authentication
