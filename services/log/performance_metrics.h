/*
 * Describes performance metrics as plain records and turns each into a PerformanceMetric, a name
 * with a JSON object of values. A record's static Members pairs its fields with JSON keys by
 * calling a visitor for one value after another, and types that share fields inherit them and run
 * the base's Members first. ToMetric is the way out: it writes a filled record as JSON text, reads
 * that back as an object and adds the Metric constant of the record's type. Nothing is shared
 * between records, so fields can be set in any order before that call.
 */
#pragma once

#include <optional>
#include <string>

#include "core/json/json.h"
#include "core/json/record_json.h"
#include "services/log/log_service_base.h"

/// What the remote log can be told of the game's performance. All values are texts.
namespace Qorvel::Qdk::Services::Log {

using Core::JsonUtil::JsonValue;
using MetricText = std::optional<std::string>;

// The common part of the metrics that say on which device and in which session they were taken. It
// has no Metric constant, so ToMetric doesn't compile for it alone; a derived type has to supply
// the name. Counts and sizes must be formatted by whoever fills the record, 512 as "512" for
// instance.
struct PerformanceMetricWithDeviceInfo {
  MetricText BuildId;
  MetricText DeviceManufacturer;
  MetricText DeviceMemoryMB;
  MetricText DeviceModel;
  MetricText DeviceSKU;
  MetricText DeviceType;
  MetricText NetworkCarrier;
  MetricText ErrorCount;
  MetricText WarningCount;
  MetricText SessionId;

  // Fields and keys are paired by hand, so a new field stays out of the JSON until it gets a line
  // here. As r is a deduced reference, the same function serves const and mutable records.
  static void Members(auto& r, auto&& member) {
    // The field is wrapped without a test, so member is called for this key even when the optional
    // is unset.
    member("buildId", JsonValue(r.BuildId));
    member("deviceManufacturer", JsonValue(r.DeviceManufacturer));
    member("deviceMemoryMB", JsonValue(r.DeviceMemoryMB));
    member("deviceModel", JsonValue(r.DeviceModel));
    member("deviceSKU", JsonValue(r.DeviceSKU));
    member("deviceType", JsonValue(r.DeviceType));
    member("networkCarrier", JsonValue(r.NetworkCarrier));
    member("errorCount", JsonValue(r.ErrorCount));
    member("warningCount", JsonValue(r.WarningCount));
    member("sessionId", JsonValue(r.SessionId));
  }
};

// Adds four load values to the ten of the device part. Like its base it has no Metric, so it
// serves only as a base for metrics that report a loading time.
struct PerformanceMetricWithLoadTime : PerformanceMetricWithDeviceInfo {
  MetricText DefconId;
  MetricText LoadDataType;
  MetricText LoadTimeMS;
  MetricText SkillLevel;

  static void Members(auto& r, auto&& member) {
    // This Members hides the inherited one, so without this call the device values would be
    // missing from each load metric. The visitor is passed by name, hence as an lvalue, and can
    // still be used for the lines below.
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("defconId", JsonValue(r.DefconId));
    member("loadDataType", JsonValue(r.LoadDataType));
    member("loadTimeMS", JsonValue(r.LoadTimeMS));
    member("skillLevel", JsonValue(r.SkillLevel));
  }
};

// The common part of the login metrics. It doesn't build on the device fields, so these records
// have no place for a build, device or session id.
struct PerformanceMetricWithLoginFunnel {
  MetricText Category;
  MetricText LoginType;
  MetricText Context;
  MetricText FunnelStep;

  static void Members(auto& r, auto&& member) {
    member("category", JsonValue(r.Category));
    member("loginType", JsonValue(r.LoginType));
    member("context", JsonValue(r.Context));
    member("funnelStep", JsonValue(r.FunnelStep));
  }
};

// Stands apart from the device fields, but uses the same keys, buildId and sessionId, for the two
// values it has in common with them.
struct PerformanceMetricAppInfo {
  // ToMetric reads this through the record's type. It becomes the name beside the values and not
  // one of them, since Members doesn't mention it.
  static constexpr auto Metric = "app_info";

