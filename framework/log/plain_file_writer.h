/*
 * Stores log text just as it is given, by handing appends and reads to the engine's file
 * functions; errors go back to the caller, returned or through `error`.
 */
#pragma once

#include "engine/storage/files.h"
#include "framework/log/file_writer_base.h"

namespace Qtr::Systems::Logging {

class PlainFileWriter final : public FileWriterBase {
 public:
  using FileWriterBase::FileWriterBase;

 private:
  std::error_code Append(const std::filesystem::path& file, std::string_view text) override {
    return Engine::AppendToFile(file, text);
  }
  std::string Read(const std::filesystem::path& file, std::error_code& error) const override {
    return Engine::ReadFile(file, error);
  }
};

}  // namespace Qtr::Systems::Logging
