/*
 * Holds the events that describe the running program, its launches and the machine under it. Each
 * struct gives its EventName and a Members function that passes a fixed counter text first and
 * then its fields under general names such as "kingdom" or "value". LogColdStartProfile fills many
 * of them once per cold launch. The general names carry no meaning by themselves, so a value can
 * be read just together with its counter.
 */
#pragma once

#include <array>

#include "telemetry/events/q_track_event.h"

/// What telemetry is told about the program.
namespace Qorvel::Qdk::Services::Track {

struct QTrackClientBuildVersion : QTrackEvent {
  static constexpr auto EventName = "count.client_build_version";
  EventText ClientBuildVersion{};

  static void Members(auto& r, auto&& member) {
    // The counter and EventName are separate literals that differ by the "count." prefix, so a
    // rename has to touch both.
    member("counter", "client_build_version");
    member("kingdom", r.ClientBuildVersion);
  }
};

struct QTrackClientOperationMode : QTrackEvent {
  static constexpr auto EventName = "count.client_operation_mode";
  EventText Mode{};

  static void Members(auto& r, auto&& member) {
    // This counter includes the "count." prefix, unlike most of its neighbours.
    member("counter", "count.client_operation_mode");
    member("kingdom", r.Mode);
  }
};

struct QTrackClientOsVersion : QTrackEvent {
  static constexpr auto EventName = "count.client_os_version";
  static constexpr auto EventVersion = "1.0.2";
  EventText ClientOsVersion{};
  EventText ClientOs{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_os_version");
    // The version goes to "phylum" and the system to "kingdom", the reverse of the order in which
    // the fields are declared.
    member("phylum", r.ClientOsVersion);
    member("kingdom", r.ClientOs);
  }
};

struct QTrackClientPlatform : QTrackEvent {
  static constexpr auto EventName = "count.client_platform";
  EventText ClientPlatform{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_platform");
    member("kingdom", r.ClientPlatform);
  }
};

struct QTrackClientMake : QTrackEvent {
  static constexpr auto EventName = "count.client_make";
  EventText ClientMake{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_make");
    member("kingdom", r.ClientMake);
  }
};

struct QTrackClientModel : QTrackEvent {
  static constexpr auto EventName = "count.client_model";
  // LogColdStartProfile fills this and ClientModelVersion below from the same device model. They
  // differ when the model is empty, because it puts a placeholder here.
  EventText Model{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_model");
    member("kingdom", r.Model);
  }
};

struct QTrackClientModelVersion : QTrackEvent {
  static constexpr auto EventName = "count.client_model_version";
  EventText ClientModelVersion{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_model_version");
    member("kingdom", r.ClientModelVersion);
  }
};

struct QTrackClientMemory : QTrackEvent {
  static constexpr auto EventName = "count.client_memory";
  // A text field, so the caller converts the number first; LogColdStartProfile passes the
  // remaining memory in megabytes.
  EventText ClientMemory{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_memory");
    member("kingdom", r.ClientMemory);
  }
};

struct QTrackClientNetworkCarrier : QTrackEvent {
  static constexpr auto EventName = "count.client_network_carrier";
  EventText ClientNetworkCarrier{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_network_carrier");
    member("kingdom", r.ClientNetworkCarrier);
  }
};

struct QTrackClientNetworkConnection : QTrackEvent {
  static constexpr auto EventName = "count.client_network_connection";
  EventText ClientNetworkConnection{};

  static void Members(auto& r, auto&& member) {
    member("counter", "client_network_connection");
    member("kingdom", r.ClientNetworkConnection);
  }
};

struct QTrackColdAppLoadId : QTrackEvent {
  static constexpr auto EventName = "count.cold_app_load_id";
  // On a cold launch LogColdStartProfile puts the id of the launch before it here.
  EventNumber ColdAppLoadId{};
  EventText Action{};
  // Is not sent itself; it decides the name under which Action goes out.
  bool IsAnalyticsTriggered = false;

  static void Members(auto& r, auto&& member) {
    member("counter", "cold_app_load_id");
    member("value", r.ColdAppLoadId);
    // Exactly one of the two names is used. The action "open" becomes "kingdom" when analytics
    // triggered it and "phylum" otherwise, so whoever reads the data has to look at both.
    member(r.IsAnalyticsTriggered ? "kingdom" : "phylum", r.Action);
  }
};

struct QTrackColdAppLoadCounter : QTrackEvent {
  static constexpr auto EventName = "count.cold_app_load_counter";
  EventNumber ColdAppLoadCounter{};

