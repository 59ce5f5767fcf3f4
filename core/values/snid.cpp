#include "core/values/snid.h"

#include <map>
#include <mutex>

#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

Snid Snid::GetOrCreateSnid(int value, std::string_view name) {
  static std::mutex mutex;
  static std::map<int, std::string> names = [] {
    std::map<int, std::string> known;
    for (const Snid snid : {Facebook, Twitter, Qorvel, Email, GooglePlus, Anonymous, WindowsPhone,
                            AppleGameCenter, Steam, AmazonGameCircle, GoogleGames, EmailLogin,
                            QisGameAccount, QorvelStudio, QisUserAccount, SignInWithApple, Line}) {
      known.emplace(snid._value, snid._name);
    }
    return known;
  }();

  const std::scoped_lock lock(mutex);
  auto found = names.find(value);
  if (found == names.end()) {
    const auto check = ErrorHandling::Preconditions::NotNullOrEmpty(
        name, "Null or Empty name argument when trying to create new Snid");
    found = names.emplace(value, check ? name : "InvalidSnidName").first;
  }
  return Snid(value, found->second);
}

}  // namespace Qorvel::Core::Util
