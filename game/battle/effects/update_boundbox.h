// Grows and shrinks with the vehicle below `root`, such as a shadow.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class UpdateBoundbox : public MonoBehaviourObject {
public:
    Ref<Object> root;
    float interval = 0.1f, value = 1;     // seconds between two looks; the scale for a unit of the vehicle
    bool x = false, y = false, z = true;  // the axes that follow it
    FIELDS(root, interval, value, x, y, z)

protected:
    void OnWake() override;
    void OnLate() override;

private:
    void Measure();
    Vector3 m_rest, m_wanted;
    float m_timer = 0;
};