  MetricText AppBuildNumber;
  MetricText AppVersion;
  MetricText BuildId;
  MetricText GameSKU;
  MetricText SessionId;

  static void Members(auto& r, auto&& member) {
    member("appBuildNumber", JsonValue(r.AppBuildNumber));
    member("appVersion", JsonValue(r.AppVersion));
    member("buildId", JsonValue(r.BuildId));
    member("gameSKU", JsonValue(r.GameSKU));
    member("sessionId", JsonValue(r.SessionId));
  }
};

// Designated initializers can name only the fields declared here, not the inherited ones. A caller
// that uses them has to set fields such as BuildId in a separate step.
struct PerformanceMetricBetweenLevels : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "between_levels";

  MetricText AvgFrameTime;
  MetricText Defcon;
  MetricText LevelId;
  MetricText MaxFrameTime;
  MetricText MemUsage;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("avgFrameTime", JsonValue(r.AvgFrameTime));
    member("defcon", JsonValue(r.Defcon));
    member("levelId", JsonValue(r.LevelId));
    member("maxFrameTime", JsonValue(r.MaxFrameTime));
    member("memUsage", JsonValue(r.MemUsage));
  }
};

// Adds nothing but the name. A call of Members on this type finds the inherited one, with r
// deduced as this type, and passes on 10 device and 4 load values.
struct PerformanceMetricComplete : PerformanceMetricWithLoadTime {
  static constexpr auto Metric = "complete";
};

// Members hands on names, email, phone and birthdate as they stand. Whatever has to be shortened
// or left out must be dealt with before the record is filled.
struct PerformanceMetricDemographic {
  static constexpr auto Metric = "demographic";

  MetricText AgeMax;
  MetricText AgeMin;
  MetricText Birthdate;
  MetricText City;
  MetricText Country;
  MetricText Email;
  MetricText EmailStatus;
  MetricText FirstName;
  MetricText Gender;
  MetricText IpCountry;
  MetricText LastName;
  MetricText Locale;
  MetricText Phone;
  MetricText PictureUrl;
  MetricText State;
  MetricText Timezone;
  MetricText UserName;
  MetricText Zip;

  static void Members(auto& r, auto&& member) {
    member("ageMax", JsonValue(r.AgeMax));
    member("ageMin", JsonValue(r.AgeMin));
    member("birthdate", JsonValue(r.Birthdate));
    member("city", JsonValue(r.City));
    member("country", JsonValue(r.Country));
    member("email", JsonValue(r.Email));
    member("emailStatus", JsonValue(r.EmailStatus));
    member("firstName", JsonValue(r.FirstName));
    member("gender", JsonValue(r.Gender));
    member("ipCountry", JsonValue(r.IpCountry));
    member("lastName", JsonValue(r.LastName));
    member("locale", JsonValue(r.Locale));
    member("phone", JsonValue(r.Phone));
    member("pictureUrl", JsonValue(r.PictureUrl));
    member("state", JsonValue(r.State));
    member("timezone", JsonValue(r.Timezone));
    member("userName", JsonValue(r.UserName));
    member("zip", JsonValue(r.Zip));
  }
};

struct PerformanceMetricDeviceInfo : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "device_info";

  MetricText OSVersion;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("osVersion", JsonValue(r.OSVersion));
  }
};

// Has the same fields as PerformanceMetricComplete and differs only in its name. ToMetric takes
// the name from the static type, so the choice of type alone decides how the values are labelled.
struct PerformanceMetricFirstClick : PerformanceMetricWithLoadTime {
  static constexpr auto Metric = "first_click";
};

struct PerformanceMetricInteractive : PerformanceMetricWithLoadTime {
  static constexpr auto Metric = "interactive";
};

// The keys here carry their units, avgFrameTimeMS and memUsageMB, where
// PerformanceMetricBetweenLevels has avgFrameTime and memUsage. A reader of the JSON has to look
// for different keys in the two.
struct PerformanceMetricLast60Seconds : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "last_60_seconds";

  MetricText AvgFrameTimeMS;
  MetricText Defcon;
  MetricText MaxFrameTimeMS;
  MetricText MemUsageMB;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("avgFrameTimeMS", JsonValue(r.AvgFrameTimeMS));
    member("defcon", JsonValue(r.Defcon));
    member("maxFrameTimeMS", JsonValue(r.MaxFrameTimeMS));
    member("memUsageMB", JsonValue(r.MemUsageMB));
  }
};

