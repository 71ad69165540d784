/*
 * Fits a skinned mesh to a rider and later hides, shows or destroys it. Equip needs
 * `skinMeshObject`, which FindSkinnedMesh can fill in from the shown objects below this one.
 * UnEquip and Delete only hide the mesh, so Refresh can bring it back.
 */
#include "game/battle/rider/armor.h"

#include "core/bundle_rules.h"
#include "core/flag.h"
#include "game/battle/rider/character_object.h"
#include "game/foundation/utility_objects.h"

COMPONENT(Armor, Equipment)
FOR_BUNDLES(Armor)

void Armor::Equip(const Ref<Object>& rider) {
    if (!skinMeshObject || !rider) return;
    ListClear();
    Utility::RegenBoneSetting(skinMeshObject, rider, "Armor");
    const Ref<CharacterObject> wearer = rider->Get<CharacterObject>();
    m_trans = wearer ? wearer->BodyObject : rider;
    Host()->SetParent(rider, Keep::Local);
    SetActive(true);
    // Runs over a copy, since destroying a child may change the list being read. It comes after
    // the mesh has been attached to the rider, so that only leftovers are destroyed.
    for (const Ref<Object>& child : std::vector<Ref<Object>>(Host()->Children().begin(), Host()->Children().end()))
        child->Destroy();
    AddMesh(skinMeshObject->Get<SkinnedRenderer>());
    Utility::SetDefaultColor(damageMaterial, damageEffectColor);
}

void Armor::UnEquip() { Utility::SetActive(skinMeshObject, false); }
void Armor::Delete() { Utility::SetActive(skinMeshObject, false); }

void Armor::ImmediateDestroy() {
    // The mesh is no longer below this object after Equip, so it has to be destroyed separately.
    if (skinMeshObject) skinMeshObject->Destroy();
    Host()->Destroy();
}

Vector3 Armor::GetPosition() const { return m_trans ? m_trans->Position() : Vector3(0); }

void Armor::Refresh() {
    Utility::SetActive(skinMeshObject, true);
    Respawn();
}

void Armor::FindSkinnedMesh() {
    const Ref<SkinnedRenderer> skin = Host()->Below<SkinnedRenderer>(ONLY_SHOWN);
    if (skin) skinMeshObject = skin->Host();
}
