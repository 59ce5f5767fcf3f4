/*
 * Puts news into one line for a log, and names the error only after a failure, since the field has
 * a value in other states too.
 */
#include "purchases/purchase_news.h"

#include "core/text/text.h"

namespace Qorvel::Payments {

std::string PurchaseNews::ToString() const {
  std::string text = Core::Format("RequestId: {0}", Request ? Request->RequestId : "");
  if (!TransactionId.empty()) text += ", TransactionId: " + TransactionId;
  if (State == TransactionState::Failed) text += ", Error: " + Core::ToText(Error);
  if (!Message.empty()) text += ", ErrorMessage: " + Message;
  return text;
}

}  // namespace Qorvel::Payments
