/*
 * Passes calls on to another channel and reports logins and logouts to the tracking. Login,
 * LoginFrictionless and Logout go through Track, which reports a Submit, waits for the wrapped
 * operation and then reports how it ended. The outcome itself is returned unchanged, so callers
 * can use this channel in place of the wrapped one.
 */
#pragma once

#include <memory>
#include <string>
#include <utility>

#include "services/accounts/authentication_flow_tracking.h"
#include "services/accounts/login_channel_base.h"

namespace Qorvel::Authentication {

/// Wraps another channel and counts the start and the end of its operations.
class LoginChannelTracked final : public LoginChannelBase {
 public:
  LoginChannelTracked(std::shared_ptr<LoginChannelBase> channel,
                      std::shared_ptr<AuthenticationFlowTracking> tracking)
      : _channel(std::move(channel)), _tracking(std::move(tracking)) {}

  Method AuthenticationMethod() const override { return _channel->AuthenticationMethod(); }
  bool SupportsFrictionless() const override { return _channel->SupportsFrictionless(); }
  Engine::Task<bool> IsAuthenticated() override { return _channel->IsAuthenticated(); }

  Engine::Task<Credentials> Login() override {
    return Track(TrackFlowState::Connect, &LoginChannelBase::Login);
  }
  Engine::Task<Credentials> LoginFrictionless() override {
    return Track(TrackFlowState::ConnectFrictionless, &LoginChannelBase::LoginFrictionless);
  }
  Engine::Task<Core::Util::Result<LoginChannelErrorInfo>> Logout() override {
    return Track(TrackFlowState::Logout, &LoginChannelBase::Logout);
  }

 private:
  // The outcome type follows from the operation, so one template serves both the logins and the
  // logout. Calling through the pointer to the base method still reaches the wrapped channel's
  // override.
  template <class Outcome>
  Engine::Task<Outcome> Track(TrackFlowState state,
                              Engine::Task<Outcome> (LoginChannelBase::*operation)()) {
    // These copies live as long as the coroutine. After the wait nothing touches this object, so
    // it may be destroyed while the operation is still running.
    const auto channel = _channel;
    const auto tracking = _tracking;
    const Method method = AuthenticationMethod();
    tracking->FlowStep(method, state, TrackPromptAction::Submit);
    // Relies on the promise that channel tasks never fail: an exception here would leave the
    // Submit without a matching end.
    Outcome outcome = co_await (channel.get()->*operation)();
    if (outcome.IsSuccessful()) {
      tracking->FlowStep(method, state, TrackPromptAction::Success);
    } else if (outcome.ErrorValue().LoginChannelFailure == LoginChannelFailure::Canceled) {
      // A cancel is counted under Connect whatever the operation was. A frictionless login without
      // a session thus gives a Submit for ConnectFrictionless and a Cancel for Connect.
      tracking->FlowStep(method, TrackFlowState::Connect, TrackPromptAction::Cancel);
    } else {
      tracking->FlowStep(method, state, TrackPromptAction::Fail, outcome.ErrorValue().ToString());
    }
    co_return outcome;
  }

  const std::shared_ptr<LoginChannelBase> _channel;
  const std::shared_ptr<AuthenticationFlowTracking> _tracking;
};

}  // namespace Qorvel::Authentication
