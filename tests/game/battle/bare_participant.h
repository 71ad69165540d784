// A participant without a model, not yet enrolled: a world adds what else it needs first.
#pragma once
#include <string>

#include "game/battle/player/network_player.h"

inline Ref<NetworkPlayer> BareParticipant(int64_t pid, const std::string& name, CommonDefine::Team team,
                                          Vector3 at = {}) {
    const Ref<Object> object = Object::Create(name);
    object->SetPosition(at);
    const Ref<NetworkPlayer> one = object->Add<NetworkPlayer>();
    one->ID = pid;
    one->Name = name;
    one->Team = team;
    one->RealTeam = team == CommonDefine::Team::ENEMY ? ETeam::B : ETeam::A;
    return one;
}
