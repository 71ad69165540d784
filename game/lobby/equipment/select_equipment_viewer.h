// The player's character in the lobby. It updates itself when the equipment changes.
#pragma once
#include "game/battle/display/equipment_figure.h"

class SelectEquipmentViewer : public EquipmentFigure {
public:
    Ref<Object> vehicleEffects;  // its shadow, and dust from its wheels
    FIELDS(vehicleEffects)

    void Initialize();

protected:
    void OnLateFrame() override;
    bool ShouldLoad(Place weapon) const override;
};
