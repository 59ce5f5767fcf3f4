#pragma once

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/runtime/lifetime.h"
#include "framework/log/file_writer_base.h"
#include "framework/log/logger_base.h"

namespace Qtr::Systems::Logging {

/// Writes log lines to files, several at once: the call that completes a batch writes it before it
/// returns. An incomplete batch is written after a while.
class FileLogger final : public LoggerBase {
 public:
  explicit FileLogger(const LoggerConfig& config);
  ~FileLogger() override { Terminate(); }

  /// Leaves out lines that haven't been written yet.
  std::string GetLogs() override;
  /// Writes what is left.
  void Terminate() override;

 private:
  void WriteMessage(const std::string& line) override;
  void Flush();
  /// One thread writes the lines of all threads that are waiting.
  void WriteUpTo(std::int64_t line, std::unique_lock<std::mutex>& lock);

  std::mutex _lines_mutex;
  std::string _lines;
  int _line_count = 0;
  std::int64_t _last_line = 0;
  std::int64_t _last_written_line = 0;
  std::thread::id _writing_thread;
  std::string _lines_to_write;  // used only by the thread that writes
  std::condition_variable _has_written;

  /// Recursive, because a listener of the console may read the files while this thread reports an
  /// error with them.
  std::recursive_mutex _writer_mutex;
  const std::unique_ptr<FileWriterBase> _writer;

  Engine::Lifetime _running;
};

}  // namespace Qtr::Systems::Logging
