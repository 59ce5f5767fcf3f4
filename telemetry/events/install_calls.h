#pragma once

#include "telemetry/events/track_call.h"

/// Calls about how players come to the game, and leave it.
namespace Qorvel::Qdk::Services::Track {

struct VisitCall {
  static constexpr auto TrackType = "visit";
  std::optional<bool> IsActive{};
  Taxonomy Classes{};
  CallText Channel{};
  std::optional<Common::Qid> FromQid{};
  std::optional<Core::Util::Snid> FromSnid{};
  CallTime FromTs{};
  std::optional<int> ExternalSendId{};
  CallTime Time{};
  std::optional<Common::Pid> FromPlayerId{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("channel", UnlessEmpty(r.Channel));
    member("isActive", r.IsActive);
    member("fromQid", r.FromQid, AsText);
    member("fromSnid", r.FromSnid, AsNumber);
    member("fromTs", r.FromTs, AsNumber);
    member("externalSendId", r.ExternalSendId);
    member("fromPlayerId", r.FromPlayerId, AsText);
    Track::Members(r.Classes, member);
  }
};

struct VisitSendKeyCall {
  static constexpr auto TrackType = "visitSendKey";
  CallText SendKey{};
  std::optional<bool> IsActive{};
  CallText OverrideAppId{};
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("sendKey", UnlessEmpty(r.SendKey));
    member("isActive", r.IsActive);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
  }
};

struct InstallCall {
  static constexpr auto TrackType = "install";
  CallText Channel{};
  CallText SendKey{};
  Taxonomy Classes{};
  std::optional<int> ExternalSendId{};
  CallTime Time{};
  std::optional<Common::Pid> FromPlayerId{};

  static void Members(auto& r, auto&& member) {
    member("channel", Core::JsonUtil::JsonValue(r.Channel));
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    Track::Members(r.Classes, member);
    member("externalSendId", r.ExternalSendId);
    member("sendKey", UnlessEmpty(r.SendKey));
    member("fromPlayerId", r.FromPlayerId, AsText);
  }
};

struct InstallSendKeyCall {
  static constexpr auto TrackType = "installSendKey";
  std::string SendKey;
  std::optional<int> ExternalSendId{};
  CallTime Time{};

  bool IsComplete() const { return !SendKey.empty(); }
  static void Members(auto& r, auto&& member) {
    member("sendKey", r.SendKey);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("externalSendId", r.ExternalSendId);
  }
};

struct PreInstallCall {
  static constexpr auto TrackType = "preInstall";
  Taxonomy Classes{};
  CallTime Time{};
  std::optional<Common::Pid> FromPlayerId{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("fromPlayerId", r.FromPlayerId, AsText);
    Track::Members(r.Classes, member);
  }
};

struct PreInstallSendKeyCall : InstallSendKeyCall {
  static constexpr auto TrackType = "preinstallSendkey";
};

struct UninstallCall {
  static constexpr auto TrackType = "uninstall";
  CallTime Time{};

  static void Members(auto& r, auto&& member) { member("clientDeviceTs", OrNow(r.Time), AsNumber); }
};

/// The player has come with another account.
struct SocialNetworkTransitionCall {
  static constexpr auto TrackType = "socialNetworkTransition";
  Core::Util::Snid PriorSnid;
  Common::Qid PriorQid;
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("value2", r.PriorSnid, AsNumber);
    member("value3", r.PriorQid, AsText);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
