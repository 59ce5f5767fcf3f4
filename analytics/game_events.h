#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/results/multi_preconditions.h"
#include "core/values/snid.h"
#include "engine/runtime/clock.h"
#include "telemetry/batched_track_service.h"

/// What games tell analytics of their players:
///
///     analytics.Log(LevelUp{.Level = "5"});
///
/// Each kind checks whether it is complete, and says what telemetry gets to know of it. Failed
/// checks name it as an `Operation`. A new kind also takes a place among the hooks of
/// `AnalyticsHooks`.
namespace Qorvel::Metrics::Analytics {

using Core::ErrorHandling::MultiPreconditions;
using Qdk::Services::Track::BatchedTrackService;

/// Where events go, and what they may need on the way.
struct Telemetry {
  BatchedTrackService& Service;
  std::string SessionId;
  /// The signed-in player, if there is one.
  std::optional<Qdk::Services::Common::Qid> Player;
};

/// Listeners may keep telemetry from hearing of an event, unless it is one of these.
struct AlwaysTold {};

/// Somebody has paid real money for the game's own.
struct SuccessfulPurchase : AlwaysTold {
  static constexpr const char* Operation() { return "OnSuccessfulPurchase"; }
  std::string TransactionId;
  /// As "EUR".
  std::string LocalCurrency;
  double PriceInLocalCurrency = 0;
  std::string GameCurrency;
  double AmountOfGameCurrencyPurchased = 0;
  double PriceInUsd = 0;

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

/// Players have got or spent some of the game's own currency.
struct GameEconomyAction {
  static constexpr const char* Operation() { return "OnGameEconomyAction"; }
  enum class EGameEconomy { Free, Paid, MixedSpend };
  std::string Currency;
  /// For what: "shop/boosters/ice@summer". At most four steps count, and "@" names a feature.
  std::string CategoryAndFeaturePath;
  EGameEconomy GameEconomy{};
  /// Less than 0 when it was spent.
  double Amount = 0;
  double BalanceAfter = 0;
  /// For `MixedSpend` alone, and always then.
  std::optional<double> PaidAmountIfMixedSpend{};

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

struct LevelUp {
  static constexpr const char* Operation() { return "OnLevelUp"; }
  std::string Level;

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

/// The player has seen all that new players are shown.
struct FtueCompleted {
  static constexpr const char* Operation() { return "OnFtueCompleted"; }
  void Tell(const Telemetry& telemetry) const;
};

struct TutorialCompleted {
  static constexpr const char* Operation() { return "OnTutorialCompleted"; }
  std::string TutorialName;

  void Tell(const Telemetry& telemetry) const;
};

struct UserRegistered : AlwaysTold {
  static constexpr const char* Operation() { return "OnUserRegistered"; }
  Core::Util::Snid Snid;

  void Tell(const Telemetry& telemetry) const;
};

/// Up to five parameters classify a count, from the broadest on.
struct Count {
  static constexpr const char* Operation() { return "Count"; }
  std::string Counter;
  int Value = 1;
  std::vector<std::string> Parameters{};

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

/// Up to four parameters count.
struct GameAction {
  static constexpr const char* Operation() { return "OnGameAction"; }
  std::string Action;
  int Value = 1;
  std::vector<std::string> Parameters{};

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

/// A notification that the game itself shows later.
struct LocalNotification {
  enum class EState { Scheduled, Canceled, Clicked };
  EState State{};
  std::string TemplateName;
  std::string NotificationId;
  /// Only for a notification that is scheduled.
  std::optional<Engine::UtcTime> DeliveryTime;

  const char* Operation() const;
  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

struct PushNotificationClicked {
  static constexpr const char* Operation() { return "OnPushNotificationClicked"; }
  std::string SendKey;

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

struct GameLanguage {
  static constexpr const char* Operation() { return "OnSetGameLanguage"; }
  std::string Locale;
  /// What the language is used for, if not for the game's texts: the letters on the board, say.
  std::string Type{};

  void Check(MultiPreconditions& checks) const;
  void Tell(const Telemetry& telemetry) const;
};

}  // namespace Qorvel::Metrics::Analytics
