// The lobby's figure: the player's own. It follows the equipment by itself.
#pragma once
#include "game/battle/display/equipment_figure.h"

class SelectEquipmentViewer : public EquipmentFigure {
public:
    void Initialize();
    static float ScaleOf(int32_t vehicle);  // the riders of tall ones would stick out above

protected:
    void OnLate() override;
    bool IsLoaded(Place weapon) const override;
};
