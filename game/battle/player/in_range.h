// A weapon's reach: the crosshair turns red when an enemy enters it.
#pragma once
#include <map>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "physics/physics.h"

class NetworkPlayer;

class InRange : public MonoBehaviourObject, public CollisionListener {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    void OnFrame() override;
    void OnDisable() override { m_dataList.clear(); }  // a hidden object receives no exit events

private:
    struct PlayerData {
        std::vector<Ref<Object>> ObjectList;  // the enemy's colliders within the weapon's reach
        bool IsActive() const { return !ObjectList.empty(); }
    };
    bool HasEnemy() const;
    void Show(bool isEnemyInReach);
    std::map<int64_t, PlayerData> m_dataList;
};
