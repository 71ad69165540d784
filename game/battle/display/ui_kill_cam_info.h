// Shows who killed the local player, and the killer's weapons.
#pragma once
#include <vector>

#include "game/kit/ui_reward_total_slot.h"

class NetworkPlayer;

class UIKillCamInfo : public Component {
public:
    Maybe<Label> LabelUserEquip;
    std::vector<Ref<UIRewardTotalSlot>> ListSlots;  // first weapon, second weapon, thrown weapon
    FIELDS(LabelUserEquip, ListSlots)
    void Play(NetworkPlayer& killer);
    void Stop();
};
