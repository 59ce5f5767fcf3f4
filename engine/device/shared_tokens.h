#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

/// What all games of one maker on a device know of their players, so that one sign-in is enough for
/// all. On a phone, a library of the maker keeps it. For the main thread.
class SharedTokens {
 public:
  virtual ~SharedTokens() = default;

  /// JSON, one for each person: {"user_account":{"id":"9001000"},"sso_token":{"token":"..."}}
  virtual std::vector<std::string> Get() = 0;
  /// Replaces the token of the same person.
  virtual void Save(const std::string& token) = 0;
  virtual void Delete(std::int64_t person) = 0;
  virtual void DeleteAll() = 0;
};

}  // namespace Engine
