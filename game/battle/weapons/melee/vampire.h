// A bow whose bolt drains health: it stays in its victim, and sends drops along its line until the drain ends.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class VampireBow : public Launcher {
public:
    Ref<Object> objVampire;  // the bolt on the bow
    FIELDS(objVampire)

    void Ready() override;
    void Idle() override;
    void Pull() override;
    Vector3 Shoot() override;
    Vector3 OnShoot() override { return Shoot(); }
    void Reload() override;
    void Cancel() override;
    void DeactiveWeapon() override;
    bool IsShotRemovedByHit() const override { return true; }

private:
    Routine ReloadWhenBoltIsGone();
    void OnHit(CollisionType kind);
};

class VampireBall : public MonoBehaviourObject {  // a drop of drained health
public:
    void Init(Ref<Object> from, Ref<Object> to);  // despite the names, flies from `to` (victim) to `from` (bow)

protected:
    void OnLateFrame() override;

private:
    Ref<Object> m_from, m_to;
    float m_time = 0, m_maxTime = 2;  // seconds
};

class Vampire : public Projectile {
public:
    bool m_isOnlyPosLink = false;  // if true, the bolt moves to the victim's position in each frame
    Ref<LineRenderer> m_vampireLine;
    Ref<VampireBall> m_VampireBall;
    Ref<AudioClip> m_audioPull, m_audioSmash;
    FIELDS(m_isOnlyPosLink, m_vampireLine, m_VampireBall, m_audioPull, m_audioSmash)

    void SetShootTrans(const Ref<Object>& root) override { LineRootTrans = root; }
    void Clear() override { Host()->Destroy(); }
    bool LocksWeapon() const override { return m_drain.has_value(); }

protected:
    void OnFire(Vector3 direction) override;
    void OnLateFrame() override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    struct Drain {  // ends early if either player dies, escapes or respawns
        CommonDefine::Damage hit;
        float secondsLeft = 0;
        bool isOwnerRunning = false, isVictimRunning = false;
    };
    void BeginDrain(const CommonDefine::Damage& hit);
    Routine coVampierChain(CommonDefine::Damage hit, float seconds, float interval);
    void CheckDrainEnd();
    void EndDrain(bool sendsRelease);
    void Send(CommonDefine::ePacket type, const CommonDefine::Damage& hit) const;
    Ref<Object> m_colliderTrans, LineRootTrans;  // the victim's object; the point on the bow where the line starts
    float m_fireTime = -1;  // seconds left to hit something before the bolt disappears; negative after a hit
    std::optional<Drain> m_drain;
};

// Stores the three objects that it links, but does nothing with them. Not used yet.
class VampireLink : public MonoBehaviourObject {
public:
    float MoveTime = 0.5f;
    void Exec_VampireLink(Ref<Object> shooter, Ref<Object> victim, Ref<Object> linker);

private:
    Ref<Object> m_shooter, m_victim, m_linker;
};
