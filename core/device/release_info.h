#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/device/version.h"

namespace Qorvel::Core {

struct PackageInfo {
  std::string_view PackageName;
  std::string_view PackageVersion;
  std::string_view ReleaseVersion;
  std::string_view Id;
};

/// Every package that the program is built from. A new package adds its line here.
std::span<const PackageInfo> Packages();

struct PackageVersionIdentifier {
  std::string Id;
  Version Version;
};

/// Which release of the kit this is, and the version of each package in it.
class ReleaseInfo {
 public:
  /// Leaves out packages without an id or a readable version.
  explicit ReleaseInfo(std::span<const PackageInfo> packages = Core::Packages());

  const Version& QdkVersion() const { return _qdk_version; }
  /// Sorted by id.
  const std::vector<PackageVersionIdentifier>& Packages() const { return _packages; }

  /// "2023-1-0"
  std::string VersionStatString() const;
  /// "CR-1.1.3;EH-1.0.3"
  std::string PackageStatString() const;

 private:
  Version _qdk_version;
  std::vector<PackageVersionIdentifier> _packages;
};

}  // namespace Qorvel::Core
