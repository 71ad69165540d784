// Creates a participant without models. The caller adds what it needs, and then adds the participant to the battle.
#pragma once
#include <string>

#include "game/battle/player/network_player.h"

inline Ref<NetworkPlayer> CreateBareParticipant(int64_t pid, const std::string& name, CommonDefine::Team team,
                                                Vector3 at = {}) {
    const Ref<Object> object = Object::Create(name);
    object->SetPosition(at);
    const Ref<NetworkPlayer> player = object->Add<NetworkPlayer>();
    player->ID = pid;
    player->Name = name;
    player->Team = team;
    player->RealTeam = team == CommonDefine::Team::ENEMY ? ETeam::B : ETeam::A;
    return player;
}
