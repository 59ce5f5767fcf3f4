/*
 * Defines the calls that can be made to the telemetry service, one struct for each kind. TrackType
 * names the kind, the fields hold the values, and Members passes each value with its sent name to
 * a callable, sometimes with a marker such as AsNumber or AsText that picks its form. Where a call
 * has fields it cannot do without, IsComplete tests them; Members does not repeat the test, so
 * IsComplete has to be asked first. Optional fields keep "not set" apart from zero or false.
 */
#pragma once

#include <algorithm>
#include <array>
#include <set>
#include <vector>

#include "engine/runtime/plain_text.h"
#include "telemetry/events/track_call.h"

/// Calls that count, and calls about players.
namespace Qorvel::Qdk::Services::Track {

using Core::JsonUtil::JsonValue;

/// Something has happened, `Value` times.
struct CountCall {
  static constexpr auto TrackType = "count";
  std::string Counter;
  CallNumber Value{};
  Taxonomy Classes{};
  CallText Attribute{};
  std::optional<bool> SampleByUser{};
  std::optional<double> SampleRate{};
  CallTime Time{};
  CallText OverrideAppId{};

  // The counter is the one field that has to be filled; the rest may stay at their defaults.
  bool IsComplete() const { return !Counter.empty(); }
  static void Members(auto& r, auto&& member) {
    member("counter", r.Counter);
    // The time passes through OrNow, so callers may leave Time unset.
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("value", JsonValue(r.Value));
    member("attribute", UnlessEmpty(r.Attribute));
    member("sampleByUser", r.SampleByUser);
    member("sampleRate", r.SampleRate);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    // The qualifier is needed: a plain Members would find this struct's own function and stop
    // there, instead of reaching the one in the namespace that spreads out the taxonomy.
    Track::Members(r.Classes, member);
  }
};

/// Up to eight texts and eight numbers.
struct CountDetailCall {
  static constexpr auto TrackType = "countDetail";
  std::vector<CallText> StringValues;
  std::vector<int> NumberValues;
  std::optional<bool> SampleByUser{};
  std::optional<double> SampleRate{};
  CallTime Time{};

  // The limit of eight matches the name tables in Members. A ninth entry would index past their
  // end, so this test must pass before Members runs. Two empty lists are accepted.
  bool IsComplete() const { return StringValues.size() <= 8 && NumberValues.size() <= 8; }
  static void Members(auto& r, auto&& member) {
    constexpr std::array Strings{"string1", "string2", "string3", "string4",
                                 "string5", "string6", "string7", "string8"};
    constexpr std::array Numbers{"number1", "number2", "number3", "number4",
                                 "number5", "number6", "number7", "number8"};
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("sampleByUser", r.SampleByUser);
    member("sampleRate", r.SampleRate);
    // The position in the list decides the name, so the texts "a" and "b" go out as "string1" and
    // "string2", and no "string3" is passed.
    for (std::size_t i = 0; i < r.StringValues.size(); ++i) {
      member(Strings[i], JsonValue(r.StringValues[i]));
    }
    for (std::size_t i = 0; i < r.NumberValues.size(); ++i) member(Numbers[i], r.NumberValues[i]);
  }
};

struct PerfCall {
  static constexpr auto TrackType = "perf";
  enum class PerfMetric { Api, Fps, Bandwidth, MemUsage, Transition, Request, Load, Error, Timing };
  // Texts are matched to the metrics by position, so a new metric needs its text at the same
  // place.
  friend constexpr auto EnumTexts(PerfMetric) {
    return std::array{"api",     "fps",  "bandwidth", "mem_usage", "transition",
                      "request", "load", "error",     "timing"};
  }
  // Starts as Api, the enumerator with the value zero. A caller who forgets to set it reports
  // "api", and there is no IsComplete to notice.
  PerfMetric Metric{};
  // Unset and 0 are different here, so a measured zero can still be told from no measurement.
  std::optional<int> Value{};
  Taxonomy Classes{};
  std::optional<bool> SampleByUser{};
  std::optional<double> SampleRate{};
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("metric", r.Metric);
    member("value", r.Value);
    member("sampleByUser", r.SampleByUser);
    member("sampleRate", r.SampleRate);
    Track::Members(r.Classes, member);
  }
};

/// What belongs together: a player and a device, an account and a network.
struct AssociateCall {
  static constexpr auto TrackType = "associate";
  std::string Attribute;
  CallText Value1{};
  Taxonomy Classes{};
  CallNumber Value2{};
  CallNumber Value3{};
  CallText Value4{};
  CallTime Time{};
  std::optional<Core::Util::Snid> OverrideSnid{};
  std::optional<Common::Qid> Qid{};

