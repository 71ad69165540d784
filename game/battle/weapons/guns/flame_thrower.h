// A stream of fire for as long as the thumb holds and there is fuel.
#pragma once
#include <map>
#include <vector>

#include "game/battle/weapons/guns/guns.h"
#include "game/battle/weapons/projectile.h"

// The box that the stream fills. Whoever is inside burns at once, and again after each delay, unless somebody nearer
// stands in front of him.
class Flame : public Projectile {
public:
    static constexpr float REACH = 400;

    struct PlayerData {
        Ref<NetworkPlayer> Player;
        std::vector<Ref<Object>> ObjectList;  // his parts that are inside
        float Time = 0;                       // seconds since he was burnt
        bool IsActive() const;
    };
    Ref<BoxCollider> m_boxCollider;
    FIELDS(m_boxCollider)

    using Component::Stop;
    void Play(int baseDamage, int weaponLevel, int serverWeaponID);
    void Stop();

    void OnTriggerEnter(Collider& met) override;
    void OnTriggerExit(Collider& met) override;

protected:
    void OnFrame() override;
    void OnDisable() override;
    void TriggerEnterImpl(Collider&, CollisionType) override {}

private:
    Routine Kindle();
    Routine Quench();
    void Fill(float from, float to) const;
    void Forget();
    bool IsCovered(const PlayerData& one) const;
    void Burn(const Ref<NetworkPlayer>& victim);
    Vector3 EffectPlace(const Ref<NetworkPlayer>& victim) const;

    std::map<int64_t, PlayerData> m_dataList;
    std::vector<Ref<Object>> m_marks;  // bombs inside: they add to the damage
};

class FlameThrower : public Gun {
public:
    Ref<Object> m_idleEffect;                         // the pilot light
    Ref<ParticleSystem> m_shotParticle, m_shotFirst;  // the stream, and how it begins
    Ref<Flame> m_flame;
    Ref<MeshRenderer> frontBurn;  // glows while it burns
    FIELDS(m_idleEffect, m_shotParticle, m_shotFirst, m_flame, frontBurn)

    float OilRage() const;  // how full it is, 0 to 1
    void Preparing(float seconds) override;
    void Idle() override;
    void OnPull() override;
    void Pull() override;
    void UpdatePull() override;
    Vector3 OnShoot() override { return Shoot(); }
    Vector3 Shoot() override;
    void Reload() override;
    void Cancel() override;
    void RemoveEffects() override;
    void ActiveWeapon() override { ShowOil(true); }
    void DeactiveWeapon() override;
    void NpcAim() override;
    void NpcFire() override;
    void ShowAiming(CharacterObject& rider, bool isFirst) override;
    void SetRotation(Vector3 angles) override;
    bool IsLiquid() const override { return true; }
    void Soil(NetworkPlayer& victim, bool isRider, Vector3 at) const override;

protected:
    void OnWake() override;
    void OnFrame() override;
    void Drawn() override;

private:
    void StopStream();
    void ShowOil(bool on) const;
    Ref<Material> frontBurnMaterial;
    float m_frontBurnValue = 0;
};
