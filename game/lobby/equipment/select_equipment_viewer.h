// The player's character in the lobby. It updates itself when the equipment changes.
#pragma once
#include "game/battle/display/equipment_figure.h"

class SelectEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();
    static float ScaleOf(int32_t vehicle);  // smaller for tall vehicles, to keep their riders in view

protected:
    void OnLateFrame() override;
    bool ShouldLoad(Place weapon) const override;
};