  // An association without Value1 still counts as complete; the attribute alone is required.
  bool IsComplete() const { return !Attribute.empty(); }
  static void Members(auto& r, auto&& member) {
    member("attribute", r.Attribute);
    member("value1", JsonValue(r.Value1));
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    Track::Members(r.Classes, member);
    member("value2", r.Value2);
    member("value3", r.Value3);
    member("value4", UnlessEmpty(r.Value4));
    // The id goes out as AsNumberText here, while AuthCall passes its ConnectedSnid as AsNumber.
    member("overrideSnid", r.OverrideSnid, AsNumberText);
    member("qid", r.Qid, AsNumber);
  }
};

/// The service encrypts the members that `EncryptFields` names.
struct EncryptAssociateCall {
  static constexpr auto TrackType = "encryptAssociate";
  // Holds the sent names, not the names of the C++ fields: "value4" is accepted, "Value4" is not.
  std::vector<std::string> EncryptFields;
  std::string Key;
  std::string Value;
  Taxonomy Classes{};
  CallNumber Value3{};
  CallText Value4{};
  CallTime Time{};
  std::optional<Core::Util::Snid> OverrideSnid{};
  std::optional<Common::Qid> Qid{};

  // Besides the three required fields, each listed name must be one of the six allowed ones.
  // {"value", "genus"} passes, while {"value", "phylum"} fails because of its second name.
  bool IsComplete() const {
    const std::set<std::string> allowed{"value", "kingdom", "class", "family", "genus", "value4"};
    // The list needs its own test for emptiness, since all_of is true for an empty range.
    return !EncryptFields.empty() && !Key.empty() && !Value.empty() &&
           std::ranges::all_of(EncryptFields, [&](auto& field) { return allowed.contains(field); });
  }
  static void Members(auto& r, auto&& member) {
    // The values below are passed on in plain form; this list just marks which of them are to be
    // encrypted.
    member("encryptFields", r.EncryptFields);
    member("key", r.Key);
    member("value", r.Value);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    Track::Members(r.Classes, member);
    member("value3", r.Value3);
    member("value4", UnlessEmpty(r.Value4));
    member("overrideSnid", r.OverrideSnid, AsNumberText);
    member("qid", r.Qid, AsNumber);
  }
};

struct LanguageCall {
  static constexpr auto TrackType = "language";
  std::string Language;
  std::optional<int> Value1{};
  std::optional<int> Value2{};
  Taxonomy Classes{};
  // Three states: changed, not changed, and not stated.
  std::optional<bool> IsChanged{};
  CallTime Time{};

  bool IsComplete() const { return !Language.empty(); }
  static void Members(auto& r, auto&& member) {
    member("language", r.Language);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("value1", r.Value1);
    member("value2", r.Value2);
    member("isChanged", r.IsChanged);
    Track::Members(r.Classes, member);
  }
};

struct DemographicCall {
  static constexpr auto TrackType = "demographic";
  enum class EGender { Male, Female, Unknown };
  friend constexpr auto EnumTexts(EGender) { return std::array{"male", "female", "unknown"}; }
  /// From "male" or "female", in any case.
  static EGender StringToGender(std::string_view text) {
    // Lowercasing comes first, so "FEMALE" matches. Nothing is trimmed, so " male" with a leading
    // space ends up as Unknown, as does an empty text.
    const std::string gender = Engine::InLowerCase(text);
    return gender == "male"     ? EGender::Male
           : gender == "female" ? EGender::Female
                                : EGender::Unknown;
  }
  // A plain int has no unset state, so an age that was never given is passed on as 0.
  int Age = 0;
  CallText FirstName{};
  CallText LastName{};
  CallText UserName{};
  EGender Gender = EGender::Unknown;
  CallText Email{};
  CallText Locale{};
  CallText Timezone{};
  std::optional<int> AgeMax{};
  std::optional<int> AgeMin{};
  CallText City{};
  CallText State{};
  CallText Country{};
  CallText Zip{};
  CallText Ip{};
  CallText IpCountry{};
  CallText Phone{};
  CallText PictureUrl{};
  std::optional<bool> EmailStatus{};
  CallText Education{};
  CallTime BirthDate{};
  CallTime Time{};

