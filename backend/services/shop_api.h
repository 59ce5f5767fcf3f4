#pragma once

#include <atomic>
#include <optional>
#include <string>
#include <vector>

#include "backend/services/identity_api.h"
#include "backend/services/receipts.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// The shop: what can be bought for money, and what was.
class ShopApi {
 public:
  ShopApi(World& world, IdentityApi& identity) : _world(world), _identity(identity) {}

  void AddTo(Router& router);

  /// The commands "simulator on" and "simulator off". False for any other.
  bool Steer(const std::vector<std::string>& words);

  /// Whether purchases count for which nobody pays.
  bool HasSimulator() const { return _has_simulator; }

  /// With this key the receipts of a request are checked. Strangers get none, since nobody will
  /// need theirs.
  std::string StoreKeyFor(const WebCall& call) const;

 private:
  /// What the client says that it has bought, and what the store says of it.
  struct CheckedClaim {
    PurchaseClaim Claim;
    /// None when nothing proves the purchase.
    std::optional<Receipt> Proof;
  };

  /// Notes which product the client is about to buy. The purchase itself only names this request.
  Engine::HttpResponse Prepare(const WebCall& call, int player);
  std::optional<CheckedClaim> Check(const WebCall& call) const;
  /// Books for the payer what the receipt proves, once: later, the answer is the same. For the
  /// payer's own game, it is the "transaction". Any other game is told what is "elsewhere", and
  /// whose it is: it can let the store forget the purchase, which sells no other one before, and
  /// show the goods when the payer is back. `/transactions` books for whoever asks,
  /// `/transactions/for/PAYER` for the account that games call so.
  Engine::HttpResponse Deliver(const std::optional<CheckedClaim>& checked, int player,
                               const std::string& payer_name = "");
  /// None when there is no such account.
  std::optional<int> FindPayer(const std::string& name);
  Engine::HttpResponse History(const WebCall& call, int player);
  /// Gives the player what was bought with receipts from another installation of the game.
  Engine::HttpResponse Restore(const std::optional<std::vector<Receipt>>& receipts, int player);

  World& _world;
  IdentityApi& _identity;
  std::atomic<bool> _has_simulator = false;
};

}  // namespace Glintara::Servers
