/*
 * Turns facts about the origin of an installation, advertising ids and consent into telemetry
 * events. Each concrete event is a plain struct with an EventName, and its Members function passes
 * pairs of member name and value to a callable, which decides what to do with them. Fields are
 * renamed on the way to a small shared vocabulary such as "kingdom", "phylum" and "class", so the
 * link between a field and its sent name exists just in Members. Events that differ in little
 * share a base struct, whose Members they call or inherit.
 */
#pragma once

#include <array>

#include "telemetry/events/q_track_event.h"

/// What telemetry is told about where players come from, and by which ids advertisers know them.
namespace Qorvel::Qdk::Services::Track {

/// The device, as the service that attributes installations knows it.
struct DeviceTrackingEvent : QTrackEvent {
  // The enumerators and the texts below are matched by position alone, so both lists must change
  // together.
  enum class EDeviceIdType { Idfv, Idfa, Gpsadid, Aid, Duid };
  // The unnamed parameter is there to select the overload: argument-dependent lookup finds this
  // friend through the enum type.
  friend constexpr auto EnumTexts(EDeviceIdType) {
    return std::array{"idfv", "idfa", "gpsadid", "aid", "duid"};
  }
  EventText DeviceId{};
  // Being optional, an unset type stays distinct from Idfv, the enumerator with the value zero.
  std::optional<EDeviceIdType> DeviceIdType{};
  EventText OsVersion{};
  EventText Platform{};
  EventText AppVersion{};
  EventText DeviceModel{};
  EventText SnId{};

  static void Members(auto& r, auto&& member) {
    member("value1", r.DeviceId);
    member("family", r.DeviceIdType);
    member("kingdom", r.OsVersion);
    member("phylum", r.Platform);
    member("genus", r.AppVersion);
    member("class", r.DeviceModel);
    // The one member of this group that goes through UnlessEmpty; the others are passed on as they
    // are.
    member("overrideSnid", UnlessEmpty(r.SnId));
  }
};

struct QTrackAppsflyerDeviceTracking : DeviceTrackingEvent {
  static constexpr auto EventName = "associate.appsflyer_device_tracking";
  static constexpr auto EventVersion = "1.0.2";
  EventText Afid{};

  static void Members(auto& r, auto&& member) {
    // This Members hides the one in the base and nothing is virtual, so the shared members have to
    // be requested explicitly. The callable is passed by name, without being moved, because it is
    // used again below.
    DeviceTrackingEvent::Members(r, member);
    member("attribute", "appsflyer_device_tracking");
    member("value4", UnlessEmpty(r.Afid));
  }
};

struct QTrackAdjustDeviceTracking : DeviceTrackingEvent {
  static constexpr auto EventName = "associate.adjust_device_tracking";
  static constexpr auto EventVersion = "1.0.3";
  EventText Adid{};

  static void Members(auto& r, auto&& member) {
    DeviceTrackingEvent::Members(r, member);
    member("attribute", "adjust_device_tracking");
    // Takes the same "value4" slot that the sibling event uses for Afid; the "attribute" text
    // tells the two apart.
    member("value4", UnlessEmpty(r.Adid));
  }
};

struct QTrackAppsflyerInitialization : QTrackEvent {
  static constexpr auto EventName = "count.appsflyer_initialization";
  enum class EAction { Initialize, Bypass };
  friend constexpr auto EnumTexts(EAction) { return std::array{"initialize", "bypass"}; }
  // Has no default action, so a caller must choose one for "kingdom" to carry a text.
  std::optional<EAction> Action{};

  static void Members(auto& r, auto&& member) {
    member("counter", "appsflyer_initialization");
    member("kingdom", r.Action);
  }
};

struct QTrackGoogleAid : QTrackEvent {
  static constexpr auto EventName = "count.google_aid";
  EventText GoogleAid{};

  static void Members(auto& r, auto&& member) {
    // The counter is EventName without its "count." prefix. The two are separate literals, so
    // renaming the event means changing both.
    member("counter", "google_aid");
    member("kingdom", r.GoogleAid);
  }
};

struct QTrackIdfa : QTrackEvent {
  static constexpr auto EventName = "count.idfa";
  EventText Idfa{};

