// A beam that attaches to the player it hits, and links this player to the shooter for some seconds.
#pragma once
#include "game/battle/weapons/projectile.h"

class MindBeam : public Projectile {
public:
    bool m_isOnlyPosLink = false;  // if true, the beam's end moves to the hit object's position in each frame
    Ref<LineRenderer> m_harpoonLine;
    Ref<AudioClip> m_audioPull, m_audioSmash;
    FIELDS(m_isOnlyPosLink, m_harpoonLine, m_audioPull, m_audioSmash)

    void SetShootTrans(const Ref<Object>& muzzle) override;
    void SetShootTrans2(const Ref<Object>& behindMuzzle) override;
    void Clear() override { Host()->Destroy(); }
    bool LocksWeapon() const override { return m_isAttached; }

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
    void OnLateFrame() override;

private:
    void AttachTo(Collider& other);
    void HitPlayer(const Ref<NetworkPlayer>& victim, Vector3 at);
    void PlayHitSounds();
    bool IsOwnShot() const;
    Ref<Object> m_colliderTrans, LineRootTrans, LineRootTrans2;
    bool m_isAttached = false;
};
