#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace Qorvel::Qdk::Services::Track {

/// Classifies a telemetry count on five levels, from the broadest on.
struct Taxonomy {
  std::optional<std::string> Kingdom{};
  std::optional<std::string> Phylum{};
  std::optional<std::string> Class{};
  std::optional<std::string> Family{};
  std::optional<std::string> Genus{};

  bool operator==(const Taxonomy&) const = default;
};

/// Sends a count to telemetry. For any thread.
using LogCount =
    std::function<void(const std::string& counter, std::int64_t value, const Taxonomy& taxonomy)>;

}  // namespace Qorvel::Qdk::Services::Track
