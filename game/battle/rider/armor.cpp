#include "game/battle/rider/armor.h"

#include "game/content/asset_io_util.h"
#include "game/foundation/utility_objects.h"

COMPONENT(Armor, MonoBehaviourObject)
SCRIPT_DATA(Armor)
COMPONENT(Helm, MonoBehaviourObject)
SCRIPT_DATA(Helm)

void Armor::Equip(const Ref<Object>& rider) {
    if (!skinMeshObject || !rider) return;
    m_trans = Utility::RegenBoneSetting(skinMeshObject, rider, "Armor");
    Host()->SetParent(rider, Keep::Local);
    SetActive(true);
    for (const Ref<Object>& rest : std::vector<Ref<Object>>(Host()->Children().begin(), Host()->Children().end()))
        rest->Destroy();
}

void Armor::ImmediateDestroy() {
    if (skinMeshObject) skinMeshObject->Destroy();
    Host()->Destroy();
}
