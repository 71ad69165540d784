// Who killed the player, and with what.
#pragma once
#include "world/component.h"

class NetworkPlayer;

class UIKillCamInfo : public Component {
public:
    void Play(NetworkPlayer& killer);
    void Stop();
};
