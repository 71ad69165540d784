// Shows who killed the local player, and with which weapon.
#pragma once
#include <vector>

#include "ui/label.h"
#include "ui/sprite.h"

class NetworkPlayer;

class UIKillCamInfo : public Component {
public:
    struct Slot {
        Ref<Picture> icon;
        Maybe<Sprite> grade;
        Ref<Object> mark;  // highlights the weapon that killed the player
        FIELDS(icon, grade, mark)
    };
    Maybe<Label> LabelUserEquip, labelWeapon;
    std::vector<Slot> ListSlots;  // first weapon, second weapon, thrown weapon
    FIELDS(LabelUserEquip, labelWeapon, ListSlots)
    void Play(NetworkPlayer& killer, int32_t weapon = 0);
    void Stop();
};
