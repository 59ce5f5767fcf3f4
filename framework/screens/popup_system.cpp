/*
 * Opens popups one at a time, on top of each other, or in place of each other. Show makes a popup
 * hidden, then puts it into _open, or into _queue if it has to wait; BringToFront lays it over the
 * overlay. No popup reports its end: each frame checks whether the topmost reference has become
 * empty, and GoOnWithoutTop then uncovers the next one in _open or takes the first from _queue.
 */
#include "framework/screens/popup_system.h"

#include <exception>
#include <stdexcept>

#include "engine/runtime/console.h"
#include "engine/runtime/frame_loop.h"
#include "engine/stage/graphics/drawing.h"

namespace Qtr::Popups {

using namespace Engine;

namespace {

void Destroy(const Ref<PopupBase>& popup) {
  if (popup) popup->Owner().Destroy();
}

}  // namespace

PopupSystem::PopupSystem(Download download)
    : _download(std::move(download)),
      _each_frame(FrameLoop::Current().On(FramePhase::Routines, [this] {
        if (!_open.empty() && !_open.back()) GoOnWithoutTop();
      })) {}

Task<Ref<PopupBase>> PopupSystem::Show(std::string address, Fill fill, StackingOptions stacking,
                                       std::stop_token end, EPopupPriority priority) {
  // Taken before the making starts, because ClearAndDismiss replaces _coming: a token taken later
  // would miss that stop.
  const std::stop_token has_to_go = _coming.get_token();
  const auto making = Make(address, fill);
  if (!making.IsCompleted()) {
    ++_in_the_making;
    _canvas->SetShielded(true);  // a second tap would ask for it again
    co_await making.Ended();
    _canvas->SetShielded(--_in_the_making > 0);
  }
  const auto popup = co_await making;
  if (popup && end.stop_possible()) popup->CloseWith(std::move(end));
  if (popup && has_to_go.stop_requested()) popup->Dismiss();
  if (!popup || popup->IsClosing()) {
    _canvas->HideLoader();
    if (_open.empty()) _canvas->HideOverlay();
    co_return popup;
  }

  const bool stops_others = priority == EPopupPriority::ShowStopper;
  if (IsGameLitUp()) stacking = Above;
  if (!_open.empty() && !stops_others && !stacking.IsStacking) {
    _queue.emplace(priority, popup);
    co_return popup;
  }

  if (stops_others) Clear();
  const auto previous = CurrentPopup();
  if (previous && (stops_others || !stacking.KeepPrevious)) {
    // Takes the place before the old one has gone, so that a later replacement finds this popup as
    // its previous one, and no frame sees an empty top.
    _open.back() = popup;
    co_await previous->Dismiss();
    if (!popup || CurrentPopup() != popup) co_return popup;  // another one has come meanwhile
  } else {
    _open.push_back(popup);
  }

  _canvas->HideLoader();
  co_await BringToFront(*popup).Ended();
  co_return popup;
}

Task<> PopupSystem::Prepare(Template popup) {
  const Ref<Object> made = &popup.MakeHidden(_canvas->Container());
  co_await Drawing::Prepare(*made);
  if (made) made->DestroyNow();
}

Task<> PopupSystem::BringToFront(PopupBase& popup) {
  static const Overlay usual;
  const auto* overlay = popup.Owner().Get<Overlay>();
  // Popups are made hidden and activated by Show, so an active one has been opened before.
  const bool was_covered = popup.Owner().IsActive();
  // A popup gets dark below the next one, and bright again, as smoothly as the game.
  Object* former_overlay = was_covered || _in_front ? &_canvas->LeaveOverlay() : nullptr;
  if (_in_front) _in_front->Owner().MoveToFront();
  _canvas->ShowOverlay(overlay ? *overlay : usual);
  popup.Owner().MoveToFront();
  // The former overlay goes above the uncovered popup, where it still darkens it while it fades.
  if (was_covered) former_overlay->MoveToFront();
  _in_front = popup;
  return was_covered ? Task<>::Done() : popup.Show();
}

Task<Ref<PopupBase>> PopupSystem::Make(const std::string& address, const Fill& fill) {
  // Declared outside the try, so that a half-made layout can be destroyed after a failure.
  Object* made = nullptr;
  try {
    if (_download) {
      const auto download = _download(address);
      if (!download.IsCompleted() && _open.empty()) _canvas->ShowLoader();
      co_await download;
    }
    made = &Template(address).MakeHidden(_canvas->Container());
    PopupBase* popup = fill(*made);
    if (!popup) throw std::logic_error("Its layout is for something else.");
    const Ref<PopupBase> prepared = popup;
    co_await Drawing::Prepare(*made);
    co_return prepared;
  } catch (const TaskCancelled&) {
    throw;
  } catch (const std::exception& error) {
    Console::Error("The popup \"" + address + "\" can't be made: " + error.what());
    _load_error.Call(error.what());
  }
  if (made) made->DestroyNow();
  co_return nullptr;
}

void PopupSystem::GoOnWithoutTop() {
  std::erase(_open, nullptr);
  std::erase_if(_queue, [](const auto& waiting) { return !waiting.second; });
  if (_open.empty() && !_queue.empty()) {
    // The map sorts by enum value and keeps equal keys in the order they came, so High goes before
    // Normal.
    _open.push_back(_queue.extract(_queue.begin()).mapped());
  }
  if (_open.empty()) return _canvas->HideOverlay();
  if (IsGameLitUp()) return _canvas->FadeOverlay();
  BringToFront(*_open.back());
}

void PopupSystem::LightUpGame() {
  _lingering = CurrentPopup();
  if (IsGameLitUp()) _canvas->FadeOverlay();
}

bool PopupSystem::IsGameLitUp() const {
  // With a second popup open the game is covered, even while the lingering one still exists.
  return _lingering && _open.size() == 1 && _open.back() == _lingering;
}

void PopupSystem::Clear() {
  for (const auto& [priority, popup] : std::exchange(_queue, {})) Destroy(popup);
  while (_open.size() > 1) {
    Destroy(_open.front());
    _open.erase(_open.begin());
  }
}

void PopupSystem::ClearAndDismiss() {
  // Stops the old source and puts a fresh one in its place, so popups asked for from now on can
  // open.
  std::exchange(_coming, {}).request_stop();
  Clear();
  if (const auto popup = CurrentPopup()) popup->Dismiss();
}

}  // namespace Qtr::Popups
