// A bomb that sticks to a player. The server detonates it. Hits on it make the explosion stronger.
#pragma once
#include "game/battle/weapons/projectile.h"
#include "game/net/protocol/battle_messages.h"
#include "world/routine.h"

class Renderer;

class Weaken : public Projectile {
public:
    float lifeTime = 10, effectiveRange = 100;  // lifeTime: seconds, replaced by GetTime() in Init
    Ref<Renderer> mesh;
    Ref<BoxCollider> collider;
    Ref<AudioClip> timerSound;
    Ref<Object> model;
    FIELDS(lifeTime, effectiveRange, mesh, collider, timerSound, model)

    CPData_NotifyEffectEvent Data;        // the event that created it
    bool IsBoom = false, IsChar = false;  // IsBoom: has exploded; IsChar: sticks to the rider, not to the vehicle

    void Init(int64_t count, Ref<NetworkPlayer> victim, const CPData_NotifyEffectEvent& data);
    void PlayEffect();           // the bomb grows from size 0 to its full size
    void Hit(Projectile& shot);  // reports hits that make the explosion stronger
    void Bomb();
    // Reports hits on all players and other bombs within `radius` to the server.
    void ReportBlast(float radius, int32_t weaponID, int32_t equipID, Vector3 from) const;
    float TimeRange() const;  // 1 when it was placed, 0 when its time is up
    float GetTime() const;    // lifetime in seconds, from the table row of the bomb's weapon

    void OnTriggerEnter(Collider& other) override;
    void OnContact(Collider&) override {}

protected:
    void OnFrame() override;
    void OnDestroy() override { StopTicking(); }
    void TriggerEnterImpl(Collider&, CollisionType) override {}

private:
    Routine coScaleEffect();
    void CheckSplash();
    void StopTicking();

    float m_time = 0;
    bool m_isPlay = false;
    Ref<NetworkPlayer> m_hitPlayer;
    Ref<AudioSource> m_ticking;  // plays the bomb's timerSound
};
