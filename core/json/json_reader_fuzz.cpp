// Runs everything that reads JSON from outside on any bytes.

#include <cstdint>
#include <cstdlib>
#include <stdexcept>

#include "core/json/json.h"
#include "core/json/json_fragment.h"
#include "core/json/json_reader.h"
#include "core/json/parse_exception.h"

using namespace Qorvel::Core::JsonUtil;

namespace {

/// Reading has to succeed, or to throw an error that says what is wrong.
void Try(auto read) {
  try {
    read();
  } catch (const ParseException& error) {
    error.Location().ToString();
  } catch (const std::invalid_argument&) {
  }
}

void Check(bool holds) {
  if (!holds) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  const std::string_view text(reinterpret_cast<const char*>(bytes), size);
  Try([&] { JsonReader(text).ReadObject(); });
  Try([&] { JsonReader(text).IgnoreObject(); });
  Try([&] { JsonReader(text).ReadInt(); });
  Try([&] { JsonReader(text).ReadLong(); });
  Try([&] { JsonFragment().WriteSerialized(text); });
  Try([&] {
    // JSON that was written from values can be read again, and is then written in the same way.
    // This holds from the second time on: the first may still change keys that differ only in
    // invalid bytes.
    const auto turn = [](std::string_view json) {
      return Json::Serialize(Json::Deserialize(json));
    };
    const std::string json = turn(turn(text));
    Check(turn(json) == json);
    Check(JsonFragment(json).ToString() == json);
    JsonReader(json).IgnoreObject();
  });
  return 0;
}
