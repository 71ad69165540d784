// Body armour. Equip attaches its mesh to the rider's bones, so this component's own object contains no mesh.
#pragma once
#include "game/battle/rider/equipment.h"

class Armor : public Equipment {
public:
    Ref<Object> skinMeshObject;
    FIELDS(skinMeshObject)

    void Equip(const Ref<Object>& rider) override;
    void UnEquip() override;
    void Delete() override;
    void ImmediateDestroy() override;
    Vector3 GetPosition() const override;  // (0, 0, 0) before Equip
    void Refresh() override;

    bool IsActive() const { return skinMeshObject && skinMeshObject->IsActiveSelf(); }  // false if broken or taken off
    void FindSkinnedMesh();

private:
    Ref<Object> m_trans;  // the rider's chest
};
