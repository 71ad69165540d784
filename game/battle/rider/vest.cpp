/*
 * Hangs each plate on the rider's bone named in its linkName and registers its mesh for the damage
 * flash. Worn plates are no longer children of the vest, so Show has to switch them one by one
 * along with the vest itself.
 */
#include "game/battle/rider/vest.h"

#include "game/foundation/utility_objects.h"

COMPONENT(Vest, Equipment)

void Vest::Equip(const Ref<Object>& rider) {
    if (!rider) return;
    ListClear();
    for (const VestPart& part : m_vestParts) {
        if (!part.go) continue;
        if (const Ref<Object> attachPoint = Utility::FindChildByName(rider, part.linkName)) {
            part.go->SetParent(attachPoint, Keep::Local);
            Utility::Reset(part.go);
            part.go->SetLocalAngles({0, -90, 0});
        }
        // A plate whose bone isn't found stays where it is but still flashes.
        AddMesh(part.go->Get<MeshRenderer>());
    }
    Utility::SetDefaultColor(damageMaterial, damageEffectColor);
}

void Vest::UnEquip() {
    for (const VestPart& part : m_vestParts)
        if (part.go) part.go->SetParent(Host());
}

// The first plate stands for the whole vest; without it the result is the origin.
Vector3 Vest::GetPosition() const {
    return !m_vestParts.empty() && m_vestParts[0].go ? m_vestParts[0].go->Position() : Vector3(0);
}

void Vest::Refresh() {
    Show(true);
    Respawn();
}

void Vest::Show(bool on) {
    for (const VestPart& part : m_vestParts) Utility::SetActive(part.go, on);
    SetActive(on);
}
