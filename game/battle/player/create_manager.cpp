#include "game/battle/player/create_manager.h"

COMPONENT(CreateManager, Component)

Ref<NetworkPlayer> CreateManager::CreatePlayer(std::shared_ptr<DesignInfo>) { return {}; }
