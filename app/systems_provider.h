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
#include "game/shell/sounds/audio_system.h"
#include "game/shell/sounds/haptic_system.h"
#include "game/systems/challenge_system.h"
#include "game/systems/connection_handler.h"
#include "game/systems/episode_increase_system.h"
#include "game/systems/facebook_connect_system.h"
#include "game/systems/fetch_friends.h"
#include "game/systems/friends_system.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/league_system.h"
#include "game/systems/user_info_update_system.h"
#include "game/systems/user_ui_system.h"
#include "game/tracking/sumo_logic_tracker.h"

namespace Glintara {

/// What the game does without a screen.
struct SystemsProvider {
  SystemsProvider(const Qorvel::Core::Qdk& services, const Qtr::Build::GameVersion& version);

  Qtr::Monitoring::BugSnag::BugSnagCrashReporter crash_reporter{
      std::make_shared<Engine::LocalCrashReports>()};
  Qtr::Performance::PerformanceSystem performance;
  Qtr::Systems::SceneLoading::SceneLoadingSystem scene_loading;
  FrameRateTracker frame_rates;
  Qtr::Web::WebService web_service;
  Qtr::Legal::LegalSystem legal;
  Tracking::SumoLogicTracker login_log;

  const std::shared_ptr<Qorvel::Core::Net::TransportFactoryBase> sockets;
  Qtr::Network::GameTransportClient game_server{*sockets};
  Network::GameService game_service{game_server};
  Systems::ConnectionHandler connection_handler{game_service};

  Qtr::Popups::PopupSystem popups;
  Systems::UserInfoUpdateSystem user_info_update;
  Systems::GameEndStateSystem game_end_state;
  Systems::LeagueSystem league;
  Systems::EpisodeIncreaseSystem episode_increase;
  Systems::FriendsSystem friends;
  Systems::ChallengeSystem challenge;
  Systems::FacebookConnectSystem facebook_connect;
  Systems::Audio::AudioSystem audio{Engine::Sounds::Current(), Data::UserConfigModel::Current()};
  Systems::HapticSystem haptics;
  Systems::UserUISystem user_ui;
  Systems::Store::StoreSystem store;
  Qtr::Web::Browser browser;
  Qtr::Att::AppTrackingTransparencySystem att;
};

}  // namespace Glintara
