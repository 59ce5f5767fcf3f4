/*
 * Gathers log lines in memory and writes them in batches. Callers append under `_lines_mutex`; one
 * of them then takes the gathered text and writes it without that lock, while others wait until
 * the number of their line is reached. `_writer_mutex` keeps one thread from reading the files
 * while another writes them.
 */
#include "framework/log/file_logger.h"

#include <algorithm>

#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"
#include "framework/log/encrypted_file_writer.h"
#include "framework/log/plain_file_writer.h"

namespace Qtr::Systems::Logging {

using Engine::ConsoleMessage;
using Engine::MessageKind;
using Engine::Seconds;

namespace {

std::unique_ptr<FileWriterBase> MakeWriter(const LoggerConfig& config) {
  if (!config.EncryptionPassword) return std::make_unique<PlainFileWriter>(config);
  return std::make_unique<EncryptedFileWriter>(config, *config.EncryptionPassword);
}

}  // namespace

FileLogger::FileLogger(const LoggerConfig& config)
    : LoggerBase(config), _writer(MakeWriter(config)) {
  if (config.AutoSaveInterval > Seconds{0}) {
    _running += Engine::Clock::Current().Every(config.AutoSaveInterval, [this] { Flush(); });
  }
  if (config.EnableNativeLogs) {
    _running += Engine::Console::Listen([this](const ConsoleMessage& message) {
      if (message.kind != MessageKind::Error && message.kind != MessageKind::Exception) return;
      LogSilently(LogLevel::Error,
                  message.stack.empty() ? message.text : message.text + '\n' + message.stack);
    });
  }
}

std::string FileLogger::GetLogs() {
  // Errors of reading could return through the console listener as new lines. Such a line might
  // wait, holding `_writer_mutex`, for a thread that needs this mutex to finish writing.
  const Busy busy;
  const std::scoped_lock lock(_writer_mutex);
  return _writer->ReadLogs();
}

void FileLogger::Terminate() {
  // The timer and the listener end before the last flush, as both use this object.
  _running.Clear();
  Flush();
}

void FileLogger::WriteMessage(const std::string& line) {
  std::unique_lock lock(_lines_mutex);
  _lines.append(line) += '\n';
  const std::int64_t number = ++_last_line;
  // With a limit of 3, the third line since the last write completes a batch. 0 counts as 1, so
  // that the remainder can be taken.
  const bool is_batch = ++_line_count % std::max(1, _config.MaxEntryCount) == 0;
  if (is_batch || _config.AutoSaveInterval <= Seconds{0}) WriteUpTo(number, lock);
}

void FileLogger::Flush() {
  const Busy busy;
  std::unique_lock lock(_lines_mutex);
  // Counts as a line, so that lines that didn't fit on the disk are tried again, too.
  WriteUpTo(++_last_line, lock);
}

void FileLogger::WriteUpTo(std::int64_t line, std::unique_lock<std::mutex>& lock) {
  const auto this_thread = std::this_thread::get_id();
  // A listener of the console may end the log while this thread writes and reports an error.
  while (_last_written_line < line && _writing_thread != this_thread) {
    if (_writing_thread != std::thread::id()) {
      _has_written.wait(lock);  // that thread may write this line, too
      continue;
    }
    _writing_thread = this_thread;
    _lines.swap(_lines_to_write);
    const std::int64_t last_line = _last_line;
    _line_count = 0;
    lock.unlock();
    Engine::RunGuarded([&] {
      const std::scoped_lock writing(_writer_mutex);
      _writer->WriteToFile(_lines_to_write);
    });
    _lines_to_write.clear();
    lock.lock();
    // The writer itself keeps lines that didn't fit on the disk, so waiting threads needn't stay
    // for them.
    _last_written_line = last_line;
    _writing_thread = {};
    _has_written.notify_all();
  }
}

}  // namespace Qtr::Systems::Logging
