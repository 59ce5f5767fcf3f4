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
  const Busy busy;
  const std::scoped_lock lock(_writer_mutex);
  return _writer->ReadLogs();
}

void FileLogger::Terminate() {
  _running.Clear();
  Flush();
}

void FileLogger::WriteMessage(const std::string& line) {
  bool is_batch = false;
  {
    const std::scoped_lock lock(_lines_mutex);
    _lines += line + '\n';
    // The lines that come while a batch is being written needn't wait for it.
    is_batch = ++_line_count % std::max(1, _config.MaxEntryCount) == 0 ||
               _config.AutoSaveInterval <= Seconds{0};
  }
  if (is_batch) Flush();
}

void FileLogger::Flush() {
  const Busy busy;
  const std::scoped_lock writing(_writer_mutex);
  std::string lines;
  {
    const std::scoped_lock lock(_lines_mutex);
    lines.swap(_lines);
    _line_count = 0;
  }
  _writer->WriteToFile(lines);
}

}  // namespace Qtr::Systems::Logging
