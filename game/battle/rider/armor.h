// Body armour: a skin that moves onto the rider's bones. This much is what the lobby shows of it.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class Armor : public MonoBehaviourObject {
public:
    Ref<Object> skinMeshObject;
    FIELDS(skinMeshObject)
    void Equip(const Ref<Object>& rider);
    void ImmediateDestroy();

private:
    Ref<Object> m_trans;  // the bone where it sits
};

class Helm : public MonoBehaviourObject {};
