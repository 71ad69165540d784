// Shows the model of a player on the result screen: with the local player's equipment or the given one.
#pragma once
#include "game/battle/display/equipment_figure.h"

class IngameResultEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();
    void Initialize(const std::vector<CBattleEquipInfo>& equips);

protected:
    bool ShouldLoad(Place weapon) const override { return weapon != WEAPON2; }  // the rider holds WEAPON1 instead
};
