/*
 * Turns the game's events into calls of the batched telemetry service. Plain events become counts,
 * and the user's link to the device becomes an association, which needs a signed-in account. A
 * periodic scheduler calls Ping through a subscription made in the constructor, but pings begin
 * just when StartPingLog is called.
 */
#include "framework/adapters/track_system.h"

#include <algorithm>

namespace Qtr::Tracking {

using Qorvel::Core::Util::Snid;
using Qorvel::Qdk::Services::Common::Qid;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Qorvel::Qdk::Services::Track::AssociateCall;

namespace {

/// The network that the player has signed in with.
Snid NetworkOf(const Qorvel::Authentication::AccountDetails& account) {
  // An account can have several methods, and the first match wins: Facebook before Apple, anything
  // else counts as anonymous. With {SignInWithApple, Facebook} the result is Facebook, whatever
  // the order in the list.
  const auto& methods = account.QisToken.AuthenticationContexts;
  const auto has = [&](auto method) { return std::ranges::find(methods, method) != methods.end(); };
  if (has(AuthenticationMethod::Facebook)) return Snid::Facebook;
  return has(AuthenticationMethod::SignInWithApple) ? Snid::SignInWithApple : Snid::Anonymous;
}

}  // namespace

// The subscription is made from `_pings`, so `_pings` has to be initialized first. Its callback
// captures `this`, so the object must stay where it was built.
TrackSystem::TrackSystem(std::string build_number, std::function<std::string()> session_id,
                         std::shared_ptr<Qorvel::Qdk::Services::Track::BatchedTrackService> service,
                         std::shared_ptr<Qorvel::Authentication::AuthenticationFlow> accounts,
                         std::shared_ptr<Qorvel::Core::Util::IHeartBeat> heart_beat,
                         std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device_info)
    : _build_number(std::move(build_number)),
      _session_id(std::move(session_id)),
      _service(std::move(service)),
      _accounts(std::move(accounts)),
      _device_info(std::move(device_info)),
      _pings(std::move(heart_beat), PingInterval),
      _on_ping(_pings.OnUpdate([this] { Ping(); })) {}

void TrackSystem::Track(const AnalyticsEvent& event) {
  // The five levels go by position, so their order has to match the fields of the service's step.
  _service->LogCount(event.Counter, event.Value,
                     {event.Kingdom, event.Phylum, event.Class, event.Family, event.Genus},
                     event.Attribute);
}

void TrackSystem::LogAssociate(std::int64_t user_id) {
  const auto& account = _accounts->Account();
  // Without an account there is neither a player id nor a network to report, so nothing is sent.
  if (!account) return;
  const std::string device = _device_info->DeviceUniqueIdentifier();
  _service->Log(AssociateCall{.Attribute = "snuid_device_mapping",
                              .Value1 = device,
                              .Value2 = NetworkOf(*account).Value(),
                              .Value3 = user_id,
                              .Value4 = device,
                              .Qid = Qid(account->GameAccount.PlayerId.Value())});
}

void TrackSystem::StartPingLog() {
  // Stopping first lets a repeated call begin one new interval instead of relying on the state of
  // the old one. The game can thus call this at each login.
  _pings.Stop();
  _pings.Start();
}

void TrackSystem::Ping() {
  // The session is asked for at each ping, so a ping carries the session of that moment and not
  // the one at the start.
  _service->LogCount("ping", 1,
                     {.Kingdom = _build_number,
                      .Phylum = _device_info->DeviceUniqueIdentifier(),
                      .Family = SessionId()});
}

}  // namespace Qtr::Tracking
