/*
 * Checks what a game tells of its player and translates it into the calls of telemetry. Check()
 * adds its complaints to the list it is given instead of throwing, so one call can name several
 * mistakes. Tell() doesn't repeat the checks: its conversions to whole numbers rely on the ranges
 * that Check() has ensured. The helpers at the top serve both, above all ReadPath, which is run
 * once for its complaints and once for its result.
 */
#include "analytics/game_events.h"

#include <algorithm>
#include <array>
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

// Codes take four characters each with their blank, so a real one starts at a multiple of 4: "AFN"
// is found at 4, while "D A" is found at 2 and refused. The blank at the end of each line of the
// list is needed, or all codes behind it would shift.
bool IsCurrency(std::string_view code) {
  const auto place = Currencies.find(code);
  return code.size() == 3 && place != std::string_view::npos && place % 4 == 0;
}

// Telemetry takes whole numbers.

void CheckAmount(MultiPreconditions& checks, double amount) {
  // The limit holds for both signs and keeps amounts where a double still has exact whole numbers
  // and a 64-bit integer has room. NaN fails the comparison and is refused too.
  checks.True(std::abs(amount) < 1e15, "'{0}' is no amount.", amount);
}

void CheckPrice(MultiPreconditions& checks, double price, std::string_view message) {
  // Stops here so that a price of -1 gets one complaint and not two.
  if (!checks.True(price > 0, message, price)) return;
  // SuccessfulPurchase::Tell casts prices to int, which is undefined for a number that doesn't
  // fit.
  checks.True(price <= std::numeric_limits<int>::max(), "'{0}' is no price.", price);
}

/// For events that are nothing without a text.
template <class Event>
void CheckText(MultiPreconditions& checks, const Event& event, const std::string& text,
               const char* name) {
  checks.NotNullOrEmpty(text, "{0}() has been called with an empty or null {1}.", event.Operation(),
                        name);
}

/// The text, or none when it is blank.
std::optional<std::string> Part(std::string_view text) {
  // The result is a copy, so it may outlive the text that the view points to.
  text = Engine::Trimmed(text);
  return text.empty() ? std::nullopt : std::optional<std::string>(text);
}

/// The text at this index, or none when it is missing or blank.
std::optional<std::string> Part(const std::vector<std::string>& texts, std::size_t index) {
  // Short lists are fine: the levels they don't reach stay unset.
  return index < texts.size() ? Part(texts[index]) : std::nullopt;
}

/// "shop/boosters@summer" names a category, and at most one feature.
Taxonomy ReadPath(std::string_view path, MultiPreconditions& checks) {
  constexpr auto None = std::string_view::npos;
  path = Engine::Trimmed(path);
  // Has to be asked before TakeUntil, which cuts the '@' off. From "shop/boosters@summer" it takes
  // "shop/boosters" and leaves "summer" in `path`.
  const bool has_feature = path.find('@') != None;
  std::string_view steps = Engine::TakeUntil(path, "@");
  // The chain ends at the first failure, so a path gets one complaint. The order matters:
  // "@summer" has no steps either, but is to be told about its feature. An '@' that is still in
  // `path` by now is a second one.
  const bool is_sound =
      checks.False(has_feature && steps.empty(),
                   "Category should be set, even if there is an @feature name.") &&
      checks.True(path.find('@') == None,
                  "Category can contain only at most one '@featureName'.") &&
      checks.NotNullOrEmpty(steps, "Non empty category should be provided.") &&
      checks.True(steps.find('\\') == None, "Category should be using '/' and not '\\'.");
  if (!is_sound) return {};
  Taxonomy classes;
  // Each turn takes one step off the front. "shop/boosters" fills Kingdom and Phylum and leaves
  // the other two unset; steps after the fourth aren't used.
  for (auto* level : {&classes.Kingdom, &classes.Phylum, &classes.Class, &classes.Family}) {
    *level = Part(Engine::TakeUntil(steps, "/"));
  }
  // "/boosters" gets this far, because its steps aren't empty as a whole, only the first one is.
  checks.NotNullStruct(classes.Kingdom, "Non empty top category should be provided.");
  // The '@' was cut off above and is put back, so the feature is sent as "@summer".
  if (has_feature) classes.Genus = '@' + std::string(path);
  return classes;
}

/// Counts an action of the player.
void CountAction(const Telemetry& telemetry, const char* action, std::string kingdom = {}) {
  telemetry.Service.LogCount("game_actions", 1, {.Kingdom = std::move(kingdom)}, action);
}

}  // namespace

