// The figure on the result screen: somebody who took part in the battle, or the player himself.
#pragma once
#include "game/battle/display/equipment_figure.h"

class IngameResultEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();
    void Initialize(const std::vector<CBattleEquipInfo>& equips);

protected:
    bool IsLoaded(Place weapon) const override { return weapon != WEAPON2; }  // he holds the first one
};
