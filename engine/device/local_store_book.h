#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/device/billing.h"
#include "engine/runtime/listeners.h"

namespace Engine {

/// What all stores on this machine have in common: a price list, players who are asked for their
/// money, and a book of all purchases, which outlives the program. For the main thread.
class LocalStoreBook : public std::enable_shared_from_this<LocalStoreBook> {
 public:
  enum class Answer {
    Pay,
    Cancel,
    /// The bank says no.
    Decline,
    /// Somebody else has to approve, and does so half a minute later.
    Ask
  };

  /// Shows the player the price.
  using AskPlayer = std::function<Task<Answer>(const Billing::Product&)>;

  struct Entry {
    /// Subscriptions are owned for a week.
    enum class State { Pending, Owned, Consumed, Subscribed };
    State state{};
    std::string token;
    std::string order;
    std::string product;
    std::int64_t unix_milliseconds = 0;
  };

  enum class Outcome { Sold, Cancelled, Declined, Unavailable, AlreadyOwned };
  struct Sale {
    Outcome outcome{};
    /// The new entry in the book, if the product was sold.
    Entry entry{};
  };

  /// The price list has a line for each product, with its price in euros: "glintara.coins1 1.09
  /// Handful of Coins".
  LocalStoreBook(const std::string& price_list, std::filesystem::path file, AskPlayer ask_player);

  /// From the oldest to the newest.
  const std::vector<Entry>& Entries() const { return _entries; }

  /// Those of `ids` that are on the price list.
  std::vector<Billing::Product> Find(const std::vector<std::string>& ids) const;
  Task<Sale> Sell(std::string product_id);
  /// Everything that is sold and not consumed, and subscriptions until their end.
  std::vector<Entry> FindOwned() const;

  enum class Consumption { Done, NotOwned, NotWritten };
  Consumption Consume(const std::string& token, bool is_subscription = false);

  /// Tells of purchases that somebody else has approved.
  Handle OnApproved(std::function<void(const Entry&)> listener) {
    return _approved.Add(std::move(listener));
  }

 private:
  void Read();
  /// False when the book can't be written: then nothing has happened.
  bool Write() const;
  void ApproveNext();

  const std::vector<Billing::Product> _products;
  const std::filesystem::path _file;
  const AskPlayer _ask_player;
  std::vector<Entry> _entries;
  Listeners<const Entry&> _approved;
  const Handle _approving;
};

}  // namespace Engine
