#include "core/device/release_info.h"

#include <algorithm>
#include <array>

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core {

namespace {

/// All packages belong to a named release so far.
constexpr Version CurrentQdkVersion(2023, 1, 0);

constexpr std::array AllPackages{
    PackageInfo{"Qorvel.Core", "1.1.3", "QDK-2023-R1-CS", "CR"},
    PackageInfo{"Qorvel.Core.ErrorHandling", "1.0.3", "QDK-2022-R5-CS", "EH"},
    PackageInfo{"Qorvel.Core.QLogger", "2.1.4", "QDK-2022-R5-CS", "LG"},
    PackageInfo{"Qorvel.Core.QLogger.Engine", "2.1.6", "QDK-2022-R5-CS", "LE"},
    PackageInfo{"Qorvel.Core.Util", "5.0.0", "QDK-2023-R1-CS", "UT"},
    PackageInfo{"Qorvel.Core.EngineUtil", "2.2.13", "QDK-2023-R1-CS", "UE"},
    PackageInfo{"Qorvel.Core.Tasks", "2.0.21", "QDK-2023-R1-CS", "TK"},
    PackageInfo{"Qorvel.Core.Tasks.Engine", "3.0.15", "QDK-2023-R1-CS", "TE"},
    PackageInfo{"Qorvel.Core.CustomCoroutines", "1.1.34", "QDK-2023-R1-CS", "CC"},
    PackageInfo{"Qorvel.Core.CustomCoroutines.Engine", "1.1.37", "QDK-2023-R1-CS", "CE"},
    PackageInfo{"Qorvel.Core.JsonUtil", "1.1.8", "QDK-2022-R5-CS", "JS"},
    PackageInfo{"Qorvel.Core.Platform", "1.0.0", "QDK-2023-R1-CS", "PF"},
    PackageInfo{"Qorvel.Core.Platform.Engine", "1.0.0", "QDK-2023-R1-CS", "PE"},
    PackageInfo{"Qorvel.Core.Net", "4.0.1", "QDK-2023-R1-CS", "NT"},
    PackageInfo{"Qorvel.Core.Net.Engine", "2.2.13", "QDK-2023-R1-CS", "NE"},
    PackageInfo{"Qorvel.Qdk.Services.Log", "4.0.0", "", ""},
    PackageInfo{"Qorvel.Authentication", "5.0.0", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Authentication.Facebook", "1.0.13", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Authentication.Facebook.Engine", "0.2.11", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Authentication.SignInWithApple", "1.0.13", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Metrics.QTrack", "5.0.0", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Payments.IAP", "11.0.0", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Metrics.Analytics", "6.0.2", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Metrics.UserAcquisition", "7.0.1", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Metrics.UserAcquisition.QTrack.Engine", "2.0.6", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Metrics.UserAcquisition.Payments.IAP.Engine", "1.0.13", "QDK-2023-R1-CS",
                ""},
    PackageInfo{"Qorvel.Metrics.UserAcquisition.KVQ.Engine", "1.4.6", "QDK-2023-R1-CS", ""},
    PackageInfo{"Qorvel.Metrics.UserAcquisition.Authentication.Engine", "1.0.13", "QDK-2023-R1-CS",
                ""},
    PackageInfo{"Qorvel.Metrics.UserAcquisition.Analytics.Engine", "2.0.7", "QDK-2023-R1-CS", ""},
};

Version NewestRelease(std::span<const PackageInfo> packages) {
  std::optional<Version> newest;
  for (const auto& package : packages) {
    newest = std::max(newest, Version::Parse(package.ReleaseVersion));
  }
  return newest.value_or(CurrentQdkVersion);
}

}  // namespace

std::span<const PackageInfo> Packages() {
  return AllPackages;
}

ReleaseInfo::ReleaseInfo(std::span<const PackageInfo> packages)
    : _qdk_version(NewestRelease(packages)) {
  for (const auto& package : packages) {
    const auto version = Version::Parse(package.PackageVersion);
    if (version && !package.Id.empty()) _packages.push_back({std::string(package.Id), *version});
  }
  std::ranges::sort(_packages, {}, &PackageVersionIdentifier::Id);
}

std::string ReleaseInfo::VersionStatString() const {
  return Format("{0}-{1}-{2}", _qdk_version.Major(), _qdk_version.Minor(), _qdk_version.Build());
}

std::string ReleaseInfo::PackageStatString() const {
  return Engine::Joined(_packages, ";", [](const auto& package) {
    return Format("{0}-{1}", package.Id, package.Version);
  });
}

}  // namespace Qorvel::Core
