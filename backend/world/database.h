#pragma once

#include <filesystem>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/world/statement.h"
#include "core/json/record.h"

struct sqlite3;

namespace Glintara::Servers {

/// Everything that lasts, in one SQLite file. Where a table's rows are records, the records' lists
/// of members name its columns. Values reach SQL only as parameters.
class Database {
 public:
  /// The database is in memory, unless a file is named. A damaged file is kept aside, and a new one
  /// begins.
  explicit Database(const std::filesystem::path& file = {});

  bool BeginsAnew() const { return _begins_anew; }

  /// Until now, everything has waited for other programs that use the file. From now on, duels
  /// don't, and whatever can wait tries again.
  void StopWaiting();

  /// `Run("UPDATE player SET coins = ? WHERE user_uid = ?", 50, 101)`
  template <class... Values>
  void Run(std::string_view sql, const Values&... values) {
    Start(sql, values...).Next();
  }

  /// The first column of the first row.
  template <class T, class... Values>
  std::optional<T> Get(std::string_view sql, const Values&... values) {
    Statement statement = Start(sql, values...);
    std::optional<T> value;
    if (statement.Next()) statement.Take(value);
    return value;
  }

  /// `Read<Player>("player WHERE coins > ?", 50)`
  template <Qorvel::Record T, class... Values>
  std::vector<T> Read(std::string_view table_and_condition, const Values&... values) {
    Statement statement = Start(
        "SELECT " + Columns<T>().names + " FROM " + std::string(table_and_condition), values...);
    std::vector<T> rows;
    while (statement.Next()) {
      T::Members(rows.emplace_back(), [&](const char*, auto& value) { statement.Take(value); });
    }
    return rows;
  }

  /// Adds the row, or replaces the one with the same key.
  template <Qorvel::Record T>
  void Write(std::string_view table, const T& row) {
    const Columns<T> columns;
    Statement statement = Start("REPLACE INTO " + std::string(table) + " (" + columns.names +
                                ") VALUES (" + columns.marks + ")");
    T::Members(row, [&](const char*, const auto& value) { statement.Bind(value); });
    statement.Next();
  }

  /// Deletes the oldest rows of a table that anybody can fill, so that it doesn't fill the disk,
  /// too. `columns` are those that can be large.
  void KeepNewest(const std::string& table, std::initializer_list<const char*> columns);

  /// What `changes` does is kept as a whole, or not at all: when it throws, and when the program is
  /// killed meanwhile. A booking inside another one is a part of it.
  void Book(const std::function<void()>& changes);
  /// Runs `action` when the running booking is done, and never if it fails; at once when there is
  /// none.
  void AfterBooking(std::function<void()> action);

 private:
  struct Close {
    void operator()(sqlite3* database) const;
    void operator()(sqlite3_stmt* statement) const;
  };

  template <class T>
  struct Columns {
    Columns() {
      const T row;
      T::Members(row, [this](const char* name, const auto&) {
        names += names.empty() ? name : std::string(", ") + name;
        marks += marks.empty() ? "?" : ", ?";
      });
    }
    std::string names;
    std::string marks;
  };

  template <class... Values>
  Statement Start(std::string_view sql, const Values&... values) {
    Statement statement(Prepare(sql));
    (statement.Bind(values), ...);
    return statement;
  }

  using Texts = std::vector<std::string>;

  /// Throws `StoreIsDamaged`, also when one of these `columns` is missing.
  void Open(const std::filesystem::path& file, const Texts& columns);
  /// Throws `StoreIsDamaged` when the file is too damaged for an answer.
  bool IsSound() const;
  /// Makes the indexes anew from the rows. Throws `StoreIsDamaged` if that isn't enough.
  void MendIndexes();
  /// Takes the `StoreSteps` that the store hasn't taken yet.
  void Upgrade();
  /// "player.coins 0" for each column of all tables. The number is its place in the key, if any.
  Texts DescribeColumns();

  /// Each command is prepared once, and used again after that.
  sqlite3_stmt* Prepare(std::string_view sql);

  std::unique_ptr<sqlite3, Close> _database;
  std::map<std::string, std::unique_ptr<sqlite3_stmt, Close>, std::less<>> _prepared;
  bool _begins_anew = false;
  bool _is_booking = false;
  std::vector<std::function<void()>> _afterwards;
};

}  // namespace Glintara::Servers
