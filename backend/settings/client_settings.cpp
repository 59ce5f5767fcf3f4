/*
 * Tells games about the servers in two ways: a one-line notice in a file, and a text of settings.
 * Notice::Write replaces the notice as a whole, and Notice::Read parses its fields in the same
 * order. Text takes the port from Read, so its addresses follow the last notice written, or the
 * default port without one.
 */
#include "backend/settings/client_settings.h"

#include <sstream>
#include <system_error>

#include "engine/runtime/plain_text.h"
#include "engine/storage/files.h"

namespace Glintara::Servers::ClientSettings {

namespace {

constexpr auto NoticeFile = "ports";

/// What stands between the first and the last line of a PEM file, in one piece.
std::string ReadKey(const std::filesystem::path& file) {
  std::error_code error;
  const std::string pem = Engine::ReadFile(file, error);
  std::string key;
  for (std::string_view rest = pem; !rest.empty();) {
    const std::string_view line = Engine::TakeUntil(rest, "\n");
    // The BEGIN and END lines start with a dash, which standard Base64 never uses, so no line of
    // the key itself is lost.
    if (!line.starts_with('-')) key += line;
  }
  return key;
}

}  // namespace

Notice Notice::Read(const std::filesystem::path& folder) {
  std::error_code error;
  std::istringstream text(Engine::ReadFile(folder / NoticeFile, error));
  Notice notice;
  // Fills a second notice, so that a missing or unfit number, such as port 70000, gives the
  // defaults and never a half-read mix.
  if (Notice written; text >> written.Port >> written.GamePort >> written.BeginsAnew) {
    // The reason may hold spaces, so it takes the rest of the line.
    std::getline(text >> std::ws, written.Trouble);
    notice = written;
  }
  return notice;
}

void Notice::Write(const std::filesystem::path& folder) const {
  std::ostringstream text;
  text << Port << ' ' << GamePort << ' ' << BeginsAnew << ' ' << Trouble << '\n';
  const auto file = folder / NoticeFile;
  if (const auto error = Engine::ReplaceFile(file, text.str()))
    throw std::system_error(error, file);
}

std::string Text(const std::filesystem::path& folder) {
  std::string text;
  const auto add = [&](const char* name, const std::string& value) {
    text += std::string(name) + " = " + value + '\n';
  };
  const std::string host = "localhost:" + std::to_string(Notice::Read(folder).Port);
  const std::string address = "https://" + host;
  add("network.check-host", host);
  add("network.trusted-certificate", (folder / "certificate.pem").string());
  add("services.address", address + "/");
  add("services.app-id", std::to_string(AppId));
  add("services.heartbeat-app-id", std::to_string(HeartbeatAppId));
  add("game.address", address + "/game");
  add("game.login-salt", LoginSalt);
  add("shop.catalog-host", host);
  add("shop.catalog-key", CatalogKey);
  // The public key goes in as bare text, the private one as a path.
  add("shop.store-key", ReadKey(folder / "store-public.pem"));
  add("shop.receipt-key", (folder / "store-private.pem").string());
  add("log.address", address + "/receiver/v1/http/" + std::string(120, 'x'));
  add("legal.pin-address", address + "/compliance/v1/");
  add("legal.portal", address);
  add("legal.website", address);
  add("social.page", address + "/pages/glintara");
  return text;
}

}  // namespace Glintara::Servers::ClientSettings
