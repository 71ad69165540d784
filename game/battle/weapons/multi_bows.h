// Bows whose shot carries others: a burst, a fan, a pair.
#pragma once
#include "game/battle/weapons/cross_bow.h"

class RepeatingCrossbow : public CrossBow {};
class ThreeWayBow : public CrossBow {};
class Twinbow : public CrossBow {};

class CarrierShot : public Projectile {  // meets nothing itself
public:
    Ref<Projectile> orgSub;
    FIELDS(orgSub)

protected:
    void OnFrame() override {}
    void TriggerEnterImpl(Collider&, CollisionType) override {}
};

// One arrow after another, each from where the shooter is by then, all in the first one's direction.
class RepeatingArrow : public CarrierShot {
protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override;

private:
    int m_count = 0;
    float m_time = 0;                 // seconds since the last one
    Vector3 m_initPosition{0, 0, 0};  // from the shooter
};

class MultiArrow : public CarrierShot {
public:
    float wayAngle = 15;  // degrees to the outermost arrow
    FIELDS(wayAngle)

    static std::vector<float> Angles(int count, float wayAngle);  // in the order of their flight; the first is heard

protected:
    void OnFire(Vector3 direction) override;

private:
    void Release(Vector3 direction, float angle, bool isHeard);
};

class TwinArrowLauncher : public CarrierShot {
public:
    float gap = 0;  // of each arrow from the middle
    FIELDS(gap)

protected:
    void OnFire(Vector3 direction) override;

private:
    void Release(int index, float side);
};
class TwinArrow : public Arrow {};
