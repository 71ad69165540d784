// The model of a player on the result screen: the local player's, or the one with the given equipment.
#pragma once
#include "game/battle/display/equipment_figure.h"

class IngameResultEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();
    void Initialize(const std::vector<CBattleEquipInfo>& equips);

protected:
    bool IsLoaded(Place weapon) const override { return weapon != WEAPON2; }  // the rider holds the first weapon
};
