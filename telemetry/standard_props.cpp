/*
 * Appends the sender's identity, as text, to members that are already serialized. `Write` reads
 * the session once, lets the type choose the keys and their order, and ends with the launch id if
 * there is one. Each addition begins with a comma, so the given text must already hold a member.
 */
#include "telemetry/standard_props.h"

#include "core/text/text.h"

namespace Qorvel::Qdk::Services::Track {

using Core::ToText;
using Core::Util::Snid;

namespace {

/// Appends to the members of a JSON object.
class Members {
 public:
  explicit Members(std::string& json) : _json(json) {}

  // Writes the text as it is, without escaping, so it must hold no quote or backslash. The values
  // passed here are ids.
  void Add(std::string_view key, std::string_view text) {
    _json += Core::Format(R"(,"{0}":"{1}")", key, text);
  }
  void AddNetwork(Snid network) { Add("overrideSnid", ToText(network.Value())); }
  /// The account, and the network that it has signed in with. `side` is "from" or "target".
  void AddAccount(std::string_view side, const Common::ServiceSession& session) {
    // Unlike `Add`, writes the values as bare numbers. With "from", the keys are "fromPrimarySn"
    // and "fromPrimaryQid".
    _json += Core::Format(R"(,"{0}PrimarySn":{1},"{0}PrimaryQid":{2})", side, session.Snid.Value(),
                          session.Qid.Value());
  }

 private:
  std::string& _json;
};

}  // namespace

bool StandardProps::Write(std::string& members, std::string_view type) const {
  const auto session = _client->Session();
  if (!session) return false;
  const bool has_player = session->HasPlayerId();
  const std::string player = session->PlayerId.ToString();
  const std::string account = session->Qid.ToString();
  const std::string client = ToText(int{_device_info->ClientId()});

  Members all(members);
  if (type == "message") {
    // The player's id goes under "qid" when there is one; otherwise the account's id takes its
    // place.
    all.Add("qid", has_player ? player : account);
    all.Add("clientId", client);
    all.AddNetwork(Snid::Qorvel);
    all.AddAccount("from", *session);
  } else if (type == "messageClick") {
    all.AddNetwork(Snid::Qorvel);
    all.Add("qid", has_player ? player : account);
    all.Add("clientId", client);
    all.AddAccount("target", *session);
  } else if (type == "messageSendKey") {
    all.Add("clientId", client);
    all.AddAccount("from", *session);
    all.AddNetwork(Snid::Qorvel);
  } else if (type == "sendKey") {
    all.Add("qid", has_player ? player : account);
    all.Add("clientId", client);
  } else {
    // Reached by an empty type, by "messageClickSendKey" and by unknown types. `Draft4` names the
    // account with its own network; the other strategies need a player id.
    if (_strategy == StandardPropsStrategy::Draft4) {
      all.AddNetwork(session->Snid);
      all.Add("qid", account);
    } else {
      // Nothing has been appended yet, so the members are unchanged when this fails.
      if (!has_player) return false;
      all.AddNetwork(_strategy == StandardPropsStrategy::Qis ? Snid::QisGameAccount : Snid::Qorvel);
      all.Add("playerId", player);
    }
    all.Add("clientId", client);
    if (type == "messageClickSendKey") all.AddAccount("target", *session);
  }
  // A missing launch id is no failure; the member is just left out.
  if (const auto id = _app_load_ids->Current()) all.Add("appLoadId", ToText(*id));
  return true;
}

}  // namespace Qorvel::Qdk::Services::Track
