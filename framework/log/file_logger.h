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

/// Keeps lines in files. They are written together: by the call that completes a batch, before it
/// returns, and from time to time.
class FileLogger final : public LoggerBase {
 public:
  explicit FileLogger(const LoggerConfig& config);
  ~FileLogger() override { Terminate(); }

  /// Without the lines that are not written yet.
  std::string GetLogs() override;
  /// Writes what is left.
  void Terminate() override;

 private:
  void WriteMessage(const std::string& line) override;
  void Flush();
  /// One thread writes for all that wait.
  void WriteUpTo(std::int64_t line, std::unique_lock<std::mutex>& lock);

  std::mutex _lines_mutex;
  std::string _lines;
  int _line_count = 0;
  std::int64_t _last_line = 0;
  std::int64_t _last_written_line = 0;
  std::thread::id _writing_thread;
  std::string _lines_to_write;  // for that thread alone
  std::condition_variable _has_written;

  /// Whoever hears of trouble with the files may read them, on the thread that has it.
  std::recursive_mutex _writer_mutex;
  const std::unique_ptr<FileWriterBase> _writer;

  Engine::Lifetime _running;
};

}  // namespace Qtr::Systems::Logging
