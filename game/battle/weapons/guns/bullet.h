// The bullets of guns. A bullet does not fly: one ray finds its target at once. Lines and tracers only show its path.
#pragma once
#include <vector>

#include "game/battle/weapons/projectile.h"

class ClipPlayer;

class Tracer : public Projectile {  // shows a bullet's path; hits nothing
public:
    float force = CommonDefine::ARROW_FORCE, gap = 10;  // gap: distance from the muzzle to the tracer's start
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
    std::vector<TracerData> tracerData;  // a shot releases a tracer for each row whose Type is the weapon's type
    FIELDS(oriHitScan, oriHitScanRevolver, tracerObject, tracerData)

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    Vector3 HitFirstTarget(Vector3 from, Vector3 direction, const std::vector<Hit>& hits);
    void DrawLines(Vector3 from, Vector3 direction, const std::vector<Hit>& hits);
    void FireTracers(Vector3 from, Vector3 direction);
};

// A line that grows out of the muzzle, drifts off and disappears at the end of its clip.
class HitScan : public MonoBehaviourObject {
public:
    Ref<LineRenderer> line;
    FIELDS(line)
    void Init(Vector3 start, Vector3 direction, const Hit& hit);

protected:
    void OnFrame() override;

private:
    void DrawLine();
    float m_direction = 0;  // length of the visible part of the line
    Vector3 m_start{0, 0, 0}, m_end{0, 0, 0};
};
