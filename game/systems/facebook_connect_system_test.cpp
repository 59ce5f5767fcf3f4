/*
 * Checks when the offer returns, with a clock moved by hand. Each call of IsOfferedAfterAWin()
 * makes a new FacebookConnectSystem and so plays a new run of the game: the flags start afresh,
 * while the count and the time stay in the preferences.
 */
#include "game/systems/facebook_connect_system.h"

#include "core/packages/qdk_dependency_core_util.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/temporary_folder.h"
#include "framework/adapters/qis_authentication.h"
#include "game/systems/systems_fixture.h"
#include "services/accounts/qdk_dependency_authentication.h"

namespace Glintara::Systems {
namespace {

using namespace std::chrono_literals;

struct Offer final : Qtr::Popups::PopupBase {};
// Ties the element name in the tests' layouts to the type. CheckAndShow() needs nothing beyond a
// PopupBase.
const Engine::LayoutTag<Offer> Tag("Offer");

class FacebookConnectSystemTest : public SystemsFixture {
 protected:
  static Qorvel::Core::Qdk Build() {
    Qorvel::Core::Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Qorvel::Core::QdkDependencyCoreUtilEngine>();
    builder.Register<Qorvel::Authentication::QdkDependencyAuthentication>();
    return builder.Build();
  }

  /// Whether the offer comes after a won match, in a new run of the game.
  bool IsOfferedAfterAWin() {
    FacebookConnectSystem system;
    // No match is won yet, so this ends without a popup.
    const auto too_early = system.CheckAndShow();
    EXPECT_TRUE(too_early.IsCompleted());
    system.SetMatchWon();
    const auto offer = system.CheckAndShow();
    main.Run(0.5s);
    const auto popup = popups.CurrentPopup();
    if (!popup) return false;
    EXPECT_FALSE(offer.IsCompleted());
    popup->Dismiss();
    main.Run(0.5s);
    EXPECT_TRUE(offer.IsCompleted());

    system.SetMatchWon();
    EXPECT_TRUE(system.CheckAndShow().IsCompleted()) << "once in a run is enough";
    return true;
  }

  const Engine::TemporaryDataFolder data;
  // Must be declared before authentication, which is built from it.
  const Qorvel::Core::Qdk services = Build();
  const Qtr::Systems::Authentication::QisAuthentication authentication{services};
};

TEST_F(FacebookConnectSystemTest, GuestsAreAskedTwiceAndThenOnlyEveryEightDays) {
  assets.Write("layouts/Popup - FacebookConnect.xml", "<Offer/>");
  EXPECT_TRUE(IsOfferedAfterAWin());
  EXPECT_TRUE(IsOfferedAfterAWin());
  EXPECT_FALSE(IsOfferedAfterAWin());
  // Seven days give a quotient of 7, which isn't above the limit; the next 24 hours make it 8. The
  // offer then stores a new time, so the wait starts over.
  main.clock.Advance(7 * 24h);
  EXPECT_FALSE(IsOfferedAfterAWin());
  main.clock.Advance(24h);
  EXPECT_TRUE(IsOfferedAfterAWin());
  EXPECT_FALSE(IsOfferedAfterAWin());
}

TEST_F(FacebookConnectSystemTest, OffersOfEarlierVersionsCount) {
  assets.Write("layouts/Popup - FacebookConnect.xml", "<Offer/>");
  // Two offers are already counted, the last one just now, so the wait applies at once.
  main.store.SetInt("FBCCounterKey", 2);
  main.store.SetText("FFBCLastShownKey",
                     Qorvel::Core::ToText(Engine::UnixMilliseconds(main.clock.UtcNow()) / 1000));
  FacebookConnectSystem::TakeOver();
  EXPECT_FALSE(IsOfferedAfterAWin());
  main.clock.Advance(8 * 24h);
  EXPECT_TRUE(IsOfferedAfterAWin());
  // Finds no counter on the device any more. Had it copied the old time again, eight days would
  // have passed and the offer would come.
  FacebookConnectSystem::TakeOver();
  EXPECT_FALSE(IsOfferedAfterAWin()) << "they are taken over once";
}

}  // namespace
}  // namespace Glintara::Systems
