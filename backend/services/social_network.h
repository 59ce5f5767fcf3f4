#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Glintara::Servers {

/// Somebody on the local social network.
struct Person {
  std::string Id;
  std::string Name;

  static Person WithId(std::string id) {
    std::string name = id == "1" ? "Robin" : id;
    return {std::move(id), std::move(name)};
  }
};

/// In bytes.
inline constexpr std::size_t LongestName = 100;

/// Whose token this is. "local-token" is Robin's, "local-token-mira" is Mira's, and so on.
inline std::optional<Person> FindPerson(std::string_view token) {
  constexpr std::string_view Robin = "local-token";
  if (!token.starts_with(Robin)) return {};
  token.remove_prefix(Robin.size());
  if (token.empty()) return Person::WithId("1");
  if (token.size() < 2 || token.size() > 1 + LongestName || token[0] != '-') return {};
  if (token == "-1") return Person::WithId("#1");  // "1" is Robin
  return Person::WithId(std::string(token.substr(1)));
}

}  // namespace Glintara::Servers
