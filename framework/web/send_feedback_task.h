#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/runtime/task.h"
#include "framework/web/web_service.h"

namespace Qtr::Feedback {

/// A player's message to the support team.
struct FeedbackData {
  std::string GameVersion;
  std::string GameBuildNumber;
  /// Sent without an account.
  bool IsAnonymous = false;
  std::string Email;
  int Category = 0;
  std::string Message;
  int ScreenWidth = 0;
  int ScreenHeight = 0;
  std::string DeviceModel;
  std::string OsVersion;
  std::string ConnectionType;
  /// A JPEG file.
  std::optional<std::string> ScreenshotData;

  /// What is sent to the game's web API. The log and the screenshot are uploaded separately.
  static void Members(auto& r, auto&& member) {
    member("email", r.Email);
    member("category", r.Category);
    member("message", r.Message);
    member("ss_available", !r.IsAnonymous);
    member("screen_width", r.ScreenWidth);
    member("screen_height", r.ScreenHeight);
    member("phone_model", r.DeviceModel);
    member("os_version", r.OsVersion);
    member("connection_type", r.ConnectionType);
  }

  /// The same members as texts, without "ss_available".
  std::map<std::string, std::string> BuildRequestParams() const;
};

namespace SendFeedbackTask {

/// True when the feedback has arrived. The log and the screenshot follow by themselves, to the
/// addresses in the answer.
Engine::Task<bool> Execute(Web::WebService& web_service, FeedbackData data);

}  // namespace SendFeedbackTask

}  // namespace Qtr::Feedback
