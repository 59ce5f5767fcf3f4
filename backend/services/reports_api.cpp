/*
 * Receives what games report, and answers much of it with a fixed reply. Feedback takes two steps:
 * TakeFeedback stores the report and hands out upload addresses that contain a new secret, then
 * TakeFile accepts files at these addresses until their time is over. The database gets only the
 * hash of the secret, so a stored row doesn't reveal the address. Both steps finish by trimming
 * the table.
 */
#include "backend/services/reports_api.h"

#include <algorithm>

#include "backend/services/telemetry.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::Core::JsonUtil::JsonValue;
using Qorvel::Core::Util::CryptoUtil::ComputeSHA256Hash;

namespace {

// Added to the current time in seconds: an address given out at 1000 works up to 4599 and is
// refused from 4600 on.
constexpr std::int64_t UploadTime = 60 * 60;

constexpr auto Assignments =
    R"({"data":[{"experiment":"all_games_mmp_config","variant":"default",)"
    R"("variables":{"appsflyer_enabled":"True","adjust_enabled":"False"}}]})";

/// What games send to the remote log: lines of text, or measured values.
struct RemoteLog {
  // The entries stay unread JSON, because only their number matters for the answer.
  std::vector<JsonValue> Data;

  static void Members(auto& r, auto&& member) { member("data", r.Data); }
};

struct RemoteLogAnswer {
  struct Taken {
    static void Members(auto&, auto&& member) { member("status_code", 0); }
  };

  std::vector<Taken> Data;

  static void Members(auto& r, auto&& member) { member("data", r.Data); }
};

struct Feedback {
  std::string Email;
  bool HasPicture = false;

  static void Members(auto& r, auto&& member) {
    member("email", r.Email);
    member("ss_available", r.HasPicture);
  }
};

struct FeedbackAnswer {
  std::string LogAddress;
  std::optional<std::string> PictureAddress;

  static void Members(auto& r, auto&& member) {
    member("error", 0);
    member("log_upload_url", r.LogAddress);
    member("ss_upload_url", r.PictureAddress);
  }
};

// A rough test of the first "@", which needs text on both sides: "a@b" passes, "@b" and "a@"
// don't.
bool IsAddress(std::string_view text) {
  const auto at = text.find('@');
  return at != std::string_view::npos && at > 0 && at + 1 < text.size();
}

}  // namespace

void ReportsApi::AddTo(Router& router) {
  router.On("POST", "/receiver/v1/http/*", [](const WebCall&) { return Json(200, "{}"); });
  router.On("POST", "/optimize/v3/assignments",
            _identity.SignedIn([](const WebCall&, int) { return Json(200, Assignments); }));
  router.On("POST", "/track/events",
            _identity.SignedIn([](const WebCall& call, int) { return Telemetry::Take(call); }));
  // Each entry gets its own status, so a log with three entries is answered with three zeros.
  for (const char* path : {"/log/v1/app/*/levels", "/log/v1/app/*/perf/sn/*/client/*/metrics"}) {
    router.On("POST", path, _identity.SignedIn([](const WebCall& call, int) {
      const auto log = call.Body<RemoteLog>();
      if (!log) return Json(400, "{}");
      return Json(200, RemoteLogAnswer{std::vector<RemoteLogAnswer::Taken>(log->Data.size())});
    }));
  }
  // The player's number isn't used: signed in or anonymous, feedback is stored in the same way.
  router.On("POST", "/game/feedback",
            _game.ForPlayer([this](const WebCall& call, int) { return TakeFeedback(call); }));
  router.On("POST", "/game/feedback/anonymous",
            [this](const WebCall& call) { return TakeFeedback(call); });
  // There is no login here, as the secret in the path decides which report a file belongs to.
  router.On("PUT", "/uploads/*/*", [this](const WebCall& call) { return TakeFile(call); });
}

HttpResponse ReportsApi::TakeFeedback(const WebCall& call) {
  const auto feedback = call.Body<Feedback>();
  if (!feedback || !IsAddress(feedback->Email)) return Json(400, "{}");
  const std::string key = NewSecret();
  // Keeps the body as it came, including fields that Feedback doesn't read.
  _world.database.Run("INSERT INTO feedback (upload_hash, upload_until, report) VALUES (?, ?, ?)",
                      ComputeSHA256Hash(key), _world.Now() + UploadTime, call.request.body);
  KeepNewest();
  const std::string address = _world.web_address + "/uploads/" + key;
  FeedbackAnswer answer{.LogAddress = address + "/log"};
  if (feedback->HasPicture) answer.PictureAddress = address + "/picture";
  return Json(200, answer);
}

HttpResponse ReportsApi::TakeFile(const WebCall& call) {
  // A wrong secret and an expired one look the same to the client: both find no row and give 403.
  const auto id =
      _world.database.Get<int>("SELECT id FROM feedback WHERE upload_hash = ? AND upload_until > ?",
                               ComputeSHA256Hash(call.parts[0]), _world.Now());
  if (!id) return Json(403, "{}");
  const std::span bytes(reinterpret_cast<const std::uint8_t*>(call.request.body.data()),
                        call.request.body.size());
  // A second upload under the same name replaces the first.
  if (call.parts[1] == "log") {
    _world.database.Run("UPDATE feedback SET log = ? WHERE id = ?", bytes, *id);
  } else if (call.parts[1] == "picture") {
    _world.database.Run("UPDATE feedback SET picture = ? WHERE id = ?", bytes, *id);
  } else {
    return Json(404, "{}");
  }
  KeepNewest();
  return Json(200, "{}");
}

void ReportsApi::KeepNewest() {
  _world.database.KeepNewest("feedback", {"report", "log", "picture"});
}

}  // namespace Glintara::Servers
