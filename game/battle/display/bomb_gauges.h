// Gauges with the remaining time of bombs that stick to enemies.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/sprite.h"

class Weaken;

class UIBombGauge : public MonoBehaviourObject {
public:
    Maybe<Sprite> gauge, gaugeBG;
    FIELDS(gauge, gaugeBG)
    void Init(Ref<Weaken> bomb) { m_weaken = bomb; }

protected:
    void OnFrame() override;

private:
    Ref<Weaken> m_weaken;
};

class UIBombGaugeManager : public MonoBehaviourObject {
public:
    Ref<Object> originalObject;
    FIELDS(originalObject)
    void Init();  // no gauges are shown before this call

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    using Gauges = std::vector<Ref<UIBombGauge>>;
    void ListCheck(Gauges& gauges, const std::vector<Ref<Weaken>>& bombs);
    std::vector<Gauges> m_list;  // one entry per enemy
    bool m_isActive = false;
};
