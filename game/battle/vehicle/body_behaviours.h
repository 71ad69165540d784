// Small components for vehicle models and scenery. Not used yet.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/mono_singleton.h"
#include "physics/physics.h"
#include "render/render.h"

// A bike that loses one of its two tyres when it is hit, and drives on with the other.
class AutoBike : public MonoBehaviourObject {
public:
    std::vector<Ref<Object>> m_frontEffects, m_backEffects;  // hidden with the front or back tyre
    Ref<Object> m_tireParticle, m_frontTire, m_backTire;
    Ref<ClipPlayer> m_carAnimation;
    FIELDS(m_frontEffects, m_backEffects, m_tireParticle, m_frontTire, m_backTire, m_carAnimation)
    OPERATIONS(HitTire)
    void HitTire(Ref<Object> tire);  // called when a projectile hits the tyre
    void CreateTireParticle(Vector3 pos);
};

// Keeps facing the battle's camera.
class BillboardVehicle : public Component {
public:
    Ref<Object> pivot;  // marks the camera height at which the vehicle stays level
    bool is_test = false;
    float rotRevAngle = 180;
    FIELDS(pivot, is_test, rotRevAngle)

protected:
    void OnLateFrame() override;
};

// Adds weight to a body, and pushes it to the left.
class Mass : public Component {
public:
    float m_massMuliplyValue = 1, m_sideMultiplyValue = 1;
    Ref<Body> m_rigidbody;
    FIELDS(m_massMuliplyValue, m_sideMultiplyValue, m_rigidbody)

protected:
    void OnPhysics() override;
};

// How long and how often a vehicle moves and dodges.
class VehicleOption : public Component {
public:
    Vector2 m_moveTime{3, 6}, m_dodgeMoveTime{2, 2};  // shortest and longest time in seconds
    float m_dodgePercent = 100;
    FIELDS(m_moveTime, m_dodgeMoveTime, m_dodgePercent)

    Vector2 Get(std::string_view key);  // "MoveTime", "DodgeMoveTime"; (0, 0) for any other
    float GetValue(std::string_view key);
    float GetMin(std::string_view key) { return Get(key).x; }
    float GetMax(std::string_view key) { return Get(key).y; }
    bool IsDodge() const;

protected:
    void OnWake() override { Initialize(); }

private:
    void Initialize();
    std::map<std::string, Vector2, std::less<>> m_dictOptions;
    bool m_isInitialized = false;
};

// Data for vehicle templates. Nothing reads it.
class VehicleObjectPack : public Component {
public:
    std::string objectName = "Vehicle";
    Ref<Material> damageMaterial, oilMaterial;
    std::vector<Ref<Object>> packList, packChildrenList;
    FIELDS(objectName, damageMaterial, oilMaterial, packList, packChildrenList)
};

class PropManager : public MonoSingleton<PropManager> {  // does nothing
public:
    std::vector<Ref<Object>> m_props;
    Vector2 m_randX, m_randZ;
    int32_t m_poolCount = 0;
    FIELDS(m_props, m_randX, m_randZ, m_poolCount)
};
