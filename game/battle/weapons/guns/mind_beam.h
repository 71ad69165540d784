// A beam that fastens itself to whom it strikes, and ties him to its shooter for some seconds.
#pragma once
#include "game/battle/weapons/projectile.h"

class MindBeam : public Projectile {
public:
    bool m_isOnlyPosLink = false;  // it sits where the struck part is
    Ref<LineRenderer> m_harpoonLine;
    Ref<AudioClip> m_audioPull, m_audioSmash;
    FIELDS(m_isOnlyPosLink, m_harpoonLine, m_audioPull, m_audioSmash)

    using Projectile::Fire;
    void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
              CommonDefine::eCombatType slot) override;
    void SetShootTrans(const Ref<Object>& muzzle) override;
    void SetShootTrans2(const Ref<Object>& behind) override;
    void Clear() override { Host()->Destroy(); }

protected:
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;
    void OnLate() override;
    void OnDestroy() override;

private:
    void Fasten(Collider& met);
    void Strike(const Ref<NetworkPlayer>& victim, Vector3 at);
    void PlayGrip();
    void EnableButtons(bool on) const;  // the shooter's own, if he is the local player
    bool IsOwn() const;
    Ref<Object> m_colliderTrans, LineRootTrans, LineRootTrans2;
    bool m_isFastened = false;
};
