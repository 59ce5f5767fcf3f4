#pragma once

#include <gtest/gtest.h>

#include "engine/stage/touch/stepped_stage_fixture.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"

namespace Glintara::Views {

/// For tests of popups, as players see and touch them. What they need to know belongs into the
/// test, whose members end after all popups.
class PopupTest : public testing::Test, protected Testing::SteppedStage {
 protected:
  PopupTest() {
    drawing.SetWatched(false);
    popups.Init(
        *stage.LoadScene("StartScene")->Child("Popups")->Get<Qtr::Popups::PopupsController>());
  }

  void TearDown() override {
    while (!stage.Root().Children().empty()) stage.Root().Children().back()->DestroyNow();
    main.Frame();
  }

  Qtr::Popups::PopupSystem popups;
};

}  // namespace Glintara::Views
