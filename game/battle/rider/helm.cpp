/*
 * Puts a helmet on a mount and registers its mesh for the damage flash; taking it off or breaking
 * it only hides the object, so Refresh can bring it back.
 */
#include "game/battle/rider/helm.h"

#include "core/bundle_rules.h"
#include "game/foundation/utility_objects.h"

COMPONENT(Helm, Equipment)
FOR_BUNDLES(Helm)

void Helm::Equip(const Ref<Object>& mount) {
    if (!mount) return;
    Host()->SetParent(mount, Keep::Local);
    Utility::Reset(Host());
    Utility::SetDefaultColor(damageMaterial, damageEffectColor);
    // Keeps a repeated Equip from listing the mesh twice.
    ListClear();
    AddMesh(Host()->Get<MeshRenderer>());
}

void Helm::UnEquip() { SetActive(false); }
void Helm::Delete() { SetActive(false); }
void Helm::ImmediateDestroy() { Host()->Destroy(); }

void Helm::Refresh() {
    SetActive(true);
    Respawn();
}
