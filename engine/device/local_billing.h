#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/billing.h"
#include "engine/runtime/listeners.h"

namespace Engine {

/// A store on this machine in the place of a phone's. It sells what is on its price list, signs its
/// receipts, and keeps a book of all purchases, which outlives the program.
class LocalBilling final : public Billing, public std::enable_shared_from_this<LocalBilling> {
 public:
  enum class Answer {
    Pay,
    Cancel,
    /// The bank says no.
    Decline,
    /// Somebody else has to approve, and does so half a minute later.
    Ask
  };

  using Sign = std::function<std::string(std::string_view receipt)>;
  /// Shows the player the price.
  using AskPlayer = std::function<Task<Answer>(const Product&)>;

  struct Settings {
    /// A line for each product, with its price in euros: "glintara.coins1 1.09 Handful of Coins".
    std::string price_list;
    std::filesystem::path book;
    /// Without it the store is closed.
    Sign sign;
    AskPlayer ask_player;
  };

  struct Entry {
    enum class State { Pending, Owned, Consumed };
    State state{};
    std::string token;
    std::string order;
    std::string product;
    std::int64_t unix_milliseconds = 0;
  };

  explicit LocalBilling(Settings settings);

  /// From the oldest to the newest.
  const std::vector<Entry>& Book() const { return _book; }

  Task<Status> Connect() override;
  Task<Products> FetchProducts(std::vector<std::string> ids) override;
  Task<Purchase> Buy(std::string product_id, std::string request_id, std::string type) override;
  Task<Purchases> FetchOwned() override;
  Task<Status> Consume(std::string token, std::string type) override;
  Task<Purchases> Reclaim() override;
  Handle OnPurchase(std::function<void(const Purchase&)> listener) override {
    return _changed.Add(std::move(listener));
  }
  Handle OnNotice(std::function<void(int)> listener) override {
    return _noticed.Add(std::move(listener));
  }

 private:
  void ReadBook();
  /// False when the book can't be written: then nothing has happened.
  bool WriteBook() const;
  Purchase Describe(const Entry& entry) const;
  static Task<> ApproveLater(std::weak_ptr<LocalBilling> store, std::string token);

  const Settings _settings;
  std::vector<Product> _products;
  std::vector<Entry> _book;
  Listeners<const Purchase&> _changed;
  Listeners<int> _noticed;
};

}  // namespace Engine
