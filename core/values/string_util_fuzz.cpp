// Runs the functions that read plain values from outside on any bytes.

#include <cstdint>
#include <cstdlib>

#include "core/values/string_util.h"

using namespace Qorvel::Core::Util;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(bytes), size);
  StringUtil::TryParseInvariant<Engine::UtcTime>(text);
  StringUtil::TryParseInvariant<double>(text);
  if (const auto number = StringUtil::TryParseInvariant<Decimal>(text)) {
    if (Decimal::Parse(number->ToString()) != number) std::abort();
    number->Rounded();
  }
  return 0;
}
