/*
 * Serves a few fixed HTML pages and a route that tells a signed-in player their PIN. The pages
 * depend on nothing but the text given in AddTo. The PIN is stored nowhere: it is worked out from
 * the world's secret and the player's number, so it stays the same for as long as the secret does.
 */
#include "backend/services/legal_api.h"

#include "backend/settings/client_settings.h"
#include "core/text/text.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::Core::Format;
using Qorvel::Core::Util::CryptoUtil::ComputeHMACSHA256Hash;

namespace {

// The title is used twice, for the tab and the heading. Both texts go into the markup as they are,
// so they must be ready to stand in HTML.
HttpResponse Page(std::string_view title, std::string_view text) {
  constexpr auto Html =
      "<!DOCTYPE html><html lang=\"en\"><meta charset=\"utf-8\"><title>{0}</title><h1>{0}</h1>"
      "<p>{1}</p></html>";
  return {.status = 200,
          .headers = {{"Content-Type", "text/html; charset=utf-8"}},
          .body = Format(Html, title, text)};
}

}  // namespace

void LegalApi::AddTo(Router& router) {
  const auto page = [&](const char* path, const char* title, const char* text) {
    // The route outlives this call, so it copies the pointers. They must point to text that lives
    // as long as the router, as string literals do.
    router.On("GET", path, [title, text](const WebCall&) { return Page(title, text); });
  };
  for (const char* path : {"/pages/terms", "/legal/terms-of-service"}) {
    page(path, "Terms of Service",
         "Play fair. This game runs on your own machine, and so do its servers.");
  }
  for (const char* path : {"/pages/privacy", "/privacy/policy"}) {
    page(
        path, "Privacy Policy",
        "What you play is kept on this machine alone. Delete the game's data folder to forget it.");
  }
  page("/pages/store", "Glintara", "The newest version is the one that you build yourself.");
  page("/pages/glintara", "Glintara",
       "Friends of the game meet here. On your own machine, that is you.");
  page("/portal/", "Your account",
       "It is kept on this machine alone. Delete the game's data folder, and it is gone.");

  const std::string players =
      "/compliance/v1/apps/" + std::to_string(ClientSettings::AppId) + "/players/*/pin";
  router.On("POST", players, [this](const WebCall& call) {
    const auto player = _identity.FindPlayer(call);
    // The address holds the account number, not the player's: player 7 must ask for 3000007. A
    // refusal also has status 200, and only `status_code` tells it apart.
    if (!player || call.parts[0] != std::to_string(IdentityApi::FirstAccount + *player)) {
      return Json(200, R"({"status_code":1,"error_data":{"message":"Unknown player"}})");
    }
    return Json(200, R"({"status_code":0,"data":{"pin":")" + PinOf(*player) + "\"}}");
  });
}

std::string LegalApi::PinOf(int player) {
  const auto hash = ComputeHMACSHA256Hash(_world.keys.Secret(), std::to_string(player));
  // Three bytes make one number, and the next line brings it into 100000 to 999999, so a PIN has
  // six digits and no leading zero. Bytes 1, 2, 3 make 66051 and the PIN 166051.
  const int number = hash[0] << 16 | hash[1] << 8 | hash[2];
  return std::to_string(100000 + number % 900000);
}

}  // namespace Glintara::Servers
