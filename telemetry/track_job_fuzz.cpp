// Runs the functions that read stored events on any bytes.

#include <cstdint>
#include <cstdlib>

#include "telemetry/track_job.h"

using namespace Qorvel::Qdk::Services::Track;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  const auto event = FromJob({std::string(reinterpret_cast<const char*>(bytes), size), 0});
  if (!event) return 0;
  const auto again = FromJob({ToJob(*event), 0});
  if (!again || again->Name != event->Name || again->Data != event->Data) std::abort();
  return 0;
}
