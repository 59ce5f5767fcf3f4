/*
 * Keeps one name for each network number in a registry that all threads share. A search by number
 * adds what is missing, one by name only looks. The results point to the names in the map, so
 * entries must not be removed or renamed.
 */
#include "core/values/snid.h"

#include <map>
#include <mutex>

#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

/// The name of each number.
struct Snid::Registry {
  static Registry& Get() {
    static Registry registry;
    return registry;
  }

  Registry() {
    // QorvelLogin is left out, as it has the same number as EmailLogin.
    for (const Snid snid : {Facebook, Twitter, Qorvel, Email, GooglePlus, Anonymous, WindowsPhone,
                            AppleGameCenter, Steam, AmazonGameCircle, GoogleGames, EmailLogin,
                            QisGameAccount, QorvelStudio, QisUserAccount, SignInWithApple, Line}) {
      names.emplace(snid._value, snid._name);
    }
  }

  std::mutex mutex;
  std::map<int, std::string> names;
};

Snid Snid::GetOrCreateSnid(int value, std::string_view name) {
  auto& [mutex, names] = Registry::Get();
  const std::scoped_lock lock(mutex);
  auto found = names.find(value);
  // A new number without a name is registered all the same, and keeps "InvalidSnidName" from then
  // on.
  if (found == names.end()) {
    const auto check = ErrorHandling::Preconditions::NotNullOrEmpty(
        name, "Null or Empty name argument when trying to create new Snid");
    found = names.emplace(value, check ? name : "InvalidSnidName").first;
  }
  return Snid(value, found->second);
}

std::optional<Snid> Snid::Find(std::string_view name) {
  auto& [mutex, names] = Registry::Get();
  const std::scoped_lock lock(mutex);
  // Goes by rising number, so the lowest one wins when several share a name.
  for (const auto& [value, known] : names) {
    if (known == name) return Snid(value, known);
  }
  return {};
}

}  // namespace Qorvel::Core::Util
