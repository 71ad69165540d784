// What a build must know to speak to its servers. The keys hide the traffic a little; nothing rests on them.
#pragma once
#include "io/cipher.h"
#include "io/settings.h"

namespace NORQ::Engine::NetworkCommon {

struct NetSettings {
    std::string checkAddress;                // of the resource check; https
    std::string checkKey;                    // 16 characters
    KeyGroup group256, group512, group1024;  // those of the servers
    FIELDS(checkAddress, checkKey, group256, group512, group1024)
};

}  // namespace NORQ::Engine::NetworkCommon
using namespace NORQ::Engine::NetworkCommon;
