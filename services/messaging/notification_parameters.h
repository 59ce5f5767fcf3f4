/*
 * Holds the content of a message as plain records that MessagingService turns into JSON with
 * ToJson. The Members functions pair each JSON name with its field, and their order is the order
 * of the text. Empty optionals are normally left out, so a field that must always appear needs
 * another form.
 */
#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/json/json_value.h"
#include "core/json/record_json.h"
#include "services/identifiers.h"

namespace Qorvel::Qdk::Services::Messaging {

struct PnOptionsAmazon {
  std::string ConsolidationKey;

  static void Members(auto& r, auto&& member) { member("consolidation_key", r.ConsolidationKey); }
};

struct PnOptionsAndroid {
  std::string CollapseKey;

  static void Members(auto& r, auto&& member) { member("collapse_key", r.CollapseKey); }
};

struct PnOptionsIOS {
  std::optional<std::string> ActionLocKey;
  int Badge = 0;
  std::optional<std::string> Category;
  bool Mutable = false;
  bool Silent = false;
  std::optional<std::string> Sound;

  static void Members(auto& r, auto&& member) {
    // Wrapped in a JsonValue so that an empty option is written as null; a bare optional would be
    // left out.
    member("action_loc_key", Core::JsonUtil::JsonValue(r.ActionLocKey));
    member("badge", r.Badge);
    member("category", Core::JsonUtil::JsonValue(r.Category));
    member("mutable", r.Mutable);
    member("silent", r.Silent);
    member("sound", Core::JsonUtil::JsonValue(r.Sound));
  }
};

/// A message that the service makes from a template. The last four members are for push
/// notifications only.
struct NotificationParameters {
  int TemplateId = 0;
  std::optional<Core::JsonUtil::JsonObject> TemplateParameters;
  std::optional<std::string> Locale;
  /// Needed when several messages are sent at once.
  std::optional<Common::Pid> Recipient;
  std::optional<Core::JsonUtil::JsonObject> ExtraData;
  std::optional<PnOptionsAndroid> AndroidOptions;
  // Once set, even a default PnOptionsIOS is written with all its members.
  std::optional<PnOptionsIOS> IOSOptions;
  std::optional<PnOptionsAmazon> AmazonOptions;

  static void Members(auto& r, auto&& member) {
    member("template_id", r.TemplateId);
    member("params", r.TemplateParameters);
    member("locale", r.Locale);
    // Written as text, so player 9 becomes "9".
    member("qid", r.Recipient, AsText);
    member("extra", r.ExtraData);
    member("android", r.AndroidOptions);
    member("ios", r.IOSOptions);
    member("amazon", r.AmazonOptions);
  }
};

}  // namespace Qorvel::Qdk::Services::Messaging