void SuccessfulPurchase::Check(MultiPreconditions& checks) const {
  checks.NotNullOrEmpty(
      TransactionId,
      "Transaction info or transaction Id has not been set during OnSuccessfulPurchase() call.");
  // The comparison is exact, so "usd" is refused where "USD" passes.
  checks.True(IsCurrency(LocalCurrency),
              "Currency '{0}' is not correct during OnSuccessfulPurchase() call.", LocalCurrency);
  CheckPrice(checks, PriceInLocalCurrency, "Local currency price '{0}' must be strictly positive.");
  checks.NotNullOrEmpty(GameCurrency,
                        "Game currency has not been set during OnSuccessfulPurchase() call.");
  CheckPrice(checks, AmountOfGameCurrencyPurchased,
             "Amount of game currency '{0}' must be strictly positive.");
  CheckPrice(checks, PriceInUsd, "Product price '{0}' must be strictly positive.");
}

void SuccessfulPurchase::Tell(const Telemetry& telemetry) const {
  // The casts drop the fraction: a price of 4.99 is sent as 4. CheckPrice has made sure that both
  // numbers fit.
  telemetry.Service.Log(PaymentCall{.Amount1 = static_cast<int>(AmountOfGameCurrencyPurchased),
                                    .Currency1 = GameCurrency,
                                    .Provider = PaymentCall::EProvider::Android,
                                    .TransId = TransactionId,
                                    .Amount2 = static_cast<int>(PriceInLocalCurrency)});
}

void GameEconomyAction::Check(MultiPreconditions& checks) const {
  checks.True(BalanceAfter >= 0, "balanceAfter >= 0");
  checks.NotNullOrEmpty(Currency, "Currency can't be null or empty.");
  // Only a path that isn't empty is read, or the same mistake would be named twice. The result is
  // dropped, since only the complaints matter here.
  if (checks.NotNullOrEmpty(CategoryAndFeaturePath, "Category can't be null or empty.")) {
    ReadPath(CategoryAndFeaturePath, checks);
  }
  // The paid part is required for mixed spending and forbidden otherwise. Tell() relies on this
  // when it takes the value, if there is one, before looking at the kind.
  if (GameEconomy == EGameEconomy::MixedSpend) {
    checks.NotNullStruct(PaidAmountIfMixedSpend,
                         "paidAmountIfMixed should be set for GameEconomy.MixedSpend.");
  } else {
    checks.NullStruct(PaidAmountIfMixedSpend,
                      "paidAmountIfMixed can only be set for GameEconomy.MixedSpend.");
  }
  // A missing paid part stands in as 0, which passes.
  for (const double amount : {Amount, BalanceAfter, PaidAmountIfMixedSpend.value_or(0)}) {
    CheckAmount(checks, amount);
  }
}

void GameEconomyAction::Tell(const Telemetry& telemetry) const {
  // Only there because ReadPath needs it. Its complaints are ignored, as Check() has reported the
  // same ones.
  MultiPreconditions checked;
  const Taxonomy classes = ReadPath(CategoryAndFeaturePath, checked);
  const bool is_free = GameEconomy == EGameEconomy::Free;
  // The paid part as given for mixed spending, nothing for free currency, and the whole amount for
  // paid. With an Amount of -100 and -30 of it paid, Amount3 below becomes -70, the free part.
  const double paid = PaidAmountIfMixedSpend.value_or(is_free ? 0 : Amount);
  // The sign gives the direction: -100 of paid currency is "paid_spend", 5 of free currency
  // "free_credit". An amount of 0 counts as credit.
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

  // From here on fractions are cut off towards zero, so -12.7 becomes -12. CheckAmount keeps the
  // numbers within range.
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
  // Only the balance afterwards is known, so the one before is worked out: 400 left after -100
  // means 500 at the start.
  event.AggregateTotalStartingBalance = balance - amount;
  event.AggregateTotalEndingBalance = balance;
  switch (GameEconomy) {
    case EGameEconomy::Free:
      event.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Free;
      // All of this currency is free, so the paid share of the balance is 0 on both sides.
      event.AggregatePaidStartingBalance = 0;
      event.AggregatePaidEndingBalance = 0;
      break;
    case EGameEconomy::Paid:
      event.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Paid;
      // All of it is paid, so the paid balance is the total one.
      event.AggregatePaidStartingBalance = balance - amount;
      event.AggregatePaidEndingBalance = balance;
      break;
    case EGameEconomy::MixedSpend:
      // Free currency is spent only when no paid currency is left.
      event.CurrencyFlow = QTrackGameEconomy::ECurrencyFlow::Mixed;
      event.PaidAmountIfMixedSpend = paid_amount;
      // As the paid currency went first and ran out, what was spent of it is all there was: -30
      // gives 30 at the start and 0 at the end.
      event.AggregatePaidStartingBalance = std::max<std::int64_t>(-paid_amount, 0);
      event.AggregatePaidEndingBalance = std::max<std::int64_t>(paid_amount, 0);
      break;
  }
  telemetry.Service.Log(event);
}

void LevelUp::Check(MultiPreconditions& checks) const {
  CheckText(checks, *this, Level, "level");
}

