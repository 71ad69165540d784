// Where an attacker is: a ring over one on the screen, an arrow from the middle towards one beside it.
#pragma once
#include <functional>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/sprite.h"

class NetworkPlayer;

class UIDamageIndicatorItem : public MonoBehaviourObject {
public:
    Ref<Sprite> aim, indicator;
    FIELDS(aim, indicator)
    std::function<void(UIDamageIndicatorItem&)> onStop;
    void Play(Ref<NetworkPlayer> attacker);
    void Refresh();  // it is shown for its full time again
    int64_t ID() const;

protected:
    void OnFrame() override;

private:
    void PointAt(Vector3 attacker);
    void Ring(Vector3 screen);
    Ref<Object> m_playerObject;  // the lens
    Ref<NetworkPlayer> m_targetObject;
    Ref<Sprite> m_activeSprite;
    float m_playTime = 0, m_hideTime = 0, m_effectTime = 0;
};

class UIDamageIndicator : public MonoBehaviourObject {
public:
    Ref<Object> m_originalObject;
    FIELDS(m_originalObject)
    void Play(int64_t /*attacker*/) {}  // switched off: the edges of the screen tell the side
    Ref<NetworkPlayer> GetTarget(int64_t pid) const;
    void Stop(UIDamageIndicatorItem& item);

private:
    std::vector<Ref<UIDamageIndicatorItem>> m_itemList;
};
