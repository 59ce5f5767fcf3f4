/*
 * Checks which files a walk finds and in what order, how it fails, and that whole files come back
 * byte for byte or throw.
 */
#include "core/files/file_util.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/storage/temporary_folder.h"

namespace Qorvel::Core::Util {
namespace {

TEST(FileUtil, WalksThroughFolders) {
  const Engine::TemporaryFolder folder;
  std::filesystem::create_directories(folder.Path() / "0" / "inner");
  // This link leads back to the top. Followed, it would never end; taken for a file, its name
  // would match and show up in `found`.
  std::filesystem::create_directory_symlink(folder.Path(), folder.Path() / "0" / "around.json");
  for (const char* name : {"a.json", "b.txt", "0/c.json", "0/inner/d.json"}) {
    FileUtil::WriteAllBytes(folder.Path() / name, "{}");
  }
  std::vector<std::string> found;
  const auto add = [&](const std::string& path) {
    // Cuts off the temporary folder, which leaves paths such as "/a.json".
    found.push_back(path.substr(folder.Path().native().size()));
  };
  EXPECT_TRUE(FileUtil::RecurseFiles(folder.Path(), "\\.json$", add).IsSuccessful());
  EXPECT_THAT(found, testing::ElementsAre("/a.json", "/0/c.json", "/0/inner/d.json"));

  const auto missing = FileUtil::RecurseFiles(folder.Path() / "nowhere", "", add);
  EXPECT_EQ(missing.ErrorValue(), "Could not recurse files.");
  // A valid file wildcard, but as a regular expression its star has nothing to repeat.
  const auto malformed = FileUtil::RecurseFiles(folder.Path(), "*.json", add);
  EXPECT_THAT(malformed.ErrorValue(), testing::HasSubstr("Malformed pattern"));
}

TEST(FileUtil, ReadsAndWritesWholeFiles) {
  const Engine::TemporaryFolder folder;
  // The length is given because the text would otherwise end at its first byte, a zero.
  const std::string bytes("\0\xFF\n", 3);
  FileUtil::WriteAllBytes(folder.Path() / "file", bytes);
  EXPECT_EQ(FileUtil::ReadAllBytes(folder.Path() / "file"), bytes);
  EXPECT_THROW(FileUtil::ReadAllBytes(folder.Path() / "other"), std::filesystem::filesystem_error);
  // Writing doesn't create the missing folder.
  EXPECT_THROW(FileUtil::WriteAllBytes(folder.Path() / "no" / "file", ""),
               std::filesystem::filesystem_error);
}

}  // namespace
}  // namespace Qorvel::Core::Util
