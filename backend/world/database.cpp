#include "backend/world/database.h"

#include <sqlite3.h>
#include <stdexcept>
#include <system_error>
#include <utility>

#include "engine/storage/files.h"

namespace Glintara::Servers {

namespace {

constexpr const char* Tables[] = {
    R"(CREATE TABLE IF NOT EXISTS player (user_uid INTEGER PRIMARY KEY, name TEXT NOT NULL,
      social_id TEXT UNIQUE, coins INTEGER NOT NULL CHECK (coins >= 0), trophies INTEGER NOT NULL,
      episode INTEGER NOT NULL, games INTEGER NOT NULL, streak INTEGER NOT NULL,
      streak_until INTEGER NOT NULL, league INTEGER NOT NULL, multiplier_index INTEGER NOT NULL,
      installed_at INTEGER NOT NULL, first_login_at INTEGER, utc_offset_minutes INTEGER NOT NULL,
      terms INTEGER NOT NULL, is_banned INTEGER NOT NULL, is_attach_rewarded INTEGER NOT NULL,
      bonus_days INTEGER NOT NULL, last_bonus_day INTEGER, push_id TEXT))",
    R"(CREATE TABLE IF NOT EXISTS stock (user_uid INTEGER, booster INTEGER,
      amount INTEGER NOT NULL CHECK (amount >= 0), PRIMARY KEY (user_uid, booster)))",
    R"(CREATE TABLE IF NOT EXISTS install (id INTEGER PRIMARY KEY, user_uid INTEGER NOT NULL,
      secret_hash BLOB NOT NULL))",
    R"(CREATE TABLE IF NOT EXISTS token (hash BLOB PRIMARY KEY, kind TEXT NOT NULL,
      user_uid INTEGER NOT NULL, issued_at INTEGER NOT NULL, expires_at INTEGER))",
    "CREATE INDEX IF NOT EXISTS token_of_player ON token (user_uid)",
    "CREATE INDEX IF NOT EXISTS token_by_time ON token (issued_at)",
    R"(CREATE TABLE IF NOT EXISTS purchase_request (request_id TEXT PRIMARY KEY,
      user_uid INTEGER NOT NULL, attributes TEXT NOT NULL))",
    R"(CREATE TABLE IF NOT EXISTS purchase (purchase_token_hash BLOB PRIMARY KEY,
      user_uid INTEGER NOT NULL, answer TEXT NOT NULL))",
    R"(CREATE TABLE IF NOT EXISTS web_purchase (transaction_id TEXT PRIMARY KEY,
      user_uid INTEGER NOT NULL, product_id TEXT NOT NULL, request_id TEXT NOT NULL,
      bought_at TEXT NOT NULL, is_consumed INTEGER NOT NULL))",
    R"(CREATE TABLE IF NOT EXISTS saved_card (id TEXT PRIMARY KEY, user_uid INTEGER NOT NULL,
      brand TEXT NOT NULL, card_number TEXT NOT NULL))",
    R"(CREATE TABLE IF NOT EXISTS league_period (id INTEGER PRIMARY KEY, opens_at INTEGER NOT NULL,
      ends_at INTEGER NOT NULL))",
    R"(CREATE TABLE IF NOT EXISTS league_place (period INTEGER, league INTEGER, user_id INTEGER,
      name TEXT NOT NULL, batteries INTEGER NOT NULL, is_claimed INTEGER NOT NULL,
      PRIMARY KEY (period, league, user_id)))",
    R"(CREATE TABLE IF NOT EXISTS feedback (id INTEGER PRIMARY KEY, upload_hash BLOB,
      upload_until INTEGER, report TEXT NOT NULL, log BLOB, picture BLOB))",
    "CREATE TABLE IF NOT EXISTS key (name TEXT PRIMARY KEY, pem TEXT NOT NULL)",
};

}  // namespace

void Database::Close::operator()(sqlite3* database) const {
  sqlite3_close(database);
}

void Database::Close::operator()(sqlite3_stmt* statement) const {
  sqlite3_finalize(statement);
}

Database::Database(const std::filesystem::path& file) {
  Open(file);
  if (IsDamaged()) {
    _begins_anew = true;
    _database.reset();
    if (const auto error = Engine::KeepDamagedFile(file)) {
      throw std::system_error(error, file.filename().string() + " is damaged and can't be kept");
    }
    for (const char* end : {"", "-wal", "-shm"}) std::filesystem::remove(file.string() + end);
    Open(file);
  }
  // SQLite opens such a file without a word, and every booking fails.
  if (sqlite3_db_readonly(_database.get(), "main") == 1) {
    throw std::runtime_error(file.filename().string() + " can't be written");
  }
  // With these settings, finished bookings outlive a killed program, and none has to wait for the
  // disk.
  Run("PRAGMA journal_mode = WAL");
  Run("PRAGMA synchronous = NORMAL");
  Book([this] {
    for (const char* table : Tables) Run(table);
  });
}

void Database::Open(const std::filesystem::path& file) {
  sqlite3* database = nullptr;
  const int result = sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &database);
  _database.reset(database);
  if (result != SQLITE_OK) {
    throw std::runtime_error("Can't open " + file.filename().string() + ": " +
                             sqlite3_errstr(result));
  }
  // Waits while another program, such as a database browser, uses the file.
  sqlite3_busy_timeout(database, 10'000);
}

bool Database::IsDamaged() const {
  std::string verdict;
  const auto listen = [](void* heard, int, char** columns, char**) {
    *static_cast<std::string*>(heard) = columns[0];
    return 0;
  };
  const int result =
      sqlite3_exec(_database.get(), "PRAGMA quick_check(1)", listen, &verdict, nullptr);
  return result == SQLITE_NOTADB || result == SQLITE_CORRUPT ||
         (result == SQLITE_OK && verdict != "ok");
}

sqlite3_stmt* Database::Prepare(std::string_view sql) {
  const auto known = _prepared.find(sql);
  if (known != _prepared.end()) return known->second.get();
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(_database.get(), sql.data(), static_cast<int>(sql.size()), &statement,
                         nullptr) != SQLITE_OK) {
    throw std::runtime_error(sqlite3_errmsg(_database.get()));
  }
  _prepared.emplace(sql, statement);
  return statement;
}

void Database::Book(const std::function<void()>& changes) {
  if (_is_booking) return changes();
  Run("BEGIN IMMEDIATE");
  _is_booking = true;
  try {
    changes();
    Run("COMMIT");
  } catch (...) {
    _is_booking = false;
    _afterwards.clear();
    sqlite3_exec(_database.get(), "ROLLBACK", nullptr, nullptr, nullptr);
    throw;
  }
  _is_booking = false;
  for (const auto& action : std::exchange(_afterwards, {})) action();
}

void Database::AfterBooking(std::function<void()> action) {
  if (!_is_booking) return action();
  _afterwards.push_back(std::move(action));
}

}  // namespace Glintara::Servers
