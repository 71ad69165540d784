// Armour of loose plates, each fixed to a bone of its own. Not used yet.
#pragma once
#include <string>

#include "game/battle/rider/equipment.h"

struct VestPart {
    Ref<Object> go;
    std::string linkName;  // name of the rider's bone that carries the plate
    FIELDS(go, linkName)
};

class Vest : public Equipment {
public:
    std::vector<VestPart> m_vestParts;
    FIELDS(m_vestParts)

    void Equip(const Ref<Object>& rider) override;
    void UnEquip() override;
    void Delete() override { Show(false); }
    void ImmediateDestroy() override { Host()->Destroy(); }  // doesn't destroy plates that are attached to the rider
    Vector3 GetPosition() const override;
    void Refresh() override;

private:
    void Show(bool on);
};
