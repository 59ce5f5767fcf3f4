/*
 * Reads the version and the build number from the "Android" section of a JSON resource and joins
 * them into one text. Without the resource, or when its content isn't a JSON object, both keep
 * their initial "0".
 */
#include "framework/web/game_version.h"

#include "core/json/json.h"
#include "engine/storage/text_resource.h"

namespace Qtr::Build {

GameVersion::GameVersion(const std::string& resource_name, bool is_debug) : _is_debug(is_debug) {
  const auto text = Engine::TextResource(resource_name);
  if (!text) return;
  const auto config = Qorvel::Core::JsonUtil::Json::Deserialize(*text);
  const auto* platforms = config.As<Qorvel::Core::JsonUtil::JsonObject>();
  if (!platforms) return;
  const auto& android = platforms->GetDictionary("Android");
  _version = android.GetString("Version", "0");
  _number = android.GetString("Number", "0");
}

std::string GameVersion::Version() const {
  // "1.4" and "317" give "1.4.317", or "1.4.317-DEBUG" in debug mode.
  return _version + '.' + _number + (_is_debug ? "-DEBUG" : "");
}

}  // namespace Qtr::Build
