#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "core/device/device_info_base.h"
#include "core/results/result.h"
#include "engine/runtime/clock.h"
#include "services/experiments/kvq_service.h"

namespace Qorvel::Metrics::UserAcquisition {

/// How a game reports conversion values.
struct ConversionConfiguration {
  bool UseQorvelCv = false;
  Engine::Seconds MaxCvUpdateTimeSec{0};
  Engine::Seconds CvPollIntervalSec{0};
  /// This value says that the real one couldn't be had.
  int ReservedErrorValue = 0;
};

enum class ConversionRequestError { NotAvailable = 1, ServiceError, InternalError, OtherError };

/// Some phones tell advertisers a single number of each player, the conversion value. Two
/// experiments decide how, and which. The tasks never fail.
class ConversionValues {
 public:
  ConversionValues(std::shared_ptr<Qdk::Services::KVQ::KVQService> experiments,
                   std::shared_ptr<Core::Platform::DeviceInfoBase> device)
      : _experiments(std::move(experiments)), _device(std::move(device)) {}

  Engine::Task<std::optional<ConversionConfiguration>> GetConfiguration() const;
  /// For the player as they are now.
  Engine::Task<Core::Util::Result<int, ConversionRequestError>> GetConversionValue() const;

 private:
  /// What the experiments need to know. None when the device doesn't tell.
  std::optional<Qdk::Services::KVQ::Attributes> Attributes() const;

  const std::shared_ptr<Qdk::Services::KVQ::KVQService> _experiments;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device;
};

}  // namespace Qorvel::Metrics::UserAcquisition
