// Who has killed the player, and with what.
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
        FIELDS(icon, grade)
    };
    Maybe<Label> LabelUserEquip;
    std::vector<Slot> ListSlots;  // first weapon, second weapon, thrown weapon
    FIELDS(LabelUserEquip, ListSlots)
    void Play(NetworkPlayer& killer);
    void Stop();
};
