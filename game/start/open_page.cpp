/*
 * Hands an address to the browser or, if that fails, shows it in a popup whose action copies it.
 */
#include "game/start/open_page.h"

#include "engine/runtime/waits.h"
#include "engine/storage/texts.h"
#include "framework/adapters/browser.h"
#include "game/shell/info_popup.h"

namespace Glintara::Tasks {

using namespace std::chrono_literals;
using Qtr::Web::Browser;
using Views::Popup::InfoAnswer;

// Holds its own copy of the address, which is still needed after the waits.
Engine::Task<> OpenPage(std::string address) {
  // A success is followed by half a second's pause.
  if (co_await Browser::Current().Open(address)) co_return co_await Engine::Delay(500ms);
  auto& texts = Engine::Texts::Current();
  const auto box = co_await Views::Popup::ShowInfo(
      {.Title = texts.Get("Lobby/sorry"),
       .Description = texts.Get("Settings/no_browser") + '\n' + address,
       .ActionButtonText = texts.Get("Settings/copy")},
      Qtr::Popups::Above);
  if (box && co_await box->Answer() == InfoAnswer::Action) Browser::Copy(address);
}

}  // namespace Glintara::Tasks
