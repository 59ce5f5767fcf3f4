/*
 * Runs both file writers in a temporary folder, with a clock that the tests advance, so that file
 * names are known beforehand. Files of earlier launches are imitated by name and size. One
 * scenario of a full disk serves the plain and the encrypted writer, whose texts have to come out
 * alike.
 */
#include <fstream>
#include <gmock/gmock.h>

#include "engine/runtime/current.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "framework/log/encrypted_file_writer.h"
#include "framework/log/plain_file_writer.h"
#include "testing/console_texts.h"
#include "testing/full_disk.h"

namespace Qtr::Systems::Logging {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class FileWriterTest : public testing::Test {
 protected:
  void Place(const std::string& name, std::size_t size = 1) const {
    std::ofstream(folder.Path() / name) << std::string(size, 'x');
  }

  std::vector<std::string> Files() const {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder.Path())) {
      names.push_back(entry.path().filename());
    }
    std::ranges::sort(names);
    return names;
  }

  const Engine::TemporaryFolder folder;
  Engine::SteppedClock clock{std::chrono::sys_days{std::chrono::March / 31 / 2026}};
  // Has to be in place before a test constructs a writer, which names its first file by
  // `Clock::Current()`.
  const Engine::MakeCurrent<Engine::Clock> current_clock{clock};
  const std::string new_file = "log-20260331-00.00.00.000.log";
  LoggerConfig config{.Path = folder.Path(), .LogPrefix = "log-", .RotationThreshold = 3};
};

TEST_F(FileWriterTest, BeginsANewFileWhenTheLastIsLargeOrADayOld) {
  config.MaxFileSize = 8;
  PlainFileWriter writer(config);
  const auto write_after = [&](Engine::Seconds pause, std::string_view lines) {
    clock.Advance(pause);
    writer.WriteToFile(lines);
  };
  write_after(1ms, "");
  // With its empty line this is 7 bytes, below 8, so the next lines join it and make 12. The write
  // after those begins a new file.
  write_after(1ms, "first\n");
  write_after(1ms, "2\n3\n");
  write_after(1ms, "4\n");
  // The second file is 1 ms short of 24 hours old here and still in use; the next write finds it a
  // full day old.
  write_after(24h - 1ms, "5\n");
  write_after(1ms, "6\n");
  EXPECT_THAT(Files(), ElementsAre(new_file, "log-20260331-00.00.00.004.log",
                                   "log-20260401-00.00.00.004.log"));
  EXPECT_EQ(writer.ReadLogs(), "first\n\n2\n3\n\n4\n\n5\n\n6\n\n");
}

TEST_F(FileWriterTest, TheOldestFilesGoWhenThereAreTooMany) {
  config.MaxArchiveFiles = 100;
  // With the new file these are 101, one too many, so the oldest goes.
  for (int i = 100; i < 200; ++i) Place("log-20260330-00.00.00." + std::to_string(i) + ".log");
  PlainFileWriter writer(config);
  const auto files = Files();
  EXPECT_EQ(files.size(), 100u);
  EXPECT_EQ(files.front(), "log-20260330-00.00.00.101.log");
  EXPECT_EQ(files.back(), new_file);
}

TEST_F(FileWriterTest, FilesGoAfterSomeWholeDays) {
  Place("log-20260328-00.00.00.000.log");
  Place("log-20260328-00.00.00.001.log");
  Place("other-20200101-00.00.00.000.log");
  config.RotationThreshold = 0;
  PlainFileWriter keeping(config);
  EXPECT_EQ(Files().size(), 4u);
  config.RotationThreshold = 3;
  PlainFileWriter removing(config);
  EXPECT_THAT(Files(), ElementsAre("log-20260328-00.00.00.001.log", new_file,
                                   "other-20200101-00.00.00.000.log"));
}

TEST_F(FileWriterTest, FilesStayBelowTheirTotalSize) {
  config.MaxTotalLogSize = 100;
  Place("log-20260329-00.00.00.000.log", 1);
  Place("log-20260330-01.00.00.000.log", 40);
  Place("log-20260330-02.00.00.000.log", 59);
  Place("log-20260330-03.00.00.000.log", 1);
  Place("log-20260331", 1000);  // not a file of this log
  Testing::ConsoleTexts messages;
  // From the newest: 0 + 1 + 59 is 60, and 40 more reach the limit of 100, so that file and the
  // older one go.
  PlainFileWriter writer(config);
  EXPECT_THAT(Files(), ElementsAre("log-20260330-02.00.00.000.log", "log-20260330-03.00.00.000.log",
                                   "log-20260331", new_file));
  EXPECT_THAT(messages, Contains(HasSubstr("log-20260331:")));
}

