/*
 * Measures a vehicle at intervals and moves this object's scale a little towards the result in
 * each frame, so that new measurements don't show as jumps.
 */
#include "game/battle/effects/update_boundbox.h"

#include "game/battle/vehicle/vehicle_object.h"
#include "game/foundation/utility_shapes.h"

COMPONENT(UpdateBoundbox, MonoBehaviourObject)

void UpdateBoundbox::OnWake() { m_initialScale = m_targetScale = Host()->LocalScale(); }

void UpdateBoundbox::MeasureVehicle() {
    const Ref<VehicleObject> vehicle = root ? root->Below<VehicleObject>() : nullptr;
    if (!vehicle) return;
    const Vector3 size = Utility::MakeBounds(vehicle->DamageRenderer).size * value;
    m_targetScale = {x ? size.x : m_initialScale.x, y ? size.y : m_initialScale.y, z ? size.z : m_initialScale.z};
}

void UpdateBoundbox::OnLateFrame() {
    m_timer += WorldClock().delta;
    if (m_timer >= interval) {
        // Keeps the remainder, so a long frame causes one measurement: 0.25 at an interval of 0.1
        // leaves 0.05.
        m_timer = interval > 0 ? std::fmod(m_timer, interval) : 0;
        MeasureVehicle();
    }
    Host()->SetLocalScale(Lerp(Host()->LocalScale(), m_targetScale, WorldClock().delta * 0.5f));
}