  static void Members(auto& r, auto&& member) {
    member("counter", "idfa");
    member("kingdom", r.Idfa);
  }
};

struct QTrackIdfv : QTrackEvent {
  static constexpr auto EventName = "count.idfv";
  EventText Idfv{};

  static void Members(auto& r, auto&& member) {
    member("counter", "idfv");
    member("kingdom", r.Idfv);
  }
};

struct QTrackIosAdnetworkAttributionRegistration : QTrackEvent {
  static constexpr auto EventName = "count.ios_adnetwork_attribution_registration";
  EventText AppInstallTs{};
  EventNumber IosAdAttributionInstallCallCount{};

  static void Members(auto& r, auto&& member) {
    // Here the counter keeps the "count." prefix and equals EventName, unlike the id events above.
    member("counter", "count.ios_adnetwork_attribution_registration");
    member("class", r.AppInstallTs);
    member("value", r.IosAdAttributionInstallCallCount);
  }
};

struct QTrackIosAppAdCv : QTrackEvent {
  static constexpr auto EventName = "count.ios_app_ad_cv";
  EventNumber ConversionValue{};
  EventText InstallTime{};

  static void Members(auto& r, auto&& member) {
    member("counter", "count.ios_app_ad_cv");
    // The number goes to "value" and the install time to "class", as in the registration event
    // above.
    member("value", r.ConversionValue);
    member("class", r.InstallTime);
  }
};

/// What the player has said about being followed across apps.
struct IosAttConsentEvent : QTrackEvent {
  // Four states matched by position to the texts below, so Denied, with the value 2, is "denied".
  enum class EAttAuthStatus { NotDetermined, Authorized, Denied, Restricted };
  friend constexpr auto EnumTexts(EAttAuthStatus) {
    return std::array{"notDetermined", "authorized", "denied", "restricted"};
  }
  enum class EAttSurface { InApp, OutApp };
  friend constexpr auto EnumTexts(EAttSurface) { return std::array{"in_app", "out_app"}; }
  EventText AppInstallTs{};
  std::optional<EAttAuthStatus> AuthorizationStatus{};
  std::optional<EAttSurface> Surface{};

  static void Members(auto& r, auto&& member) {
    // Because r is a template parameter, it keeps the type of the derived event, and EventName is
    // looked up there. An event built on this struct therefore needs an EventName, but no Members
    // of its own.
    member("counter", r.EventName);
    member("class", r.AppInstallTs);
    member("kingdom", r.AuthorizationStatus);
    member("phylum", r.Surface);
  }
};

struct QTrackIosAttConsentCapture : IosAttConsentEvent {
  static constexpr auto EventName = "count.ios_att_consent_capture";
};

struct QTrackIosAttConsentUpdate : IosAttConsentEvent {
  static constexpr auto EventName = "count.ios_att_consent_update";
};

struct QTrackWindowsAid : QTrackEvent {
  static constexpr auto EventName = "count.windows_aid";
  static constexpr auto EventVersion = "1.0.1";
  EventText WindowsAid{};
  EventText WindowsReferrer{};

  static void Members(auto& r, auto&& member) {
    member("counter", "windows_aid");
    member("kingdom", r.WindowsAid);
    member("phylum", r.WindowsReferrer);
  }
};

struct QTrackWindowsLat : QTrackEvent {
  static constexpr auto EventName = "count.windows_lat";
  enum class EConsentSurface { InApp, OutApp };
  friend constexpr auto EnumTexts(EConsentSurface) { return std::array{"in_app", "out_app"}; }
  // Free text here, whereas IosAttConsentEvent restricts its status to an enum, so the caller is
  // responsible for the wording.
  EventText ConsentAuthStatus{};
  std::optional<EConsentSurface> ConsentSurface{};
  EventText AppInstallTs{};

  static void Members(auto& r, auto&& member) {
    member("counter", "count.windows_lat");
    // Status, surface and install time use the same three member names as in IosAttConsentEvent.
    member("kingdom", r.ConsentAuthStatus);
    member("phylum", r.ConsentSurface);
    member("class", r.AppInstallTs);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
