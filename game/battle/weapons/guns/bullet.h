// What guns shoot. A bullet does not fly: one ray settles the whole shot at once. Lines and tracers only show it.
#pragma once
#include <vector>

#include "game/battle/weapons/projectile.h"

class ClipPlayer;

class Tracer : public Projectile {  // strikes nothing
public:
    float force = CommonDefine::ARROW_FORCE, gap = 10;  // how far ahead of the muzzle it begins
    FIELDS(force, gap)

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider&, CollisionType) override {}
};

class Bullet : public Projectile {
public:
    struct TracerData {
        CommonDefine::eWeaponType Type{};
        float Force = 0, Gap = 0;
        FIELDS(Type, Force, Gap)
    };
    Ref<Object> oriHitScan, oriHitScanRevolver;
    Ref<Tracer> tracerObject;
    std::vector<TracerData> tracerData;  // one tracer for each row of the weapon
    FIELDS(oriHitScan, oriHitScanRevolver, tracerObject, tracerData)

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;

private:
    Vector3 Settle(Vector3 from, Vector3 direction, const std::vector<Hit>& hits);  // where the shot went
    void DrawLines(Vector3 from, Vector3 direction, const std::vector<Hit>& hits);
    void SendTracers(Vector3 from, Vector3 direction);
};

// A line that shoots out of the muzzle, drifts off and is gone with its first clip.
class HitScan : public MonoBehaviourObject {
public:
    Ref<LineRenderer> line;
    FIELDS(line)
    void Init(Vector3 start, Vector3 direction, const Hit& hit);

protected:
    void OnFrame() override;

private:
    void DrawLine();
    float m_direction = 0;  // how much of it is drawn
    Vector3 m_start{0, 0, 0}, m_end{0, 0, 0};
};
