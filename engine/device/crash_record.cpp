#include "engine/device/crash_record.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <cstring>
#include <execinfo.h>
#include <fcntl.h>
#include <string_view>
#include <system_error>
#include <unistd.h>

#include "engine/runtime/plain_text.h"
#include "engine/runtime/readable_name.h"
#include "engine/storage/files.h"

namespace Engine {

namespace {

// The signal handler uses only these, as it must neither ask for memory nor wait for a lock.

std::array<char, 4096> record_file{};
std::array<char, 64> program_version{};
std::array<char, 64 * 1024> handler_stack{};  // the program's own stack may be full

void WriteLine(int output, const char* text) {
  [[maybe_unused]] ssize_t written = write(output, text, std::strlen(text));
  written = write(output, "\n", 1);
}

void OnFault(int signal) {
  alarm(5);  // a lock that the fault has left behind can't keep the program from its end
  const int output = open(record_file.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (output >= 0) {
    WriteLine(output, sigdescr_np(signal));
    WriteLine(output, program_version.data());
    constexpr int OwnCalls = 2;  // this function, and what the system called it with
    std::array<void*, 64> calls{};
    const int count = backtrace(calls.data(), static_cast<int>(calls.size()));
    if (count > OwnCalls) {
      backtrace_symbols_fd(calls.data() + OwnCalls, count - OwnCalls, output);
    }
    close(output);
  }
  raise(signal);  // ends the program as it would have ended without a record
}

template <std::size_t Size>
void Keep(std::array<char, Size>& kept, const std::string& text) {
  kept = {};
  text.copy(kept.data(), Size - 1);
}

/// "/opt/glintara(_ZN5Board4SwapEii+0x12) [0x5581]" is "Board::Swap(int, int)", and
/// "/opt/glintara(+0x1f3a) [0x5581]" is "glintara+0x1f3a".
std::string CallOf(std::string_view line) {
  const std::string_view file = TakeUntil(line, "(");
  const std::string_view place = TakeUntil(line, ")");
  const auto plus = std::min(place.find('+'), place.size());
  if (plus > 0) return ReadableName(std::string(place.substr(0, plus)).c_str());
  return std::string(file.substr(file.rfind('/') + 1)).append(place);
}

}  // namespace

void RecordCrashes(const std::filesystem::path& file, const std::string& version) {
  Keep(record_file, file.string());
  Keep(program_version, version);
  std::array<void*, 1> none{};
  backtrace(none.data(), 1);  // its first call loads what it needs

  const stack_t stack{
      .ss_sp = handler_stack.data(), .ss_flags = 0, .ss_size = handler_stack.size()};
  sigaltstack(&stack, nullptr);
  struct sigaction action{};
  action.sa_handler = OnFault;
  action.sa_flags = SA_ONSTACK | static_cast<int>(SA_RESETHAND);
  for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL}) {
    sigaction(signal, &action, nullptr);
  }
}

std::optional<CrashRecord> TakeCrashRecord(const std::filesystem::path& file) {
  std::error_code error;
  const std::string text = ReadFile(file, error);
  if (error) return {};
  const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(file, error));
  std::filesystem::remove(file, error);

  std::string_view rest = text;
  CrashRecord record{.time = std::chrono::floor<UtcTime::duration>(time)};
  record.reason = TakeUntil(rest, "\n");
  record.version = TakeUntil(rest, "\n");
  while (!rest.empty()) {
    if (!record.stack.empty()) record.stack += '\n';
    record.stack += CallOf(TakeUntil(rest, "\n"));
  }
  return record;
}

}  // namespace Engine
