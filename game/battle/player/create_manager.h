// Builds participants: vehicle, rider, what he wears and holds, each from its bundle.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "game/foundation/mono_singleton.h"

class NetworkPlayer;
struct DesignInfo;

class CreateManager : public MonoSingleton<CreateManager> {
public:
    std::vector<std::string> layerName;  // of the local player, his mates, the enemies
    FIELDS(layerName)

    // Ends once rider and vehicle stand; the rest comes later. GetPlayer gives who was built.
    Routine Create(std::shared_ptr<DesignInfo> /*design*/, bool /*isShown*/, bool /*isAsync*/) { co_return; }
    static Ref<NetworkPlayer> GetPlayer(const DesignInfo&) { return {}; }
    Ref<NetworkPlayer> CreatePlayer(std::shared_ptr<DesignInfo> design);
};
