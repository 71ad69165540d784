// Scales its object, such as a shadow, with the size of the vehicle below `root`. Not used yet.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class UpdateBoundbox : public MonoBehaviourObject {
public:
    Ref<Object> root;
    float interval = 0.1f, value = 1;     // seconds between measurements; scale per unit of the vehicle's size
    bool x = false, y = false, z = true;  // the axes to scale
    FIELDS(root, interval, value, x, y, z)

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    void MeasureVehicle();
    Vector3 m_initialScale, m_targetScale;
    float m_timer = 0;
};
