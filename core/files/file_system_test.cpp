/*
 * Takes one small tree in a temporary folder through a chain of changes, where later steps rely on
 * what earlier ones left, so their order matters. An error code is true when it holds an error:
 * `EXPECT_FALSE` around a change means that it worked.
 */
#include "core/files/file_system.h"

#include <gmock/gmock.h>

#include "engine/storage/temporary_folder.h"

namespace Qorvel::Core::Util {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(FileSystem, ChangesFilesAndFolders) {
  const Engine::TemporaryFolder folder;
  FileSystem system;
  const auto inner = folder.Path() / "a" / "b";
  const auto file = inner / "file";
  std::error_code error;
  EXPECT_FALSE(system.FileStream(file, FileMode::OpenOrCreate, error));
  EXPECT_EQ(error, std::errc::no_such_file_or_directory);
  ASSERT_FALSE(system.CreateDirectory(inner));
  EXPECT_FALSE(system.FileStream(file, FileMode::Open, error));
  {
    const auto stream = system.FileStream(file, FileMode::CreateNew, error);
    ASSERT_TRUE(stream) << error.message();
    // The text grows from "one two" to "one 2wo" and "one 2wo three", and its first 9 bytes are
    // "one 2wo t".
    EXPECT_FALSE(stream->Append("one two"));
    EXPECT_FALSE(stream->Write(4, "2"));
    EXPECT_FALSE(stream->Append(" three"));
    EXPECT_FALSE(stream->Cut(9));
    EXPECT_EQ(stream->Length(), 9);
  }
  EXPECT_EQ(system.ReadAllBytes(file, error), "one 2wo t");
  EXPECT_FALSE(system.FileStream(file, FileMode::CreateNew, error));
  // The stream is closed again at once, but opening it has already emptied the file.
  EXPECT_TRUE(system.FileStream(file, FileMode::Create, error));
  EXPECT_EQ(system.ReadAllBytes(file, error), "");

  EXPECT_THAT(system.GetFiles(inner, error), ElementsAre(file));
  EXPECT_THAT(system.GetDirectories(folder.Path() / "a", error), ElementsAre(inner));
  EXPECT_TRUE(system.Delete(inner));  // not empty
  // The file moves along with its folder, which leaves `a` empty.
  EXPECT_FALSE(system.Move(inner, folder.Path() / "c"));
  EXPECT_TRUE(system.Exists(folder.Path() / "c" / "file"));
  // This is `a/file`, put there to be in the way of the next move, which must not touch it.
  EXPECT_FALSE(system.WriteAllBytes(file.parent_path().parent_path() / "file", "precious"));
  EXPECT_EQ(system.Move(folder.Path() / "c" / "file", folder.Path() / "a" / "file"),
            std::errc::file_exists);
  EXPECT_EQ(system.ReadAllBytes(folder.Path() / "a" / "file", error), "precious");
  EXPECT_FALSE(system.Delete(folder.Path() / "c", true));
  EXPECT_THAT(system.GetFiles(folder.Path() / "c", error), IsEmpty());
  EXPECT_EQ(error, std::errc::no_such_file_or_directory);
}

}  // namespace
}  // namespace Qorvel::Core::Util
