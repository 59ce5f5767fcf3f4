#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/json_value.h"

namespace Qorvel::Core::Util {

/// The words for one kind of traffic in its reports.
struct TransferWords {
  std::string_view Title;       // "Storage Profiling Results"
  std::string_view Traffic;     // "Storage transfer"
  std::string_view Target;      // "File"
  std::string_view Targets;     // "files"
  std::string_view TargetKey;   // "file"
  std::string_view Input;       // "input"
  std::string_view Output;      // "output"
  std::string_view RecordType;  // "storageProfiling"
};

/// What came in and what went out.
struct TransferInfo {
  std::vector<std::uint64_t> InputBytesList;  // the size of each transfer
  std::vector<std::uint64_t> OutputBytesList;
  std::set<std::string> TransferCallers;
};

/// The traffic of a program, by the places in its code and by the targets.
struct TransferProfile {
  struct Scope {
    std::string ScopeName;
    std::uint64_t NumberOfCalls = 0;
    TransferInfo Transfers;
  };
  struct Target {
    std::string Name;
    TransferInfo Transfers;
  };

  TransferWords Words;
  std::vector<Scope> Scopes;
  std::vector<Target> Targets;
  TransferInfo Total;

  /// None when nothing of that name was measured.
  const Scope* GetStorageScopeInfo(std::string_view name) const;
  std::string ToString() const;
  /// A record for each target and, at the end, one for all.
  std::vector<JsonUtil::JsonObject> GetSummary(std::string_view run_id) const;
};

}  // namespace Qorvel::Core::Util
