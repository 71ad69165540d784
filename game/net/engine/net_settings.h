// A build's settings for connecting to its servers. The keys only obscure the traffic; security doesn't depend on them.
#pragma once
#include "game/net/engine/namespaces.h"
#include "io/cipher.h"
#include "io/settings.h"

namespace NORQ::Engine::NetworkCommon {

struct NetSettings {
    std::string checkAddress;                // HTTPS address; the answer names the lobby server and downloads
    std::string checkKey;                    // 16 characters
    KeyGroup group256, group512, group1024;  // Diffie-Hellman parameters, the same as the servers'
    FIELDS(checkAddress, checkKey, group256, group512, group1024)
};

}  // namespace NORQ::Engine::NetworkCommon
