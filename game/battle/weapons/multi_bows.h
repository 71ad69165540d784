// Bows whose shot releases several arrows: a burst, a fan, a pair.
#pragma once
#include "game/battle/weapons/cross_bow.h"

class RepeatingCrossbow : public CrossBow {};
class ThreeWayBow : public CrossBow {};
class Twinbow : public CrossBow {};

class CarrierShot : public Projectile {  // releases the arrows, hits nothing itself
public:
    Ref<Projectile> orgSub;
    FIELDS(orgSub)

protected:
    void OnFrame() override {}
    void TriggerEnterImpl(Collider&, CollisionType) override {}
};

// Fires one arrow after another from the shooter's current position, all in the same direction.
class RepeatingArrow : public CarrierShot {
protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override;

private:
    int m_count = 0;
    float m_time = 0;                 // seconds since the last arrow
    Vector3 m_initPosition{0, 0, 0};  // relative to the shooter
};

class MultiArrow : public CarrierShot {
public:
    float wayAngle = 15;  // degrees from the middle to the outermost arrow; two arrows use a fixed angle
    FIELDS(wayAngle)

    static std::vector<float> Angles(int count, float wayAngle);  // degrees from the middle, in firing order

protected:
    void OnFire(Vector3 direction) override;

private:
    void Release(Vector3 direction, float angle, bool hasSound);
};

class TwinArrowLauncher : public CarrierShot {
public:
    float gap = 0;  // distance of each arrow from the middle
    FIELDS(gap)

protected:
    void OnFire(Vector3 direction) override;

private:
    void Release(int index, float offsetX);
};
class TwinArrow : public Arrow {};
