#include "engine/device/local_billing.h"

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <sstream>
#include <system_error>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/random.h"
#include "engine/runtime/waits.h"
#include "engine/storage/files.h"

namespace Engine {

namespace {

using namespace std::chrono_literals;

constexpr Seconds ApprovalTime = 30s;
constexpr double MicrosPerEuro = 1'000'000;

std::vector<Billing::Product> ReadPriceList(const std::string& text) {
  std::vector<Billing::Product> products;
  std::istringstream lines(text);
  std::string price;
  for (Billing::Product product; lines >> product.id >> price >> std::ws;) {
    std::getline(lines, product.title);
    product.price = "€" + price;
    product.currency = "EUR";
    product.price_micros = std::llround(std::stod(price) * MicrosPerEuro);
    products.push_back(product);
  }
  return products;
}

std::string NewToken() {
  std::ostringstream token;
  token << std::hex << std::setfill('0');
  for (int i = 0; i < 8; ++i) token << std::setw(4) << Random::Current().Range(0, 0x10000);
  return token.str();
}

Billing::Purchase Refusal(int result, int response) {
  return {.result_code = result, .response_code = response};
}

}  // namespace

LocalBilling::LocalBilling(Settings settings)
    : _settings(std::move(settings)), _products(ReadPriceList(_settings.price_list)) {
  ReadBook();
}

Task<Billing::Status> LocalBilling::Connect() {
  if (_settings.sign) {
    _noticed.Call(Connected);
    return Task<Status>::Done({.is_ok = true});
  }
  return Task<Status>::Done({.error_code = BillingUnavailable, .error_message = "No store here"});
}

Task<Billing::Products> LocalBilling::FetchProducts(std::vector<std::string> ids) {
  Products answer{.status = {.is_ok = true}};
  std::ranges::copy_if(_products, std::back_inserter(answer.products), [&](const Product& product) {
    return std::ranges::find(ids, product.id) != ids.end();
  });
  return Task<Products>::Done(std::move(answer));
}

Task<Billing::Purchase> LocalBilling::Buy(std::string product_id, std::string, std::string) {
  const auto self = shared_from_this();
  const auto product = std::ranges::find(_products, product_id, &Product::id);
  if (product == _products.end()) co_return Refusal(ResultCancelled, ItemUnavailable);
  const bool is_owned = std::ranges::any_of(_book, [&](const Entry& entry) {
    return entry.product == product_id && entry.state != Entry::State::Consumed;
  });
  if (is_owned) co_return Refusal(ResultCancelled, ItemAlreadyOwned);

  const Answer answer = co_await _settings.ask_player(*product);
  if (answer == Answer::Cancel) co_return Refusal(ResultCancelled, UserCanceled);
  if (answer == Answer::Decline) co_return Refusal(ResultCancelled, Error);
  const auto now = UnixMilliseconds(Clock::Current().UtcNow());
  _book.push_back({.state = answer == Answer::Pay ? Entry::State::Owned : Entry::State::Pending,
                   .token = NewToken(),
                   .order = "GPA." + std::to_string(now) + '.' + std::to_string(_book.size()),
                   .product = product_id,
                   .unix_milliseconds = now});
  if (!WriteBook()) {
    _book.pop_back();
    co_return Refusal(ResultCancelled, Error);
  }
  if (answer == Answer::Ask) ApproveLater(weak_from_this(), _book.back().token);
  co_return Describe(_book.back());
}

Task<Billing::Purchases> LocalBilling::FetchOwned() {
  const auto now = UnixMilliseconds(Clock::Current().UtcNow());
  Purchases owned;
  for (Entry& entry : _book) {
    if (entry.state == Entry::State::Consumed) continue;
    if (entry.state == Entry::State::Pending) {
      if (now - entry.unix_milliseconds >= ApprovalTime / 1ms) {
        entry.state = Entry::State::Owned;
      } else {
        ApproveLater(weak_from_this(), entry.token);
      }
    }
    owned.push_back(Describe(entry));
  }
  return Task<Purchases>::Done(std::move(owned));
}

Task<Billing::Status> LocalBilling::Consume(std::string token, std::string) {
  const auto entry = std::ranges::find(_book, token, &Entry::token);
  if (entry == _book.end() || entry->state != Entry::State::Owned) {
    return Task<Status>::Done({.error_code = ItemNotOwned});
  }
  entry->state = Entry::State::Consumed;
  const bool is_written = WriteBook();
  if (!is_written) entry->state = Entry::State::Owned;
  return Task<Status>::Done({.is_ok = is_written, .error_code = is_written ? Ok : Error});
}

Task<Billing::Purchases> LocalBilling::Reclaim() {
  return FetchOwned();
}

Task<> LocalBilling::ApproveLater(std::weak_ptr<LocalBilling> store, std::string token) {
  co_await UnscaledDelay(ApprovalTime);
  const auto self = store.lock();
  if (!self) co_return;
  const auto entry = std::ranges::find(self->_book, token, &Entry::token);
  if (entry->state != Entry::State::Pending) co_return;
  entry->state = Entry::State::Owned;
  self->WriteBook();
  self->_changed.Call(self->Describe(*entry));
}

// A line for each purchase: "1 0f8fad5bd9cb469f GPA.1798027504000.0 1798027504000 glintara.coins1".
void LocalBilling::ReadBook() {
  std::error_code error;
  std::istringstream lines(ReadFile(_settings.book, error));
  int state = 0;
  for (Entry entry;
       lines >> state >> entry.token >> entry.order >> entry.unix_milliseconds >> entry.product;) {
    entry.state = static_cast<Entry::State>(state);
    _book.push_back(entry);
  }
}

bool LocalBilling::WriteBook() const {
  std::ostringstream lines;
  for (const Entry& entry : _book) {
    lines << static_cast<int>(entry.state) << ' ' << entry.token << ' ' << entry.order << ' '
          << entry.unix_milliseconds << ' ' << entry.product << '\n';
  }
  return !ReplaceFile(_settings.book, lines.str());
}

Billing::Purchase LocalBilling::Describe(const Entry& entry) const {
  std::string receipt = R"({"orderId":")" + entry.order +
                        R"(","packageName":"glintara","productId":")" + entry.product +
                        R"(","purchaseTime":)" + std::to_string(entry.unix_milliseconds) +
                        R"(,"purchaseToken":")" + entry.token + "\"}";
  std::string signature = _settings.sign(receipt);
  const bool is_pending = entry.state == Entry::State::Pending;
  return {.status = {.is_ok = !is_pending},
          .result_code = ResultOk,
          .response_code = Ok,
          .state = is_pending ? PurchaseState::Pending : PurchaseState::Purchased,
          .receipt = std::move(receipt),
          .signature = std::move(signature)};
}

}  // namespace Engine
