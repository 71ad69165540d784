// A bomb that sticks to a participant until its time is up.
#pragma once
#include "game/net/protocol/battle_messages.h"
#include "game/weapons/projectile.h"

class Weaken : public Projectile {
public:
    CPData_NotifyEffectEvent Data;        // what brought it about
    bool IsBoom = false, IsChar = false;  // gone off; sits on the rider

    void Init(int64_t count, Ref<NetworkPlayer> victim, const CPData_NotifyEffectEvent& data);
    void Hit(Projectile& by);  // something strikes the mark
    void Bomb();
    float TimeRange() const;  // 1 while it sticks, 0 at the blast
    using Projectile::Fire;
    void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
              CommonDefine::eCombatType slot) override;

protected:
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;
};