struct PerformanceMetricLevel : PerformanceMetricWithLoadTime {
  static constexpr auto Metric = "level";

  MetricText LevelId;
  MetricText Sequence;

  static void Members(auto& r, auto&& member) {
    // The calls chain down through both bases: first 10 device values, then 4 load values, then
    // the 2 below, so member is called 16 times for a level.
    PerformanceMetricWithLoadTime::Members(r, member);
    member("levelId", JsonValue(r.LevelId));
    member("sequence", JsonValue(r.Sequence));
  }
};

// Carries no device or session values, so the level and the timestamp are all that a record of
// this type can tell.
struct PerformanceMetricLevelUp {
  static constexpr auto Metric = "level_up";

  MetricText LevelId;
  MetricText Timestamp;

  static void Members(auto& r, auto&& member) {
    member("levelId", JsonValue(r.LevelId));
    member("timestamp", JsonValue(r.Timestamp));
  }
};

// Ends up with two similar keys, defconId from the load part and defcon from its own field. They
// are separate fields, and setting one leaves the other unset.
struct PerformanceMetricLoadToInteractive : PerformanceMetricWithLoadTime {
  static constexpr auto Metric = "load_to_interactive";

  MetricText AvgFrameTime;
  MetricText MaxFrameTime;
  MetricText MemUsage;
  MetricText Defcon;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithLoadTime::Members(r, member);
    member("avgFrameTime", JsonValue(r.AvgFrameTime));
    member("maxFrameTime", JsonValue(r.MaxFrameTime));
    member("memUsage", JsonValue(r.MemUsage));
    member("defcon", JsonValue(r.Defcon));
  }
};

struct PerformanceMetricLobby : PerformanceMetricWithLoadTime {
  static constexpr auto Metric = "lobby";
};

struct PerformanceMetricLoginFunnel : PerformanceMetricWithLoginFunnel {
  static constexpr auto Metric = "login_funnel";

  MetricText ConfirmationMethod;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithLoginFunnel::Members(r, member);
    // An unset optional compares unequal to any text, so it passes this test and is handed to
    // member too. It goes there as the optional itself and not as a JsonValue, so the visitor gets
    // another type here than in the lines of the base.
    if (r.ConfirmationMethod != "") member("confirmationMethod", r.ConfirmationMethod);
  }
};

struct PerformanceMetricLoginFunnelFailure : PerformanceMetricWithLoginFunnel {
  static constexpr auto Metric = "login_funnel_failure";

  MetricText ErrorMessage;
  MetricText ConfirmationMethod;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithLoginFunnel::Members(r, member);
    member("errorMessage", JsonValue(r.ErrorMessage));
    // The same rule as in PerformanceMetricLoginFunnel: the test looks at the text only, and an
    // unset optional still reaches member. The error message above is passed on without such a
    // test.
    if (r.ConfirmationMethod != "") member("confirmationMethod", r.ConfirmationMethod);
  }
};

// Has no confirmation method, so member is called for the same five keys each time: four from the
// base and viewName.
struct PerformanceMetricLoginFunnelView : PerformanceMetricWithLoginFunnel {
  static constexpr auto Metric = "login_funnel_view";

  MetricText ViewName;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithLoginFunnel::Members(r, member);
    member("viewName", JsonValue(r.ViewName));
  }
};

// Repeats deviceModel and deviceType instead of deriving from the device part. Deriving would
// bring in eight more keys, such as sessionId and errorCount, that this metric doesn't report.
struct PerformanceMetricNetworkPerf {
  static constexpr auto Metric = "network_perf";

