/*
 * Joins one backend to both ways of reaching it, HTTP and wire, within the process.
 */
#include "app/inner_servers.h"

#include "backend/servers/direct_http.h"
#include "backend/servers/wire_transport.h"
#include "backend/settings/client_settings.h"
#include "engine/storage/folders.h"

namespace Glintara {

InnerServers::InnerServers(Engine::Clock& clock, const Servers::BackendOptions& options)
    : _backend(clock, _chance, options),
      _connections{std::make_shared<Servers::DirectHttp>(_backend),
                   std::make_shared<Servers::WireTransports>(_backend)} {}

std::string InnerServers::Settings() {
  // Written first, so that the keys are in the folder when its settings are read.
  _backend.WriteStoreKeys(Engine::DataFolder());
  return Servers::ClientSettings::Text(Engine::DataFolder());
}

}  // namespace Glintara
