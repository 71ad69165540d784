// A small map with randomly moving enemies, and marks that show when the view can't turn further. Not used yet.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"
#include "ui/sprite.h"

class EnemyMinimapDisplay : public Component {
public:
    Ref<Widget> m_minimap;
    Ref<Object> m_orgEnemy;
    FIELDS(m_minimap, m_orgEnemy)
    void OnDiable() { StopAll(); }

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    Vector3 NewPos() const;
    Routine coMoveEnemy(Ref<Object> dot);
    Vector2 m_rangeMove{0, 0};
    std::vector<Ref<Object>> m_listEnemies;
};

class UIIngameMinimapEnemy : public Component {
public:
    Maybe<Label> m_labelName;
    Maybe<Sprite> m_spriteEnemy;
    FIELDS(m_labelName, m_spriteEnemy)

protected:
    void OnStart() override;
};

class UISideEnd : public MonoBehaviourObject {
public:
    Ref<Object> objLeft, objRight;
    FIELDS(objLeft, objRight)
    void IsSideEnd(float yaw);  // shows the mark if `yaw` (degrees) is at a limit

protected:
    void OnStart() override;
};
