#include "analytics/game_events.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string_view>

#include "core/text/text.h"
#include "core/values/string_util.h"
#include "engine/runtime/plain_text.h"
#include "telemetry/events/economy_calls.h"
#include "telemetry/events/game_events.h"

namespace Qorvel::Metrics::Analytics {

using Core::ToText;
using Qdk::Services::Track::EconomyCall;
using Qdk::Services::Track::LanguageCall;
using Qdk::Services::Track::LevelCall;
using Qdk::Services::Track::MessageCall;
using Qdk::Services::Track::MessageClickCall;
using Qdk::Services::Track::MessageClickSendKeyCall;
using Qdk::Services::Track::PaymentCall;
using Qdk::Services::Track::QTrackGameEconomy;
using Qdk::Services::Track::QTrackGameLocale;
using Qdk::Services::Track::Taxonomy;

namespace {

/// The currencies that a price can be in.
constexpr std::string_view Currencies =
    "AED AFN ALL AMD ANG AOA ARS AUD AWG AZN BAM BBD BDT BGN BHD BIF BMD BND BOB BOV BRL BSD BTN "
    "BWP BYR BZD CAD CDF CHE CHF CHW CLF CLP CNY COP COU CRC CUC CUP CVE CZK DJF DKK DOP DZD EGP "
    "ERN ETB EUR FJD FKP GBP GEL GHS GIP GMD GNF GTQ GYD HKD HNL HRK HTG HUF IDR ILS INR IQD IRR "
    "ISK JMD JOD JPY KES KGS KHR KMF KPW KRW KWD KYD KZT LAK LBP LKR LRD LSL LYD MAD MDL MGA MKD "
    "MMK MNT MOP MRO MUR MVR MWK MXN MXV MYR MZN NAD NGN NIO NOK NPR NZD OMR PAB PEN PGK PHP PKR "
    "PLN PYG QAR RON RSD RUB RWF SAR SBD SCR SDG SEK SGD SHP SLL SOS SRD SSP STD SYP SZL THB TJS "
    "TMT TND TOP TRY TTD TWD TZS UAH UGX USD USN USS UYI UYU UZS VEF VND VUV WST XAF XAG XAU XBA "
    "XBB XBC XBD XCD XDR XFU XOF XPD XPF XPT XSU XTS XUA XXX YER ZAR ZMW CNH CNT GGP JEP IMP KID "
    "SLS PRB TVD BTC XBT";

bool IsCurrency(std::string_view code) {
  const auto place = Currencies.find(code);
  return code.size() == 3 && place != std::string_view::npos && place % 4 == 0;
}

/// Telemetry takes whole numbers.
bool IsAmount(double amount) {
  return std::abs(amount) < 1e15;
}
bool IsPrice(double amount) {
  return amount > 0 && amount <= std::numeric_limits<int>::max();
}

/// The text, or none when it is blank.
std::optional<std::string> Part(std::string_view text) {
  text = Engine::Trimmed(text);
  return text.empty() ? std::nullopt : std::optional<std::string>(text);
}

/// The text at this index, or none when it is missing or blank.
std::optional<std::string> Part(const std::vector<std::string>& texts, std::size_t index) {
  return index < texts.size() ? Part(texts[index]) : std::nullopt;
}

/// "shop/boosters@summer". None when it names no category, or several features.
std::optional<Taxonomy> ReadPath(std::string_view path) {
  path = Engine::Trimmed(path);
  const bool has_feature = path.find('@') != std::string_view::npos;
  std::string_view steps = Engine::TakeUntil(path, "@");
  if (path.find('@') != std::string_view::npos) return {};
  if (steps.find('\\') != std::string_view::npos) return {};
  Taxonomy classes;
  for (auto* level : {&classes.Kingdom, &classes.Phylum, &classes.Class, &classes.Family}) {
    *level = Part(Engine::TakeUntil(steps, "/"));
  }
  if (!classes.Kingdom) return {};
  if (has_feature) classes.Genus = '@' + std::string(path);
  return classes;
}

/// Counts an action of the player.
void CountAction(const Telemetry& telemetry, const char* action, std::string kingdom = {}) {
  telemetry.Service.LogCount("game_actions", 1, {.Kingdom = std::move(kingdom)}, action);
}

}  // namespace

bool SuccessfulPurchase::IsComplete() const {
  return !TransactionId.empty() && IsCurrency(LocalCurrency) && !GameCurrency.empty() &&
         IsPrice(PriceInLocalCurrency) && IsPrice(AmountOfGameCurrencyPurchased) &&
         IsPrice(PriceInUsd);
}

void SuccessfulPurchase::Tell(const Telemetry& telemetry) const {
  telemetry.Service.Log(PaymentCall{.Amount1 = static_cast<int>(AmountOfGameCurrencyPurchased),
                                    .Currency1 = GameCurrency,
                                    .Provider = PaymentCall::EProvider::Android,
                                    .TransId = TransactionId,
                                    .Amount2 = static_cast<int>(PriceInLocalCurrency)});
}

bool GameEconomyAction::IsComplete() const {
  const bool is_mixed = GameEconomy == EGameEconomy::MixedSpend;
  return IsAmount(Amount) && IsAmount(BalanceAfter) && BalanceAfter >= 0 && !Currency.empty() &&
         ReadPath(CategoryAndFeaturePath) && PaidAmountIfMixedSpend.has_value() == is_mixed &&
         IsAmount(PaidAmountIfMixedSpend.value_or(0));
}

void GameEconomyAction::Tell(const Telemetry& telemetry) const {
  const Taxonomy classes = ReadPath(CategoryAndFeaturePath).value_or(Taxonomy());
  const bool is_free = GameEconomy == EGameEconomy::Free;
  const double paid = PaidAmountIfMixedSpend.value_or(is_free ? 0 : Amount);
  const std::string flow =
      GameEconomy == EGameEconomy::MixedSpend
          ? "mixed_spend"
          : std::string(is_free ? "free" : "paid") + (Amount < 0 ? "_spend" : "_credit");
  telemetry.Service.Log(EconomyCall{.Amount1 = std::trunc(Amount),
                                    .Currency1 = Currency,
                                    .Classes = classes,
                                    .CurrencyFlow = flow,
                                    .Amount2 = paid,
                                    .Amount3 = Amount - paid,
                                    .TotalAmount = BalanceAfter});

  const auto amount = static_cast<std::int64_t>(Amount);
  const auto balance = static_cast<std::int64_t>(BalanceAfter);
  const auto paid_amount = static_cast<std::int64_t>(paid);
  QTrackGameEconomy event;
  event.Action = classes.Kingdom;
  event.SourceType = classes.Phylum;
  event.SourceId = classes.Class;
  event.Currency = Currency;
  event.Amount = amount;
  event.GameCurrencyCategory = ToText(GameEconomy);
  event.AggregateTotalStartingBalance = balance - amount;
  event.AggregateTotalEndingBalance = balance;
  switch (GameEconomy) {
    case EGameEconomy::Free:
      event.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Free;
      event.AggregatePaidStartingBalance = 0;
      event.AggregatePaidEndingBalance = 0;
      break;
    case EGameEconomy::Paid:
      event.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Paid;
      event.AggregatePaidStartingBalance = balance - amount;
      event.AggregatePaidEndingBalance = balance;
      break;
    case EGameEconomy::MixedSpend:
      // Free currency is spent only when no paid currency is left.
      event.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Mixed;
      event.PaidAmountIfMixedSpend = paid_amount;
      event.AggregatePaidStartingBalance = std::max<std::int64_t>(-paid_amount, 0);
      event.AggregatePaidEndingBalance = std::max<std::int64_t>(paid_amount, 0);
      break;
  }
  telemetry.Service.Log(event);
}

void LevelUp::Tell(const Telemetry& telemetry) const {
  telemetry.Service.Log(
      LevelCall{.Level = Core::Util::StringUtil::TryParseInvariant<int>(Level).value_or(-1)});
}

void FtueCompleted::Tell(const Telemetry& telemetry) const {
  CountAction(telemetry, "FTUEComplete");
}

void TutorialCompleted::Tell(const Telemetry& telemetry) const {
  CountAction(telemetry, "TutorialComplete", TutorialName);
}

void UserRegistered::Tell(const Telemetry& telemetry) const {
  CountAction(telemetry, "Registration", Snid.ToString());
}

void Count::Tell(const Telemetry& telemetry) const {
  telemetry.Service.LogCount(Counter, Value,
                             {.Kingdom = Part(Parameters, 0),
                              .Phylum = Part(Parameters, 1),
                              .Class = Part(Parameters, 2),
                              .Family = Part(Parameters, 3),
                              .Genus = Part(Parameters, 4)},
                             telemetry.SessionId);
}

void GameAction::Tell(const Telemetry& telemetry) const {
  telemetry.Service.LogCount("game_actions", Value,
                             {.Kingdom = Action,
                              .Phylum = Part(Parameters, 0),
                              .Class = Part(Parameters, 1),
                              .Family = Part(Parameters, 2),
                              .Genus = Part(Parameters, 3)},
                             telemetry.SessionId);
}

bool LocalNotification::IsComplete() const {
  if (TemplateName.empty() || NotificationId.empty()) return false;
  return State != EState::Scheduled ||
         (DeliveryTime && *DeliveryTime > Engine::Clock::Current().UtcNow());
}

void LocalNotification::Tell(const Telemetry& telemetry) const {
  constexpr auto Channel = "local_notif";
  const Taxonomy classes{.Kingdom = "game_client", .Family = TemplateName + '|' + NotificationId};
  if (State == EState::Clicked) {
    telemetry.Service.LogMessageClick(MessageClickCall{
        .Channel = Channel, .Overrides = {.Classes = classes}, .ClickType1 = "click"});
    return;
  }
  MessageCall message{
      .Channel = Channel, .Overrides = {.Classes = classes}, .Status = "d:canceled"};
  if (State == EState::Scheduled) {
    message.Status = "c:scheduled";
    message.Time = DeliveryTime;
  }
  if (telemetry.Player) message.To.Accounts = {*telemetry.Player};
  telemetry.Service.LogMessage(std::move(message));
}

void PushNotificationClicked::Tell(const Telemetry& telemetry) const {
  telemetry.Service.Log(MessageClickSendKeyCall{.SendKey = SendKey, .ClickType1 = "click"});
}

void GameLanguage::Tell(const Telemetry& telemetry) const {
  using enum QTrackGameLocale::EPhylum;
  const std::string type = Type.empty() ? "game_ui_lang" : Type;
  telemetry.Service.Log(
      LanguageCall{.Language = Locale, .Classes = {.Kingdom = "game_locale"}, .IsChanged = true});
  telemetry.Service.LogCount("locale", 1, {.Kingdom = Locale, .Phylum = type});
  telemetry.Service.Log(QTrackGameLocale{
      .Kingdom = Locale, .Phylum = type == "game_ui_lang" ? GameUiLang : GameboardLang});
}

}  // namespace Qorvel::Metrics::Analytics
