/*
 * Carries values between C++ and a prepared SQLite command: the `Bind` calls fill the parameters
 * in order, `Next` steps to a row, and the `Take` calls read its columns in order. Two counters
 * hold the position. A bind or step that fails throws through `Check`, with a type of its own for
 * a busy store.
 */
#include "backend/world/statement.h"

#include <sqlite3.h>

namespace Glintara::Servers {

// Serves as the deleter of `_statement`, but doesn't finalize: the command stays prepared for its
// next use.
void Statement::Reset::operator()(sqlite3_stmt* statement) const {
  sqlite3_reset(statement);
  sqlite3_clear_bindings(statement);
}

void Statement::Bind(std::int64_t value) {
  Check(sqlite3_bind_int64(_statement.get(), ++_parameter, value));
}

void Statement::Bind(std::string_view text) {
  // SQLite binds NULL for a null pointer, which an empty view may hold; "" keeps it an empty text.
  Check(sqlite3_bind_text64(_statement.get(), ++_parameter, text.empty() ? "" : text.data(),
                            text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

void Statement::Bind(std::span<const std::uint8_t> bytes) {
  const void* const data = bytes.empty() ? "" : static_cast<const void*>(bytes.data());
  Check(sqlite3_bind_blob64(_statement.get(), ++_parameter, data, bytes.size(), SQLITE_TRANSIENT));
}

void Statement::BindNull() {
  Check(sqlite3_bind_null(_statement.get(), ++_parameter));
}

bool Statement::Next() {
  _column = 0;
  const int result = sqlite3_step(_statement.get());
  if (result == SQLITE_ROW) return true;
  if (result != SQLITE_DONE) Check(result);
  return false;
}

bool Statement::IsNull() const {
  return sqlite3_column_type(_statement.get(), _column) == SQLITE_NULL;
}

std::int64_t Statement::TakeNumber() {
  return sqlite3_column_int64(_statement.get(), _column++);
}

void Statement::Take(std::string& text) {
  const auto* const bytes = sqlite3_column_text(_statement.get(), _column);
  // The size is asked for after the text, since reading the text may convert it and change its
  // size.
  const auto size = static_cast<std::size_t>(sqlite3_column_bytes(_statement.get(), _column++));
  text.assign(reinterpret_cast<const char*>(bytes), size);
}

void Statement::Take(Bytes& bytes) {
  const auto* const data =
      static_cast<const std::uint8_t*>(sqlite3_column_blob(_statement.get(), _column));
  bytes.assign(data, data + sqlite3_column_bytes(_statement.get(), _column++));
}

void Statement::Check(int result) const {
  if (result == SQLITE_OK) return;
  const char* const reason = sqlite3_errmsg(sqlite3_db_handle(_statement.get()));
  if (result == SQLITE_BUSY) throw StoreIsBusy(reason);
  throw std::runtime_error(reason);
}

}  // namespace Glintara::Servers