void FillTheDisk(FileWriterBase& writer) {
  const std::string long_line(1000, 'x');
  writer.WriteToFile("one\n");
  {
    const Testing::FullDisk full(64);
    // "two" fits, but the long line doesn't. "three" waits behind it, short as it is, to keep the
    // order.
    writer.WriteToFile("two\n" + long_line + "\nthree\n");
    EXPECT_EQ(writer.ReadLogs(), "one\n\ntwo\n");
    writer.WriteToFile("four\n");
  }
  // An empty write adds nothing itself, but tries the waiting lines again.
  writer.WriteToFile("");
  EXPECT_EQ(writer.ReadLogs(), "one\n\ntwo\n" + long_line + "\nthree\n\nfour\n\n");
}

TEST_F(FileWriterTest, LinesWaitUntilTheDiskHasRoom) {
  PlainFileWriter writer(config);
  FillTheDisk(writer);
}

TEST_F(FileWriterTest, WhatWaitedForRoomStays) {
  config.MaxFileSize = 100;
  config.MaxTotalLogSize = 1000;
  PlainFileWriter writer(config);
  writer.WriteToFile(std::string(90, 'x'));
  {
    const Testing::FullDisk full(0);
    // These are 950 bytes, with a line break for each. Whenever more than 500 wait, the older half
    // goes: 510 become 250, and 430 are left at the end.
    for (int i = 0; i < 95; ++i) writer.WriteToFile("123456789");
  }
  writer.WriteToFile("last\n");
  clock.Advance(1ms);
  // Begins a new file, as the last one now has 91 + 436 = 527 bytes. That is below 1000, so it
  // stays; with all 950 waiting bytes it would have had 1047 and been removed.
  writer.WriteToFile("next\n");
  EXPECT_THAT(writer.ReadLogs(), HasSubstr("123456789\nlast\n"));
}

TEST_F(FileWriterTest, EncryptedFilesAreOneText) {
  EncryptedFileWriter writer(config, "sesame");
  writer.WriteToFile("first\n");
  writer.WriteToFile("second, longer\n");
  std::error_code error;
  // As "openssl enc -aes-256-cbc" encrypts it.
  EXPECT_EQ(Engine::ReadFile(folder.Path() / new_file, error),
            "\x5e\x6e\x9c\x2d\x6d\x74\x12\x24\xe2\x94\xeb\xf6\xc2\xc3\x19\x51"
            "\x3c\x2e\xa2\x0a\x26\x8f\xe6\x93\xbe\xd5\x65\x6a\x89\xc0\x85\x71");
}

TEST_F(FileWriterTest, AWholeFileCanBeEncryptedLikeALog) {
  for (const char* text : {"longer than a block", "new"}) {
    EXPECT_FALSE(EncryptedFileWriter::WriteStringToFile(folder.Path() / new_file, text, "sesame"));
  }
  // The clock stands still, so this writer begins with the file just written, and its empty append
  // leaves the text as it is.
  EXPECT_EQ(EncryptedFileWriter(config, "sesame").ReadLogs(), "new");
}

TEST_F(FileWriterTest, EncryptedFilesTakeLinesOfAnyLength) {
  EncryptedFileWriter writer(config, "sesame");
  FillTheDisk(writer);

  std::string written = writer.ReadLogs();
  // The turns add from 2 to 41 bytes each: less than a block, exactly one or two, and more.
  for (std::size_t length = 0; length < 40; ++length) {
    const std::string line = std::string(length, 'y') + '\n';
    writer.WriteToFile(line);
    written += line + '\n';
  }
  EXPECT_EQ(writer.ReadLogs(), written);
  EXPECT_EQ(EncryptedFileWriter(config, "sesame").ReadLogs(), written);
}

}  // namespace
}  // namespace Qtr::Systems::Logging
