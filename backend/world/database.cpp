/*
 * Opens the SQLite store, brings its tables up to date, and runs transactions and cached
 * statements on it. The constructor calls Open, which checks the file, mends its indexes if need
 * be and takes the outstanding steps. StoreIsDamaged on that way makes the constructor put the
 * file aside and open a new one, while other errors reach the caller. Book groups changes, and its
 * flag also decides whether AfterBooking waits.
 */
#include "backend/world/database.h"

#include <algorithm>
#include <sqlite3.h>
#include <stdexcept>
#include <system_error>
#include <utility>

#include "backend/world/store_steps.h"
#include "engine/storage/files.h"

namespace Glintara::Servers {

namespace {

struct StoreIsDamaged : std::runtime_error {
  using runtime_error::runtime_error;
};

/// Whether SQLite can't make sense of the file. It may also be busy, or the disk full.
bool IsDamage(int result) {
  // SQLITE_ERROR counts too, since a step fails with it when the tables aren't as it expects.
  return result == SQLITE_ERROR || result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
}

}  // namespace

void Database::Close::operator()(sqlite3* database) const {
  sqlite3_close(database);
}

void Database::Close::operator()(sqlite3_stmt* statement) const {
  sqlite3_finalize(statement);
}

Database::Database(const std::filesystem::path& file) {
  // A store in memory takes the same steps, and so shows which columns a sound one has. Its own
  // file name is empty, which ends the recursion.
  const auto columns = file.empty() ? Texts() : Database().DescribeColumns();
  try {
    Open(file, columns);
  } catch (const StoreIsDamaged&) {
    if (file.empty()) throw;
    _begins_anew = true;
    // SQLite doesn't close a database that still has statements, so these go first.
    _prepared.clear();
    _database.reset();
    if (const auto error = Engine::KeepDamagedFile(file)) {
      throw std::system_error(error, file.filename().string() + " is damaged and can't be kept");
    }
    for (const char* end : {"", "-wal", "-shm"}) std::filesystem::remove(file.string() + end);
    Open(file, columns);
  }
}

void Database::StopWaiting() {
  sqlite3_busy_timeout(_database.get(), 10);
}

void Database::Open(const std::filesystem::path& file, const Texts& columns) {
  sqlite3* database = nullptr;
  const int result = sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &database);
  _database.reset(database);
  if (result != SQLITE_OK) {
    throw std::runtime_error("Can't open " + file.filename().string() + ": " +
                             sqlite3_errstr(result));
  }
  // Waits while another program, such as a database browser, uses the file.
  sqlite3_busy_timeout(database, 10'000);
  if (!IsSound()) MendIndexes();
  // SQLite opens such a file without a word, and every booking fails.
  if (sqlite3_db_readonly(database, "main") == 1) {
    throw std::runtime_error(file.filename().string() + " can't be written");
  }
  // With these settings, finished bookings outlive a killed program, and none has to wait for the
  // disk.
  Run("PRAGMA journal_mode = WAL");
  // SQLite can't change either setting within a transaction, so both come before the booking.
  Run("PRAGMA synchronous = NORMAL");
  // A killed program leaves all steps undone, and the next start takes them again.
  Book([&] {
    Upgrade();
    // SQLite doesn't notice when a column has another name, or is no key any more.
    if (!std::ranges::includes(DescribeColumns(), columns)) {
      throw StoreIsDamaged("A column is missing");
    }
  });
}

void Database::Upgrade() {
  // Counts the steps taken, and is 0 in a new file. At 3 of 5, the steps with index 3 and 4 run
  // and leave 5, so new steps belong at the end of StoreSteps.
  const auto taken = *Get<std::size_t>("PRAGMA user_version");
  if (taken > StoreSteps.size()) {
    throw std::runtime_error("The saved game belongs to a newer version of Glintara");
  }
  for (std::size_t step = taken; step < StoreSteps.size(); ++step) {
    const std::string end = "PRAGMA user_version = " + std::to_string(step + 1);
    for (const std::string& sql : {std::string(StoreSteps[step]), end}) {
      const int result = sqlite3_exec(_database.get(), sql.c_str(), nullptr, nullptr, nullptr);
      const char* const reason = sqlite3_errmsg(_database.get());
      if (IsDamage(result)) throw StoreIsDamaged(reason);
      if (result != SQLITE_OK) throw std::runtime_error(reason);
    }
  }
}

bool Database::IsSound() const {
  std::string verdict;
  const auto listen = [](void* heard, int, char** columns, char**) {
    *static_cast<std::string*>(heard) = columns[0];
    return 0;
  };
  const int result =
      sqlite3_exec(_database.get(), "PRAGMA integrity_check(1)", listen, &verdict, nullptr);
  if (IsDamage(result)) throw StoreIsDamaged(sqlite3_errmsg(_database.get()));
  // Without an answer, as from a busy file, the store counts as sound, so that it isn't replaced.
  return result != SQLITE_OK || verdict == "ok";
}

void Database::MendIndexes() {
  Book([this] {
    sqlite3_exec(_database.get(), "REINDEX", nullptr, nullptr, nullptr);
    if (!IsSound()) throw StoreIsDamaged("The rows are damaged, too");
  });
}

// Sorted, as std::ranges::includes in Open needs it; columns beyond the expected ones are accepted
// there.
Database::Texts Database::DescribeColumns() {
  // Only another program may be able to read its virtual tables, which have no page.
  Statement columns = Start(
      "SELECT made.name || '.' || own.name || ' ' || own.pk FROM sqlite_master AS made, "
      "pragma_table_info(made.name) AS own WHERE made.type = 'table' AND made.rootpage > 0 "
      "ORDER BY 1");
  Texts all;
  while (columns.Next()) columns.Take(all.emplace_back());
  return all;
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

void Database::KeepNewest(const std::string& table, std::initializer_list<const char*> columns) {
  constexpr int MostRows = 1000;
  constexpr int MostBytes = 32 * 1024 * 1024;
  std::string size = "0";
  for (const char* column : columns) size += std::string(" + ifnull(length(") + column + "), 0)";
  // Sizes add up from the newest row on: rows of 20, 10 and 5 MiB give 20, 30 and 35, so the third
  // goes, and every older one. Table and column names become part of the SQL, so they must be
  // fixed in the code.
  Run("DELETE FROM " + table + " WHERE rowid NOT IN (SELECT rowid FROM (SELECT rowid, sum(" + size +
          ") OVER (ORDER BY rowid DESC) AS total FROM " + table +
          " ORDER BY rowid DESC LIMIT ?) WHERE total <= ?)",
      MostRows, MostBytes);
}

void Database::Book(const std::function<void()>& changes) {
  // Only the outermost booking commits or rolls back, so an exception from an inner one has to
  // reach it for anything to be undone.
  if (_is_booking) return changes();
  Run("BEGIN IMMEDIATE");
  _is_booking = true;
  try {
    changes();
    Run("COMMIT");
  } catch (...) {
    _is_booking = false;
    _afterwards.clear();
    // SQLite may have rolled back by itself, so the result is ignored and the first exception goes
    // on.
    sqlite3_exec(_database.get(), "ROLLBACK", nullptr, nullptr, nullptr);
    throw;
  }
  _is_booking = false;
  // The flag is down and the list empty by now, so an action can book again. The changes stay,
  // even if an action throws.
  for (const auto& action : std::exchange(_afterwards, {})) action();
}

void Database::AfterBooking(std::function<void()> action) {
  if (!_is_booking) return action();
  _afterwards.push_back(std::move(action));
}

}  // namespace Glintara::Servers
