// A helmet: sits rigidly on the rider's head.
#pragma once
#include "game/battle/rider/equipment.h"

class Helm : public Equipment {
public:
    void Equip(const Ref<Object>& mount) override;
    void UnEquip() override;
    void Delete() override;
    void ImmediateDestroy() override;
    Vector3 GetPosition() const override { return _position(); }
    void Refresh() override;
};
