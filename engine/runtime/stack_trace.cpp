/*
 * Collects return addresses with `backtrace` and turns each into a line of text: a symbol name if
 * the dynamic linker knows one, otherwise file and offset. At most 64 frames are looked at, the
 * skipped ones included.
 */
#include "engine/runtime/stack_trace.h"

#include <array>
#include <cstdio>
#include <dlfcn.h>
#include <execinfo.h>
#include <string_view>

#include "engine/runtime/readable_name.h"

namespace Engine {

namespace {

/// "Glintara::Board::Swap(int, int)", or for what has no visible name "glintara+0x1f3a", as
/// llvm-symbolizer takes it.
std::string Place(void* address) {
  Dl_info info{};
  if (!dladdr(address, &info) || !info.dli_fname) return "?";
  if (info.dli_sname) return ReadableName(info.dli_sname);
  const std::string_view file = info.dli_fname;
  std::array<char, 32> offset{};
  // The offset counts from where the file is loaded, so it doesn't depend on that address.
  std::snprintf(
      offset.data(), offset.size(), "+0x%zx",
      static_cast<std::size_t>(static_cast<char*>(address) - static_cast<char*>(info.dli_fbase)));
  // Without a slash `rfind` gives `npos`, and adding 1 wraps to 0, which keeps the whole name.
  return std::string(file.substr(file.rfind('/') + 1)) + offset.data();
}

}  // namespace

std::string StackTrace(int skipped) {
  std::array<void*, 64> addresses{};
  const int count = backtrace(addresses.data(), static_cast<int>(addresses.size()));
  std::string trace;
  // Frame 0 is `StackTrace` itself, so with `skipped` 0 the trace begins at index 1, its caller.
  for (int i = skipped + 1; i < count; ++i) {
    if (!trace.empty()) trace += '\n';
    trace += Place(addresses[static_cast<std::size_t>(i)]);
  }
  return trace;
}

}  // namespace Engine