  MetricText ConnTime;
  MetricText ConnType;
  MetricText DeviceModel;
  MetricText DeviceType;
  MetricText ReqContLength;
  MetricText ReqHost;
  MetricText ReqMethod;
  MetricText ReqSendTime;
  MetricText ReqUri;
  MetricText ResCompressed;
  MetricText ResContLength;
  MetricText ResStatus;

  static void Members(auto& r, auto&& member) {
    member("connTime", JsonValue(r.ConnTime));
    member("connType", JsonValue(r.ConnType));
    member("deviceModel", JsonValue(r.DeviceModel));
    member("deviceType", JsonValue(r.DeviceType));
    member("reqContLength", JsonValue(r.ReqContLength));
    member("reqHost", JsonValue(r.ReqHost));
    member("reqMethod", JsonValue(r.ReqMethod));
    member("reqSendTime", JsonValue(r.ReqSendTime));
    member("reqUri", JsonValue(r.ReqUri));
    member("resCompressed", JsonValue(r.ResCompressed));
    member("resContLength", JsonValue(r.ResContLength));
    member("resStatus", JsonValue(r.ResStatus));
  }
};

// Uses the key networkConnection, which is not the networkCarrier of the device part.
struct PerformanceMetricSessionInfo {
  static constexpr auto Metric = "session_info";

  MetricText NetworkConnection;
  MetricText ResumeType;
  MetricText SessionId;

  static void Members(auto& r, auto&& member) {
    member("networkConnection", JsonValue(r.NetworkConnection));
    member("resumeType", JsonValue(r.ResumeType));
    member("sessionId", JsonValue(r.SessionId));
  }
};

struct PerformanceMetricStutterGameAction : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "stutter_game_action";

  MetricText GameActionId;
  MetricText StutterRate;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("gameActionId", JsonValue(r.GameActionId));
    member("stutterRate", JsonValue(r.StutterRate));
  }
};

// Has the same fields as PerformanceMetricStutterLoadToInteractive; only the Metric name tells the
// two apart once they are converted.
struct PerformanceMetricStutterLast60Seconds : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "stutter_last_60_seconds";

  MetricText StutterRate;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("stutterRate", JsonValue(r.StutterRate));
  }
};

struct PerformanceMetricStutterLevel : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "stutter_level";

  MetricText LevelId;
  MetricText StutterRate;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("levelId", JsonValue(r.LevelId));
    member("stutterRate", JsonValue(r.StutterRate));
  }
};

struct PerformanceMetricStutterLoadToInteractive : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "stutter_load_to_interactive";

  MetricText StutterRate;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("stutterRate", JsonValue(r.StutterRate));
  }
};

// Reports the frame and memory values under the same keys as PerformanceMetricBetweenLevels, but
// tied to a gameActionId instead of a levelId.
struct PerformanceMetricToActivity : PerformanceMetricWithDeviceInfo {
  static constexpr auto Metric = "to_activity";

  MetricText AvgFrameTime;
  MetricText Defcon;
  MetricText GameActionId;
  MetricText MaxFrameTime;
  MetricText MemUsage;

  static void Members(auto& r, auto&& member) {
    PerformanceMetricWithDeviceInfo::Members(r, member);
    member("avgFrameTime", JsonValue(r.AvgFrameTime));
    member("defcon", JsonValue(r.Defcon));
    member("gameActionId", JsonValue(r.GameActionId));
    member("maxFrameTime", JsonValue(r.MaxFrameTime));
    member("memUsage", JsonValue(r.MemUsage));
  }
};

// Accepts a record type that also has a Metric constant; the three bases without one fail to
// compile here. Pass the record as its own type: through a reference to a base, T would be that
// base and the derived fields would be lost.
template <Record T>
PerformanceMetric ToMetric(const T& record) {
  // Members only visits values and builds no object, so the record is written as text and parsed
  // again to get a JsonObject. The conversion thus costs a full write and read for each metric.
  const auto values = Core::JsonUtil::Json::Deserialize(ToJson(record));
  // As gives a pointer that is dereferenced without a test, so this relies on ToJson having
  // written a JSON object.
  return {.Metric = T::Metric, .Values = *values.template As<Core::JsonUtil::JsonObject>()};
}

}  // namespace Qorvel::Qdk::Services::Log