void LevelUp::Tell(const Telemetry& telemetry) const {
  // Check() asks only for some text, so a level such as "boss" gets here. It isn't a number and is
  // sent as -1.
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

void Count::Check(MultiPreconditions& checks) const {
  CheckText(checks, *this, Counter, "counter");
}

void Count::Tell(const Telemetry& telemetry) const {
  // Parameters keep their positions: with "a", " " and "c", Phylum stays unset and "c" is still
  // the Class. Those after the fifth aren't sent.
  telemetry.Service.LogCount(Counter, Value,
                             {.Kingdom = Part(Parameters, 0),
                              .Phylum = Part(Parameters, 1),
                              .Class = Part(Parameters, 2),
                              .Family = Part(Parameters, 3),
                              .Genus = Part(Parameters, 4)},
                             telemetry.SessionId);
}

void GameAction::Check(MultiPreconditions& checks) const {
  CheckText(checks, *this, Action, "gameAction");
}

void GameAction::Tell(const Telemetry& telemetry) const {
  // The action itself takes the first level, so the parameters move down by one and only four of
  // them fit.
  telemetry.Service.LogCount("game_actions", Value,
                             {.Kingdom = Action,
                              .Phylum = Part(Parameters, 0),
                              .Class = Part(Parameters, 1),
                              .Family = Part(Parameters, 2),
                              .Genus = Part(Parameters, 3)},
                             telemetry.SessionId);
}

const char* LocalNotification::Operation() const {
  constexpr std::array Operations{"OnLocalNotificationScheduled", "OnLocalNotificationCanceled",
                                  "OnLocalNotificationClicked"};
  // The state is the index, so the names must stand in the order of EState.
  return Operations[static_cast<std::size_t>(State)];
}

void LocalNotification::Check(MultiPreconditions& checks) const {
  // One check covers both texts: without a template name it is given an empty text and fails,
  // otherwise the id decides.
  CheckText(checks, *this, TemplateName.empty() ? "" : NotificationId,
            "templateName or notificationId");
  // Only scheduling needs a time; canceled and clicked notifications may come without one.
  if (State != EState::Scheduled) return;
  // A missing time fails before it would be read. The time must be later than now, so one that is
  // equal is refused.
  checks.True(DeliveryTime && *DeliveryTime > Engine::Clock::Current().UtcNow(),
              "{0}() has been called with a deliveryTime not in the future or not UTC.",
              Operation());
}

void LocalNotification::Tell(const Telemetry& telemetry) const {
  constexpr auto Channel = "local_notif";
  // Both names share one level, as in "daily|7".
  const Taxonomy classes{.Kingdom = "game_client", .Family = TemplateName + '|' + NotificationId};
  if (State == EState::Clicked) {
    telemetry.Service.LogMessageClick(MessageClickCall{
        .Channel = Channel, .Overrides = {.Classes = classes}, .ClickType1 = "click"});
    return;
  }
  // Starts out as canceled, and scheduling then replaces the status and adds the time.
  MessageCall message{
      .Channel = Channel, .Overrides = {.Classes = classes}, .Status = "d:canceled"};
  if (State == EState::Scheduled) {
    message.Status = "c:scheduled";
    message.Time = DeliveryTime;
  }
  // Before a player is known, the message goes out without this account.
  if (telemetry.Player) message.To.Accounts = {*telemetry.Player};
  telemetry.Service.LogMessage(std::move(message));
}

void PushNotificationClicked::Check(MultiPreconditions& checks) const {
  CheckText(checks, *this, SendKey, "sendKey");
}

void PushNotificationClicked::Tell(const Telemetry& telemetry) const {
  telemetry.Service.Log(MessageClickSendKeyCall{.SendKey = SendKey, .ClickType1 = "click"});
}

void GameLanguage::Check(MultiPreconditions& checks) const {
  CheckText(checks, *this, Locale, "inGameLocale");
}

void GameLanguage::Tell(const Telemetry& telemetry) const {
  using enum QTrackGameLocale::EPhylum;
  // An empty type means the language of the user interface, and both calls below need the same
  // answer.
  const std::string type = Type.empty() ? "game_ui_lang" : Type;
  telemetry.Service.Log(
      LanguageCall{.Language = Locale, .Classes = {.Kingdom = "game_locale"}, .IsChanged = true});
  telemetry.Service.LogCount("locale", 1, {.Kingdom = Locale, .Phylum = type});
  // The event knows two kinds only, so a type other than "game_ui_lang" becomes GameboardLang
  // here. The count above still has its own text.
  telemetry.Service.Log(QTrackGameLocale{
      .Kingdom = Locale, .Phylum = type == "game_ui_lang" ? GameUiLang : GameboardLang});
}

}  // namespace Qorvel::Metrics::Analytics
