// Marks attackers with a ring, or with an arrow towards them if they are off the screen. Never shown: Play is empty.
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
    void Refresh();  // restarts the display time
    int64_t ID() const;

protected:
    void OnFrame() override;

private:
    void PointAt(Vector3 attackerPos);
    void ShowRing(Vector3 screenPos);
    Ref<Object> m_playerObject;  // the camera
    Ref<NetworkPlayer> m_targetObject;
    Ref<Sprite> m_activeSprite;
    float m_playTime = 0, m_hideTime = 0, m_effectTime = 0;
};

class UIDamageIndicator : public MonoBehaviourObject {
public:
    Ref<Object> m_originalObject;
    FIELDS(m_originalObject)
    void Play(int64_t /*attacker*/) {}  // does nothing: HitOverlays shows the attacker's side
    Ref<NetworkPlayer> GetTarget(int64_t pid) const;
    void Stop(UIDamageIndicatorItem& item);

private:
    std::vector<Ref<UIDamageIndicatorItem>> m_itemList;
};
