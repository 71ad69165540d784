// A bomb that clings to a participant until the server lets it burst. Whatever strikes it meanwhile makes it worse.
#pragma once
#include "game/battle/weapons/projectile.h"
#include "game/net/protocol/battle_messages.h"
#include "world/routine.h"

class Renderer;

class Weaken : public Projectile {
public:
    float lifeTime = 10, effectiveRange = 100;  // the event's weapon has the last word
    Ref<Renderer> mesh;
    Ref<BoxCollider> collider;
    Ref<AudioClip> timerSound;
    FIELDS(lifeTime, effectiveRange, mesh, collider, timerSound)

    CPData_NotifyEffectEvent Data;        // what brought it about
    bool IsBoom = false, IsChar = false;  // gone off; sits on the rider

    void Init(int64_t count, Ref<NetworkPlayer> victim, const CPData_NotifyEffectEvent& data);
    void PlayEffect();         // it grows out of nothing
    void Hit(Projectile& by);  // something strikes it
    void Bomb();
    // Tells the server of everybody and every other bomb within its reach. All clients do; the server counts each once.
    void ReportBlast(float radius, int32_t weaponID, int32_t equipID, Vector3 from) const;
    float TimeRange() const;  // 1 when it was placed, 0 when its time is up
    float GetTime() const;    // seconds that such a bomb lives

    void OnTriggerEnter(Collider& met) override;
    void OnContact(Collider&) override {}

protected:
    void OnFrame() override;
    void TriggerEnterImpl(Collider&, CollisionType) override {}

private:
    Routine coScaleEffect();
    void CheckSplash();

    float m_time = 0;
    bool m_isPlay = false;
    Ref<NetworkPlayer> m_hitPlayer;
};
