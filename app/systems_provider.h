/*
 * Owns the systems that don't depend on who plays, and wires them to each other by reference. The
 * order of declaration is the order of construction, and the reverse is the order of destruction,
 * so a system stands below those it is built from.
 */
#pragma once

#include "app/frame_rate_tracker.h"
#include "app/package_provider.h"
#include "core/web/transport_base.h"
#include "engine/device/local_crash_reports.h"
#include "engine/device/local_tracking_consent.h"
#include "framework/adapters/app_tracking_transparency_system.h"
#include "framework/adapters/browser.h"
#include "framework/adapters/bug_snag_crash_reporter.h"
#include "framework/adapters/facebook_service.h"
#include "framework/display/performance_system.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "framework/web/game_version.h"
#include "framework/web/legal_system.h"
#include "framework/web/web_service.h"
#include "game/meta/shop/store_system.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/sounds/audio_system.h"
#include "game/shell/sounds/haptic_system.h"
#include "game/systems/connection_handler.h"
#include "game/tracking/sumo_logic_tracker.h"

namespace Glintara {

/// What the game does without a screen, whoever plays.
struct SystemsProvider {
  SystemsProvider(const Qorvel::Core::Qdk& services, const Qtr::Build::GameVersion& version);

  Qtr::Monitoring::BugSnag::BugSnagCrashReporter crash_reporter{
      std::make_shared<Engine::LocalCrashReports>()};
  // Must stay above frame_rates, whose constructor is given it.
  Qtr::Performance::PerformanceSystem performance;
  Qtr::Systems::SceneLoading::SceneLoadingSystem scene_loading;
  FrameRateTracker frame_rates;
  Qtr::Web::WebService web_service;
  Qtr::Legal::LegalSystem legal;
  Tracking::SumoLogicTracker login_log;

  // The start of a chain: the client is made from the factory, the service from the client and the
  // handler from the service. Moving one of them up would hand out a reference to something not
  // yet made.
  const std::shared_ptr<Qorvel::Core::Net::TransportFactoryBase> sockets;
  Qtr::Network::GameTransportClient game_server{*sockets};
  Network::GameService game_service{game_server};
  Systems::ConnectionHandler connection_handler{game_service};

  Qtr::Popups::PopupSystem popups;
  // Must stay above audio, which is built with these settings.
  Data::UserConfigModel user_config;
  Systems::Audio::AudioSystem audio{Engine::Sounds::Current(), user_config};
  Systems::HapticSystem haptics;
  Systems::Store::StoreSystem store;
  Qtr::Web::Browser browser;
  Qtr::Att::AppTrackingTransparencySystem att;
};

}  // namespace Glintara
