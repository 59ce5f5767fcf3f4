/*
 * Keeps dated log files in a folder and limits their age, number and size. The constructor begins
 * a file; a write with something to append first begins another if the current one is done, and
 * old files are removed whenever one begins. The times in the names have a fixed width, so
 * comparing names as text puts files of one prefix in order of time.
 */
#include "framework/log/file_writer_base.h"

#include <algorithm>
#include <ranges>

#include "engine/runtime/console.h"
#include "engine/storage/files.h"
#include "framework/log/log_time.h"

namespace Qtr::Systems::Logging {

namespace fs = std::filesystem;
using Engine::Clock;

namespace {

constexpr auto FileTimeFormat = "%Y%m%d-%H.%M.%S";
constexpr std::string_view FileTimeShape = "00000000-00.00.00.000";

bool IsFileTime(std::string_view text) {
  // The lengths have to match as well: "20260331" alone is no time.
  return std::ranges::equal(text, FileTimeShape, [](char letter, char shape) {
    return shape == '0' ? letter >= '0' && letter <= '9' : letter == shape;
  });
}

/// Leaves out the stack trace: it takes long, and says nothing about a full disk.
void ReportError(const std::string& what, const fs::path& file, const std::string& why) {
  Engine::Console::Report(
      {Engine::MessageKind::Error, what + ": " + file.string() + ": " + why, {}});
}

}  // namespace

FileWriterBase::FileWriterBase(const LoggerConfig& config) : _config(config) {
  BeginFile();
}

void FileWriterBase::WriteToFile(std::string_view lines) {
  if (!lines.empty()) _unwritten.append(lines) += '\n';
  if (_unwritten.empty()) return;
  // Checked before writing, so a file may pass the limit by one write: at 7 of 8 bytes it still
  // takes 5 more.
  if (IsFileDone()) BeginFile();

  const std::error_code error = Grow(_unwritten);
  if (!error) {
    _unwritten.clear();
    return;
  }
  ReportError("Cannot flush streamWriter", _file, error.message());
  std::string_view left = _unwritten;
  // Every line in `_unwritten` ends in a line break, so this is never empty while text is left.
  // The loop stops at the first line that fails, which keeps the lines in order.
  const auto first_line = [&left] { return left.substr(0, left.find('\n') + 1); };
  while (!left.empty() && !Grow(first_line())) left.remove_prefix(first_line().size());
  // More than this would make the next file too large at once.
  if (left.size() > _config.MaxTotalLogSize / 2) {
    // Drops the older half and the rest of the line it ends in, so that what stays begins with a
    // whole line.
    left.remove_prefix(left.find('\n', left.size() / 2) + 1);
  }
  _unwritten.erase(0, _unwritten.size() - left.size());
}

std::error_code FileWriterBase::Grow(std::string_view lines) {
  const std::error_code error = Append(_file, lines);
  if (!error) _file_size += lines.size();
  return error;
}

std::string FileWriterBase::ReadLogs() const {
  std::string logs;
  for (const fs::path& file : FindFiles()) {
    std::error_code error;
    logs += Read(file, error);
    if (error) ReportError("Cannot read stream", file, error.message());
  }
  return logs;
}

void FileWriterBase::BeginFile() {
  _file_begin = Clock::Current().UtcNow();
  _file_size = 0;
  _file = _config.Path / (_config.LogPrefix + LogTime(_file_begin, FileTimeFormat) + ".log");
  // The constructor comes here, where the pure virtual Append can't be called. The empty file
  // already counts in RemoveOldFiles.
  if (const auto error = Engine::AppendToFile(_file, "")) {
    ReportError("Cannot create streamWriter", _file, error.message());
  }
  RemoveOldFiles();
}

bool FileWriterBase::IsFileDone() const {
  if (_config.RotationThreshold == 0) return false;
  return _file_size >= _config.MaxFileSize ||
         Clock::Current().UtcNow() - _file_begin >= std::chrono::days(1);
}

/// Oldest first.
std::vector<fs::path> FileWriterBase::FindFiles() const {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::directory_iterator entry(_config.Path, error), end; entry != end;
       entry.increment(error)) {
    const fs::path& file = entry->path();
    if (file.filename().string().starts_with(_config.LogPrefix)) files.push_back(file);
  }
  std::ranges::sort(files);
  return files;
}

void FileWriterBase::RemoveOldFiles() const {
  const auto expiry = Clock::Current().UtcNow() - std::chrono::days(_config.RotationThreshold);
  const std::string expired = LogTime(expiry, FileTimeFormat);
  std::uintmax_t total = 0;
  int count = 0;

  const auto files = FindFiles();
  for (const fs::path& file : std::views::reverse(files)) {
    const std::string begin =
        file.filename().string().substr(_config.LogPrefix.size(), FileTimeShape.size());
    if (!IsFileTime(begin)) {
      ReportError("Error occurred while checking a log file", file, "its name has no time");
      continue;
    }
    std::error_code error;
    const auto size = fs::file_size(file, error);
    // Removed files stay in the total, so once it reaches the limit, the older dated files go too.
    // Going from the newest, with a limit of 100, sizes 0, 1 and 59 stay and 40 goes.
    if (!error) total += size;
    // At a threshold of 3, a file begun exactly three days ago goes, and one a millisecond younger
    // stays.
    const bool is_expired = _config.RotationThreshold > 0 && begin <= expired;
    if (is_expired || ++count > _config.MaxArchiveFiles || total >= _config.MaxTotalLogSize) {
      fs::remove(file, error);
    }
  }
}

}  // namespace Qtr::Systems::Logging
