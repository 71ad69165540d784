// A beam that fastens itself to whom it strikes, and ties him to its shooter for some seconds.
#pragma once
#include "game/battle/weapons/projectile.h"

class MindBeam : public Projectile {
public:
    bool m_isOnlyPosLink = false;  // it sits where the struck part is
    Ref<LineRenderer> m_harpoonLine;
    Ref<AudioClip> m_audioPull, m_audioSmash;
    FIELDS(m_isOnlyPosLink, m_harpoonLine, m_audioPull, m_audioSmash)

    void SetShootTrans(const Ref<Object>& muzzle) override;
    void SetShootTrans2(const Ref<Object>& behind) override;
    void Clear() override { Host()->Destroy(); }
    bool LocksWeapon() const override { return m_isFastened; }

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;
    void OnLate() override;

private:
    void Fasten(Collider& met);
    void Strike(const Ref<NetworkPlayer>& victim, Vector3 at);
    void PlayGrip();
    bool IsOwn() const;
    Ref<Object> m_colliderTrans, LineRootTrans, LineRootTrans2;
    bool m_isFastened = false;
};
