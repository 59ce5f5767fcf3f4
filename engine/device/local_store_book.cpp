#include "engine/device/local_store_book.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iomanip>
#include <sstream>
#include <system_error>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/random.h"
#include "engine/storage/files.h"
#include "engine/storage/texts.h"

namespace Engine {

namespace {

using namespace std::chrono_literals;

constexpr auto ApprovalTime = 30s;
constexpr double MicrosPerEuro = 1'000'000;

/// The prices are numbers: "4.99".
std::vector<Billing::Product> ReadPriceList(const std::string& text) {
  std::vector<Billing::Product> products;
  std::istringstream lines(text);
  for (Billing::Product product; lines >> product.id >> product.price >> std::ws;) {
    std::getline(lines, product.title);
    product.currency = "EUR";
    product.price_micros = std::llround(std::stod(product.price) * MicrosPerEuro);
    products.push_back(product);
  }
  return products;
}

/// As the player's language writes it: "4,99 €".
std::string PriceText(std::string_view price) {
  std::string text = Texts::Current().Get("Language/euros");
  const std::string_view euros = TakeUntil(price, ".");
  text.replace(text.find("{0}"), 3, euros);
  return text.replace(text.find("{1}"), 3, price);
}

bool IsOver(const LocalStoreBook::Entry& entry) {
  constexpr auto Week = 7 * 24h;
  return entry.state == LocalStoreBook::Entry::State::Consumed ||
         (entry.state == LocalStoreBook::Entry::State::Subscribed &&
          UnixMilliseconds(Clock::Current().UtcNow()) - entry.unix_milliseconds >= Week / 1ms);
}

std::string NewToken() {
  std::ostringstream token;
  token << std::hex << std::setfill('0');
  for (int i = 0; i < 8; ++i) token << std::setw(4) << Random::Current().Range(0, 0x10000);
  return token.str();
}

}  // namespace

LocalStoreBook::LocalStoreBook(const std::string& price_list, std::filesystem::path file,
                               AskPlayer ask_player)
    : _products(ReadPriceList(price_list)),
      _file(std::move(file)),
      _ask_player(std::move(ask_player)),
      _approving(FrameLoop::Current().On(FramePhase::Update, [this] { ApproveNext(); })) {
  Read();
}

std::vector<Billing::Product> LocalStoreBook::Find(const std::vector<std::string>& ids) const {
  std::vector<Billing::Product> found;
  std::ranges::copy_if(_products, std::back_inserter(found), [&](const auto& product) {
    return std::ranges::find(ids, product.id) != ids.end();
  });
  for (Billing::Product& product : found) product.price = PriceText(product.price);
  return found;
}

Task<LocalStoreBook::Sale> LocalStoreBook::Sell(std::string product_id) {
  const auto self = shared_from_this();
  const auto products = Find({product_id});
  if (products.empty()) co_return Sale{Outcome::Unavailable};
  const bool is_owned = std::ranges::any_of(
      _entries, [&](const Entry& entry) { return entry.product == product_id && !IsOver(entry); });
  if (is_owned) co_return Sale{Outcome::AlreadyOwned};

  const Answer answer = co_await _ask_player(products.front());
  if (answer == Answer::Cancel) co_return Sale{Outcome::Cancelled};
  if (answer == Answer::Decline) co_return Sale{Outcome::Declined};
  const auto now = UnixMilliseconds(Clock::Current().UtcNow());
  _entries.push_back({.state = answer == Answer::Pay ? Entry::State::Owned : Entry::State::Pending,
                      .token = NewToken(),
                      .order = "GPA." + std::to_string(now) + '.' + std::to_string(_entries.size()),
                      .product = product_id,
                      .unix_milliseconds = now});
  if (!Write()) {
    _entries.pop_back();
    co_return Sale{Outcome::Declined};
  }
  co_return Sale{Outcome::Sold, _entries.back()};
}

std::vector<LocalStoreBook::Entry> LocalStoreBook::FindOwned() const {
  std::vector<Entry> owned;
  std::ranges::remove_copy_if(_entries, std::back_inserter(owned), IsOver);
  return owned;
}

LocalStoreBook::Consumption LocalStoreBook::Consume(const std::string& token,
                                                    bool is_subscription) {
  const auto entry = std::ranges::find(_entries, token, &Entry::token);
  if (entry == _entries.end() || entry->state != Entry::State::Owned) return Consumption::NotOwned;
  entry->state = is_subscription ? Entry::State::Subscribed : Entry::State::Consumed;
  if (Write()) return Consumption::Done;
  entry->state = Entry::State::Owned;
  return Consumption::NotWritten;
}

void LocalStoreBook::ApproveNext() {
  const auto now = UnixMilliseconds(Clock::Current().UtcNow());
  // The player may have set the clock back meanwhile.
  const auto due = std::ranges::find_if(_entries, [&](const Entry& entry) {
    return entry.state == Entry::State::Pending &&
           std::abs(now - entry.unix_milliseconds) >= ApprovalTime / 1ms;
  });
  if (due == _entries.end()) return;
  due->state = Entry::State::Owned;
  Write();
  _approved.Call(Entry(*due));
}

// A line for each purchase: "1 0f8fad5bd9cb469f GPA.1798027504000.0 1798027504000 glintara.coins1".
void LocalStoreBook::Read() {
  std::error_code error;
  std::istringstream lines(ReadFile(_file, error));
  int state = 0;
  for (Entry entry;
       lines >> state >> entry.token >> entry.order >> entry.unix_milliseconds >> entry.product;) {
    entry.state = static_cast<Entry::State>(state);
    _entries.push_back(entry);
  }
}

bool LocalStoreBook::Write() const {
  std::ostringstream lines;
  for (const Entry& entry : _entries) {
    lines << static_cast<int>(entry.state) << ' ' << entry.token << ' ' << entry.order << ' '
          << entry.unix_milliseconds << ' ' << entry.product << '\n';
  }
  return !ReplaceFile(_file, lines.str());
}

}  // namespace Engine
