#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

struct sqlite3_stmt;

namespace Glintara::Servers {

using Bytes = std::vector<std::uint8_t>;

/// Another program holds the store. Nothing has been booked.
struct StoreIsBusy : std::runtime_error {
  using runtime_error::runtime_error;
};

/// One use of an SQL command. Its parameters ("?") and columns are taken from left to right.
class Statement {
 public:
  /// Once this object is destroyed, `prepared` can be used again.
  explicit Statement(sqlite3_stmt* prepared) : _statement(prepared) {}

  void Bind(std::int64_t value);
  void Bind(std::string_view text);
  void Bind(std::span<const std::uint8_t> bytes);
  template <class T>
    requires std::is_enum_v<T>
  void Bind(T value) {
    Bind(static_cast<std::int64_t>(value));
  }
  template <class T>
  void Bind(const std::optional<T>& value) {
    value ? Bind(*value) : BindNull();
  }

  /// Goes to the next row, if there is one.
  bool Next();

  // These take the next column of the current row.
  template <class T>
    requires std::integral<T> || std::is_enum_v<T>
  void Take(T& value) {
    value = static_cast<T>(TakeNumber());
  }
  void Take(std::string& text);
  void Take(Bytes& bytes);
  template <class T>
  void Take(std::optional<T>& value) {
    if (IsNull()) return SkipColumn();
    Take(value.emplace());
  }

 private:
  struct Reset {
    void operator()(sqlite3_stmt* statement) const;
  };

  void BindNull();
  void Check(int result) const;
  bool IsNull() const;
  void SkipColumn() { ++_column; }
  std::int64_t TakeNumber();

  std::unique_ptr<sqlite3_stmt, Reset> _statement;
  int _parameter = 0;
  int _column = 0;
};

}  // namespace Glintara::Servers