  bool IsComplete() const {
    // Counts characters instead of bytes in UTF-8, where each continuation byte has 10 as its top
    // two bits. The letter é is the bytes C3 and A9: the first gives C0 under the mask and counts,
    // the second gives 80 and does not.
    constexpr auto is_first_byte = [](char byte) { return (byte & 0xC0) != 0x80; };
    // An unset education is accepted, and so are 45 letters é, although they take 90 bytes.
    return !Education || std::ranges::count_if(*Education, is_first_byte) <= 45;
  }
  static void Members(auto& r, auto&& member) {
    member("age", r.Age);
    member("firstName", JsonValue(r.FirstName));
    member("lastName", JsonValue(r.LastName));
    member("userName", JsonValue(r.UserName));
    member("gender", r.Gender);
    member("email", JsonValue(r.Email));
    member("locale", JsonValue(r.Locale));
    member("timezone", JsonValue(r.Timezone));
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    // The age limits go out as text, unlike "age" above, which is passed as a number.
    member("ageMax", r.AgeMax, AsText);
    member("ageMin", r.AgeMin, AsText);
    member("city", UnlessEmpty(r.City));
    member("state", UnlessEmpty(r.State));
    member("country", UnlessEmpty(r.Country));
    member("zip", UnlessEmpty(r.Zip));
    member("ip", UnlessEmpty(r.Ip));
    member("ipCountry", UnlessEmpty(r.IpCountry));
    member("phone", UnlessEmpty(r.Phone));
    member("pictureUrl", UnlessEmpty(r.PictureUrl));
    member("emailStatus", r.EmailStatus);
    member("education", UnlessEmpty(r.Education));
    member("birthdate", DateText(r.BirthDate));
  }
};

/// How a player has signed in.
struct AuthCall {
  static constexpr auto TrackType = "auth";
  CallText AuthFlow{};
  CallTime AuthTime{};
  CallText Ip{};
  std::optional<bool> SsoStatus{};
  CallText ConnectedSnUid{};
  std::optional<Core::Util::Snid> ConnectedSnid{};
  std::optional<Common::Qid> ConnectedQid{};
  CallText SessionId{};
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("authFlow", UnlessEmpty(r.AuthFlow));
    member("authTime", r.AuthTime, AsNumber);
    // Sent as the words "true" and "false" instead of a boolean. The test also protects the
    // dereference, and an unset status adds no member at all.
    if (r.SsoStatus) member("ssoStatus", *r.SsoStatus ? "true" : "false");
    member("ip", UnlessEmpty(r.Ip));
    member("connectedSnUid", r.ConnectedSnUid);
    member("connectedSnid", r.ConnectedSnid, AsNumber);
    // The id is passed as text here, but as a number in AssociateCall and EncryptAssociateCall.
    member("connectedQid", r.ConnectedQid, AsText);
    member("sessionId", UnlessEmpty(r.SessionId));
  }
};

struct SessionCall {
  static constexpr auto TrackType = "session";
  // Start and end are plain times, not optional ones, and nothing here compares them, so the
  // caller has to supply both in the right order.
  Engine::UtcTime StartTs;
  Engine::UtcTime EndTs;
  CallTime ActiveTime{};
  Taxonomy Classes{};
  CallText Attribute1{};
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("startTs", r.StartTs, AsNumber);
    member("endTs", r.EndTs, AsNumber);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("attribute1", UnlessEmpty(r.Attribute1));
    member("activeTime", r.ActiveTime, AsNumber);
    Track::Members(r.Classes, member);
  }
};

struct MilestoneCall {
  static constexpr auto TrackType = "milestone";
  std::string Milestone;
  CallText Value{};
  CallTime Time{};

  // A milestone needs its name; the value that goes with it may be missing.
  bool IsComplete() const { return !Milestone.empty(); }
  static void Members(auto& r, auto&& member) {
    member("milestone", r.Milestone);
    member("value", JsonValue(r.Value));
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
  }
};

struct LevelCall {
  static constexpr auto TrackType = "level";
  // Level 0 is also what a call carries when nobody has set the level, so the two cases look
  // alike.
  int Level = 0;
  CallTime Time{};

  static void Members(auto& r, auto&& member) {
    member("level", r.Level);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
  }
};

struct UserAgentCall {
  static constexpr auto TrackType = "userAgent";
  std::string UserAgent;
  CallText Browser{};
  CallText Version{};
  CallText Os{};
  CallText Locale{};
  CallTime Time{};

  // The full user agent text is required, while the parts split out of it are optional.
  bool IsComplete() const { return !UserAgent.empty(); }
  static void Members(auto& r, auto&& member) {
    member("userAgent", r.UserAgent);
    member("clientDeviceTs", OrNow(r.Time), AsNumber);
    member("browser", UnlessEmpty(r.Browser));
    member("version", UnlessEmpty(r.Version));
    member("os", UnlessEmpty(r.Os));
    member("locale", UnlessEmpty(r.Locale));
  }
};

}  // namespace Qorvel::Qdk::Services::Track
