/*
 * Appends each kept line to one string under a mutex and returns a copy made under the same lock,
 * so a reader gets whole lines while others log.
 */
#pragma once

#include <mutex>

#include "framework/log/logger_base.h"

namespace Qtr::Systems::Logging {

/// Keeps all lines in memory.
class MemoryLogger final : public LoggerBase {
 public:
  using LoggerBase::LoggerBase;

  std::string GetLogs() override {
    const std::scoped_lock lock(_mutex);
    return _lines;
  }

 private:
  void WriteMessage(const std::string& line) override {
    const std::scoped_lock lock(_mutex);
    _lines += line + '\n';
  }

  std::mutex _mutex;
  std::string _lines;
};

}  // namespace Qtr::Systems::Logging
