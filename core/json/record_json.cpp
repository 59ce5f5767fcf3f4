#include "core/json/record_json.h"

namespace Qorvel::Detail {

void Write(JsonFragment& json, const JsonValue& value) {
  value.Visit([&json](const auto& stored) {
    using T = std::remove_cvref_t<decltype(stored)>;
    if constexpr (std::same_as<T, std::monostate>) {
      json.WriteNull();
    } else if constexpr (std::same_as<T, Core::Util::Decimal>) {
      json.WriteSerialized(stored.ToString());
    } else if constexpr (std::same_as<T, Core::JsonUtil::JsonArray>) {
      json.ArrayBegin();
      for (const JsonValue& element : stored) Write(json, element);
      json.ArrayEnd();
    } else if constexpr (std::same_as<T, JsonObject>) {
      json.ObjectBegin();
      for (const auto& [key, element] : stored) {
        json.ObjectKey(key);
        Write(json, element);
      }
      json.ObjectEnd();
    } else {
      json.Write(stored);
    }
  });
}

}  // namespace Qorvel::Detail
