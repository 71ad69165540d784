/*
 * Equips a rider with armor: the mesh is set up for the rider, then this object moves under the
 * rider.
 */
#include "game/battle/armor.h"

#include "game/foundation/utility_objects.h"

COMPONENT(Armor, MonoBehaviourObject)
COMPONENT(Helm, MonoBehaviourObject)

void Armor::Equip(const Ref<Object>& rider) {
    if (!skinMeshObject || !rider) return;
    m_trans = Utility::RegenBoneSetting(skinMeshObject, rider, "Armor");
    Host()->SetParent(rider, Keep::Local);
    SetActive(true);
    // The loop runs over a copy of the list, so destroying children can't disturb it.
    for (const Ref<Object>& rest : std::vector<Ref<Object>>(Host()->Children().begin(), Host()->Children().end()))
        rest->Destroy();
}

void Armor::ImmediateDestroy() {
    if (skinMeshObject) skinMeshObject->Destroy();
    Host()->Destroy();
}
