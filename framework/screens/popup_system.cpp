#include "framework/screens/popup_system.h"

#include <exception>
#include <stdexcept>

#include "engine/runtime/console.h"
#include "engine/stage/objects/template.h"

namespace Qtr::Popups {

using namespace Engine;

namespace {

/// A popup that has been seen already comes as it is.
Task<> BringToFront(PopupBase& popup) {
  popup.Owner().MoveToFront();
  if (!popup.Owner().IsActive()) co_await popup.Show();
}

}  // namespace

Task<Ref<PopupBase>> PopupSystem::Show(std::string address, Prepare prepare,
                                       StackingOptions stacking, EPopupPriority priority) {
  const auto popup = co_await Make(address, prepare);
  if (!popup) co_return popup;

  const bool stops_others = priority == EPopupPriority::ShowStopper;
  if (_top && !stops_others && !stacking.IsStacking) {
    _queue.emplace(priority, popup);
    co_return popup;
  }

  const auto previous = std::exchange(_top, popup);
  if (stops_others) Clear();
  if (previous && stacking.KeepPrevious && !stops_others) {
    _stack.push_back(previous);
  } else if (previous) {
    co_await previous->Dismiss();
    if (!popup || _top != popup) co_return popup;  // another one has come meanwhile
  }

  _canvas->HideLoader();
  _canvas->ShowOverlay(popup->OverlayOpacity(), popup->OverlayColor());
  co_await BringToFront(*popup);
  co_return popup;
}

Task<Ref<PopupBase>> PopupSystem::Make(const std::string& address, const Prepare& prepare) {
  Object* made = nullptr;
  try {
    if (_download) {
      const auto download = _download(address);
      if (!download.IsCompleted() && !_top && _queue.empty()) _canvas->ShowLoader();
      co_await download;
    }
    made = &Template(address).MakeHidden(_canvas->Container());
    PopupBase* popup = prepare(*made);
    if (!popup) throw std::logic_error("Its layout is for something else.");
    popup->OnDismiss([this](PopupBase& dismissed) { Release(dismissed); }).Release();
    co_return popup;
  } catch (const TaskCancelled&) {
    throw;
  } catch (const std::exception& error) {
    Console::Error("The popup \"" + address + "\" can't be made: " + error.what());
  }
  if (made) made->DestroyNow();
  _canvas->HideLoader();
  if (!_top) _canvas->HideOverlay();
  co_return nullptr;
}

void PopupSystem::Release(PopupBase& dismissed) {
  const Ref<PopupBase> popup = dismissed;
  dismissed.Owner().Destroy();
  std::erase(_stack, popup);
  std::erase_if(_queue, [&](const auto& waiting) { return waiting.second == popup; });
  if (_top == popup) Next();
}

void PopupSystem::Next() {
  if (!_stack.empty()) {
    _top = _stack.back();
    _stack.pop_back();
  } else if (!_queue.empty()) {
    _top = _queue.extract(_queue.begin()).mapped();
  } else {
    _top = nullptr;
    return _canvas->HideOverlay();
  }
  BringToFront(*_top);
}

void PopupSystem::Clear() {
  for (const auto& popup : std::exchange(_stack, {})) popup->Owner().Destroy();
  for (const auto& [priority, popup] : std::exchange(_queue, {})) popup->Owner().Destroy();
}

void PopupSystem::ClearAndDismiss() {
  Clear();
  if (_top) _top->Dismiss();
}

}  // namespace Qtr::Popups
