#pragma once

#include "services/messaging/qdk_dependency_services_messaging.h"

namespace Qorvel::Authentication {

/// Registers everything for player accounts. The game sets its own `AuthenticationFlowSettings`;
/// telemetry sets `LogCount`.
struct QdkDependencyAuthentication
    : Core::Qdk::Dependency<Qdk::Services::Messaging::QdkDependencyServicesMessaging> {
  static void Init(Core::Qdk::Builder& builder);
};

/// Adds the social network's login. The game sets `LoginChannelFacebookSettings` and
/// `Engine::SocialLogin`: until it does, nobody can sign in this way.
struct QdkDependencyAuthenticationFacebook : Core::Qdk::Dependency<QdkDependencyAuthentication> {
  static void Init(Core::Qdk::Builder& builder);
};

/// The same for games that have nothing to add to the login of the device.
struct QdkDependencyAuthenticationFacebookEngine
    : Core::Qdk::Dependency<QdkDependencyAuthenticationFacebook> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Authentication
