// The player's character in the lobby. It updates itself when the equipment changes.
#pragma once
#include "game/battle/display/equipment_figure.h"

class SelectEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();

protected:
    void OnLateFrame() override;
    bool ShouldLoad(Place weapon) const override;
};