  static void Members(auto& r, auto&& member) {
    member("counter", "cold_app_load_counter");
    // Shares the name "value" with the load id event above; the counter text shows whether the
    // number is an id or a count.
    member("value", r.ColdAppLoadCounter);
  }
};

struct QTrackWarmAppLoadId : QTrackEvent {
  static constexpr auto EventName = "count.warm_app_load_id";
  EventNumber WarmAppLoadId{};
  EventText Action{};
  bool IsAnalyticsTriggered = false;

  static void Members(auto& r, auto&& member) {
    member("counter", "warm_app_load_id");
    member("value", r.WarmAppLoadId);
    // Follows the same rule as the cold event, so a change to one split should be made in the
    // other too.
    member(r.IsAnalyticsTriggered ? "kingdom" : "phylum", r.Action);
  }
};

struct QTrackWarmAppLoadCounter : QTrackEvent {
  static constexpr auto EventName = "count.warm_app_load_counter";
  EventNumber WarmAppLoadCounter{};

  static void Members(auto& r, auto&& member) {
    member("counter", "warm_app_load_counter");
    // Carries a running number, like its cold counterpart, under a counter text of its own.
    member("value", r.WarmAppLoadCounter);
  }
};

struct QTrackServerLoadId : QTrackEvent {
  static constexpr auto EventName = "count.server_load_id";
  EventNumber ServerLoadId{};

  static void Members(auto& r, auto&& member) {
    member("counter", "server_load_id");
    // The id is the sole content of this event besides its counter.
    member("value", r.ServerLoadId);
  }
};

struct QTrackPackageVersion : QTrackEvent {
  static constexpr auto EventName = "count.package_version";
  static constexpr auto EventVersion = "1.0.1";
  // Position links these to the texts below, so Sdk3p, with the value 1, is sent as "sdk_3p".
  enum class ESdkType { Qdk, Sdk3p };
  friend constexpr auto EnumTexts(ESdkType) { return std::array{"qdk", "sdk_3p"}; }
  // LogColdStartProfile sets these four fields with designated initializers, which C++ requires in
  // declaration order, so moving a field breaks that caller.
  EventText PackageName{};
  EventText PackageVersion{};
  std::optional<ESdkType> SdkType{};
  EventText Language{};

  static void Members(auto& r, auto&& member) {
    member("counter", "count.package_version");
    member("genus", r.PackageName);
    member("phylum", r.PackageVersion);
    member("family", r.SdkType);
    // The language is free text here, whereas QTrackQdkRelease limits it to an enum with its own
    // spellings.
    member("class", r.Language);
  }
};

struct QTrackQdkRelease : QTrackEvent {
  static constexpr auto EventName = "count.qdk_release";
  enum class EPackageLanguage { CSharp, CPlusPlus };
  friend constexpr auto EnumTexts(EPackageLanguage) { return std::array{"c_sharp", "c_plus_plus"}; }
  // Optional, so that a language nobody chose is not mistaken for CSharp, which has the value
  // zero.
  std::optional<EPackageLanguage> PackageLanguage{};
  EventText PackageVersion{};
  EventText IndividualPackageDetails{};

  static void Members(auto& r, auto&& member) {
    member("counter", "qdk_release");
    member("kingdom", r.PackageLanguage);
    // The package version uses "phylum" here as in QTrackPackageVersion, but "genus" holds the
    // package details instead of the package name.
    member("phylum", r.PackageVersion);
    member("genus", r.IndividualPackageDetails);
  }
};

struct QTrackTimeZone : QTrackEvent {
  static constexpr auto EventName = "count.time_zone";
  // This struct does not check its text; LogColdStartProfile leaves the event out when the zone is
  // empty or unknown.
  EventText TimeZone{};

  static void Members(auto& r, auto&& member) {
    member("counter", "time_zone");
    member("kingdom", r.TimeZone);
  }
};

struct QTrackUserAgent : QTrackEvent {
  static constexpr auto EventName = "count.user_agent";
  EventText Browser{};
  EventText BrowserVersion{};
  EventText OperatingSystem{};
  EventText Locale{};
  EventText UserAgent{};

  static void Members(auto& r, auto&& member) {
    member("counter", "user_agent");
    // The parts of the user agent are spread over four names, and the complete text follows under
    // "genus". Nothing is parsed here, so the caller has to split the text and keep the parts
    // consistent with it.
    member("kingdom", r.Browser);
    member("phylum", r.BrowserVersion);
    member("class", r.OperatingSystem);
    member("family", r.Locale);
    member("genus", r.UserAgent);
  }
};

}  // namespace Qorvel::Qdk::Services::Track
