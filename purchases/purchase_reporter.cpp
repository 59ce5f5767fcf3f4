/*
 * Turns a change in a purchase into a count, a report of a failure to the payments service, and a
 * call of the game's listeners, in this order. The methods that count put the product's name and
 * the details in their places and end in CountStep. The function for counts may be empty, but
 * failures need the payments service.
 */
#include "purchases/purchase_reporter.h"

#include <string_view>
#include <utility>

#include "core/text/text.h"
#include "core/values/guid.h"

namespace Qorvel::Payments {

using Core::ToText;

PurchaseReporter::PurchaseReporter(Count count, std::shared_ptr<PaymentsService> payments)
    : _count(std::move(count)),
      _payments(std::move(payments)),
      _session_id("s-" + Core::Util::NewGuid()) {}

void PurchaseReporter::Tell(const PurchaseNews& news, const StorePurchase* purchase) {
  const std::string request_id = news.Request ? news.Request->RequestId : "";
  const auto count = [&](const char* step, const std::string& family = {},
                         const std::string& genus = {}) {
    // What family and genus hold depends on the state: the error and its message for a failure,
    // the session and the transaction for a pending purchase.
    CountPurchase(step, news.ProductId, request_id, family, genus);
  };
  switch (news.State) {
    case TransactionState::Failed:
      count("failed", ToText(news.Error), news.Message);
      _payments->ReportFailure(news.ProductId, news.Error, news.Message, purchase,
                               news.Request ? &*news.Request : nullptr);
      break;
    case TransactionState::Pending:
      count("pending", _session_id, news.TransactionId);
      break;
    case TransactionState::PendingApproval:
      count("pending_approval", _session_id, news.TransactionId);
      break;
    case TransactionState::Cancelled:
      count("cancelled");
      break;
    case TransactionState::Warning:
      count("warning", news.Message);
      break;
    case TransactionState::Restored:
      // This isn't about one product, so it goes past CountPurchase. An empty list still counts as
      // "True": the player had nothing to get back, but nothing went wrong.
      CountStep({"purchase", "restored", news.Restored ? "True" : "False"}, "");
      break;
    case TransactionState::Unknown:
    case TransactionState::Completed:
      // Neither state is counted here or reaches the listeners.
      return;
  }
  _news.Call(news);
}

Engine::Handle PurchaseReporter::OnNews(std::function<void(const PurchaseNews&)> listener) {
  return _news.Add(std::move(listener));
}

std::string PurchaseReporter::NameOf(const std::string& product_id) {
  constexpr std::size_t MaxSize = 45;
  std::string reversed;
  // Takes the last part each time: "glintara.coins1" gives "coins1." and leaves "glintara", which
  // has no point and ends the loop with "coins1.glintara". The cut comes last, so that a long id
  // loses its beginning and keeps what tells products apart.
  for (std::string_view rest = product_id; !rest.empty();) {
    const auto point = rest.rfind('.');
    const auto begin = point == std::string_view::npos ? 0 : point + 1;
    reversed += rest.substr(begin);
    if (begin > 0) reversed += '.';
    rest = rest.substr(0, begin > 0 ? point : 0);
  }
  return reversed.substr(0, MaxSize);
}

void PurchaseReporter::CountPurchase(const char* step, const std::string& product_id,
                                     const std::string& attribute, const std::string& family,
                                     const std::string& genus,
                                     std::optional<Milliseconds> duration) const {
  CountStep({"purchase", step, NameOf(product_id), family, genus}, attribute, duration);
}

void PurchaseReporter::CountFinish(const char* step, const std::string& product_id,
                                   const std::string& attribute, const std::string& family,
                                   const std::string& transaction_id,
                                   std::optional<Milliseconds> duration) const {
  CountStep({"finishPurchase", step, NameOf(product_id), family, transaction_id}, attribute,
            duration);
}

void PurchaseReporter::CountStep(const Taxonomy& step, const std::string& attribute,
                                 std::optional<Milliseconds> duration) const {
  // A duration of zero is told as 0, since the test is whether there is one, not how long it is.
  if (_count) _count(step, attribute, duration ? duration->count() : 1);
}

}  // namespace Qorvel::Payments
