// A gun that spins up, then fires until the touch ends or the magazine is empty.
#pragma once
#include "game/battle/weapons/guns/guns.h"

class MiniGun : public Gun {
public:
    std::vector<Ref<ParticleSystem>> shootEffect;  // at the muzzle, while it fires
    Ref<Object> smokeEffect;
    Ref<ParticleSystem> eff3rdFire, eff3rdCartridge;  // in third person
    FIELDS(shootEffect, smokeEffect, eff3rdFire, eff3rdCartridge)

    void OnPull() override { Pull(); }
    void Idle() override;
    void Pull() override;
    void UpdatePull() override;
    Vector3 Shoot() override;
    void Ready() override;
    void Reload() override;
    void Cancel() override;
    void DeactiveWeapon() override;
    void RemoveEffects() override;
    bool ScattersShots() const override { return true; }
    void NpcAim() override;
    void NpcFire() override;
    void ShowAiming(CharacterObject& rider, bool isFirstAim) override;

protected:
    void OnWake() override;
    void OnPullEnd() override;

private:
    void ActiveShootEffect(bool on) const;
    void ActiveSmokeEffect(bool on);
};
