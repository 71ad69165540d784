// A stream of fire that lasts as long as the touch, if there is enough fuel.
#pragma once
#include <map>
#include <vector>

#include "game/battle/weapons/guns/guns.h"
#include "game/battle/weapons/projectile.h"

// The box that the stream fills. An enemy burns at the first contact, then repeatedly while inside the box,
// unless a nearer enemy covers it. Supply boxes are hit on entry and on exit.
class Flame : public Projectile {
public:
    static constexpr float REACH = 400;

    struct PlayerData {
        Ref<NetworkPlayer> Player;
        std::vector<Ref<Object>> ObjectList;  // the player's objects in the flames
        float Time = 0;                       // seconds since the last damage
        bool IsActive() const;
    };
    Ref<BoxCollider> m_boxCollider;
    FIELDS(m_boxCollider)

    using Component::Stop;
    void Play(int baseDamage, int weaponLevel, int serverWeaponID);
    void Stop();

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    void OnFrame() override;
    void OnDisable() override;
    void TriggerEnterImpl(Collider&, CollisionType) override {}

private:
    Routine Kindle();
    Routine Quench();
    void ResizeBox(float from, float to) const;
    void ClearTargets();
    bool IsCovered(const PlayerData& target) const;
    void Burn(const Ref<NetworkPlayer>& victim);
    Vector3 EffectPosition(const Ref<NetworkPlayer>& victim) const;

    std::map<int64_t, PlayerData> m_dataList;
    std::vector<Ref<Object>> m_bombs;  // stuck bombs inside the flame
};

class FlameThrower : public Gun {
public:
    Ref<Object> m_idleEffect;                         // the pilot light
    Ref<ParticleSystem> m_shotParticle, m_shotFirst;  // the stream, and the effect of its start
    Ref<Flame> m_flame;
    Ref<MeshRenderer> frontBurn;  // glows while the flame thrower fires
    FIELDS(m_idleEffect, m_shotParticle, m_shotFirst, m_flame, frontBurn)

    float OilRage() const;  // fuel that is left, 0 to 1
    void Preparing(float seconds) override;
    void Idle() override;
    void OnPull() override;
    void Pull() override;
    void UpdatePull() override;
    Vector3 OnShoot() override { return Shoot(); }  // without a sound: OnPull has played it
    Vector3 Shoot() override;
    void Reload() override;
    void Cancel() override;
    void RemoveEffects() override;
    void ActiveWeapon() override { ShowOilGauge(true); }
    void DeactiveWeapon() override;
    void NpcAim() override;
    void NpcFire() override { StopStream(); }
    void ShowAiming(CharacterObject& rider, bool isFirstAim) override;
    void SetRotation(Vector3 angles) override;
    bool HitsWithoutSparks() const override { return true; }
    void ShowStain(NetworkPlayer& victim, bool isRider, Vector3 at) const override;

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnPullEnd() override;

private:
    void StopStream();
    void ShowOilGauge(bool on) const;
    Ref<Material> frontBurnMaterial;
    float m_frontBurnValue = 0;
};
