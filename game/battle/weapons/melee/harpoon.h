// A bow whose bolt stays on its rope. The server decides whether the player hit by the bolt is pulled.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class HarpoonBow : public Launcher {
public:
    Ref<Object> objHarpoon;  // the bolt on the bow
    FIELDS(objHarpoon)

    void Preparing(float seconds) override;
    void Idle() override;
    void Pull() override;
    Vector3 Shoot() override;
    void Reloading(float seconds) override;
    void Cancel() override;
    bool IsLocked() const override { return m_state == State::SHOOT || Launcher::IsLocked(); }
    bool IsShotRemovedByHit() const override { return true; }
};

class Harpoon : public Projectile {
public:
    Ref<LineRenderer> m_harpoonLine;
    Ref<AudioClip> m_audioPull, m_audioSmash;
    FIELDS(m_harpoonLine, m_audioPull, m_audioSmash)

    void SetShootTrans(const Ref<Object>& root) override { LineRootTrans = root; }
    void Clear() override { Host()->Destroy(); }

protected:
    void OnFire(Vector3 direction) override;
    void OnLateFrame() override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    void HitSupplyBox(Collider& other, CollisionType kind, const CommonDefine::Damage& hit);
    void AttachTo(Collider& other, const CommonDefine::Damage& hit);
    void Pull(Collider& other, CollisionType kind, CommonDefine::Damage hit);
    void UpdatePull();
    void PlayOnce(const Ref<AudioClip>& clip) const;
    Ref<Object> LineRootTrans;    // the point on the bow where the rope starts
    Ref<NetworkPlayer> m_victim;  // pulled by the local player
    float m_fireTime = -1;        // seconds left to hit something before the bolt disappears; negative after a hit
    float m_pullTime = 0;         // remaining seconds of the pull
};

// Drags one object towards another, then keeps it nearby. Not used yet.
class HarpoonLink : public MonoBehaviourObject {
public:
    float MoveTime = 5;  // seconds
    void Exec_HarpoonLink(Ref<Object> shooter, Ref<Object> victim, Ref<Object> linker);

private:
    Routine coBeDragged(Ref<Object> from, Ref<Object> to, std::function<void()> callback);
    Ref<Object> m_shooter, m_victim, m_linker;
};
