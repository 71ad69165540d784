/*
 * Makes a set of meshes flash by swapping their materials and putting the saved ones back. AddMesh
 * and SaveMaterials record whatever a mesh wears at that moment, so call them while no flash is
 * showing.
 */
#include "game/battle/rider/equipment.h"

COMPONENT(Equipment, MonoBehaviourObject)

void Equipment::AddMesh(const Ref<Renderer>& mesh) {
    if (mesh) m_meshList.push_back({mesh, mesh->materials});
}

void Equipment::SaveMaterials() {
    for (Part& part : m_meshList)
        if (part.mesh) part.materials = part.mesh->materials;
}

void Equipment::Respawn() {
    Stop("CoDamage");
    for (const Part& part : m_meshList)
        if (part.mesh) part.mesh->materials = part.materials;
}

void Equipment::PlayDamageRender() {
    // Ends a flash in progress, so that a second hit starts a full new one from the normal
    // materials.
    Respawn();
    if (damageMaterial && _activeInHierarchy()) Start("CoDamage", CoDamage());
}

Routine Equipment::CoDamage() {
    // With the defaults, one round takes 0.12 seconds: 0.06 of flash and 0.06 of pause.
    for (int32_t i = 0; i < damageEffectCount; ++i) {
        for (const Part& part : m_meshList)
            if (part.mesh) part.mesh->materials.assign(part.materials.size(), damageMaterial);
        co_await Seconds(damageEffectLifeTime);
        for (const Part& part : m_meshList)
            if (part.mesh) part.mesh->materials = part.materials;
        co_await Seconds(damageEffectLifeTime);
    }
}
