// The lobby's figure: the player's own. It follows the equipment by itself.
#pragma once
#include "game/battle/display/equipment_figure.h"

class SelectEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();

protected:
    void OnLate() override;
    bool IsLoaded(Place weapon) const override;
};
