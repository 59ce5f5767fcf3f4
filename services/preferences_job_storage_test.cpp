#include "services/preferences_job_storage.h"

#include <gmock/gmock.h>

#include "core/text/text.h"
#include "engine/storage/key_value_store.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class PreferencesJobStorageTest : public testing::Test {
 protected:
  PreferencesJobStorage Open() const { return {preferences, "Jobs-"}; }
  std::vector<std::string> Left() const {
    std::vector<std::string> texts;
    for (auto& job : Open().Load()) texts.push_back(std::move(job.Text));
    return texts;
  }

  Engine::KeyValueStore store;
  const std::shared_ptr<Core::Util::Preferences> preferences =
      std::make_shared<Core::Util::Preferences>(store);
};

TEST_F(PreferencesJobStorageTest, KeepsJobsUntilTheyAreRemoved) {
  PreferencesJobStorage storage = Open();
  const int first = storage.Store("a,1");
  storage.BeginBatch();
  storage.Store("b,1");
  const int third = storage.Store("c,1");
  storage.Store("d,1");
  storage.Remove({first, third});
  EXPECT_THAT(Left(), ElementsAre("b,1", "d,1"));

  PreferencesJobStorage next = Open();
  const auto left = next.Load();
  const int place = next.Store("e,1");
  next.Remove({left[0].Place, left[1].Place});
  EXPECT_THAT(Left(), ElementsAre("e,1"));
  next.Remove({place});
  EXPECT_THAT(Left(), IsEmpty());
}

TEST_F(PreferencesJobStorageTest, HasRoomForAHundredJobsABatch) {
  PreferencesJobStorage storage = Open();
  for (int i = 0; i < 101; ++i) storage.Store(Core::ToText(i) + ",1");
  EXPECT_THAT(Left(), SizeIs(100));
  EXPECT_EQ(Left().front(), "1,1");
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
