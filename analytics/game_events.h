#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/values/snid.h"
#include "engine/runtime/clock.h"
#include "telemetry/batched_track_service.h"

/// What games tell analytics of their players:
///
///     analytics.Log(LevelUp{.Level = "5"});
///
/// Each kind says whether it is complete, and what telemetry gets to know of it.
namespace Qorvel::Metrics::Analytics {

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
  std::string TransactionId;
  /// As "EUR".
  std::string LocalCurrency;
  double PriceInLocalCurrency = 0;
  std::string GameCurrency;
  double AmountOfGameCurrencyPurchased = 0;
  double PriceInUsd = 0;

  bool IsComplete() const;
  void Tell(const Telemetry& telemetry) const;
};

/// Players have got or spent some of the game's own currency.
struct GameEconomyAction {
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

  bool IsComplete() const;
  void Tell(const Telemetry& telemetry) const;
};

struct LevelUp {
  std::string Level;

  bool IsComplete() const { return !Level.empty(); }
  void Tell(const Telemetry& telemetry) const;
};

/// The player has seen all that new players are shown.
struct FtueCompleted {
  void Tell(const Telemetry& telemetry) const;
};

struct TutorialCompleted {
  std::string TutorialName;

  void Tell(const Telemetry& telemetry) const;
};

struct UserRegistered : AlwaysTold {
  Core::Util::Snid Snid;

  void Tell(const Telemetry& telemetry) const;
};

/// Up to five parameters classify a count, from the broadest on.
struct Count {
  std::string Counter;
  int Value = 1;
  std::vector<std::string> Parameters;

  bool IsComplete() const { return !Counter.empty(); }
  void Tell(const Telemetry& telemetry) const;
};

/// Up to four parameters count.
struct GameAction {
  std::string Action;
  int Value = 1;
  std::vector<std::string> Parameters;

  bool IsComplete() const { return !Action.empty(); }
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

  bool IsComplete() const;
  void Tell(const Telemetry& telemetry) const;
};

struct PushNotificationClicked {
  std::string SendKey;

  bool IsComplete() const { return !SendKey.empty(); }
  void Tell(const Telemetry& telemetry) const;
};

struct GameLanguage {
  std::string Locale;
  /// What the language is used for, if not for the game's texts: the letters on the board, say.
  std::string Type{};

  bool IsComplete() const { return !Locale.empty(); }
  void Tell(const Telemetry& telemetry) const;
};

}  // namespace Qorvel::Metrics::Analytics
