// Shows where supply boxes are, and the effects of boxes and consumables with their remaining times.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "game/foundation/concern_of.h"
#include "render/effects.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/routine.h"

class PanelIngame;

struct ItemTimer {
    Ref<Object> go;
    Ref<ClipPlayer> anim;
    Maybe<Sprite> icon, gauge;
    FIELDS(go, anim, icon, gauge)

    int32_t effectId = 0;  // a consumable's weapon id, or the id of a box's effect
    float duration = 0;
    float x = 0;      // horizontal position to which it slides
    double end = 0;   // game time at which the effect ends
    int effect = -1;  // index in m_itemEffects, or -1
};

struct ItemEffect {  // a consumable's message and screen effect
    std::string name;
    int32_t weaponId = 0;
    Ref<Object> go;
    std::string icon;  // sprite name
    Maybe<Label> label;
    Ref<ClipPlayer> anim;
    std::string animClip;
    FIELDS(name, weaponId, go, icon, label, anim, animClip)
};

class BuffTimers : public ConcernOf<PanelIngame, BuffTimers> {
public:
    struct BuffWidgets {
        std::vector<ItemTimer> m_itemTimers;
        std::vector<ItemEffect> m_itemEffects;  // one per consumable
        Ref<Object> m_objMsgSupplyBox;
        Ref<ClipPlayer> m_aniMsgSupplyBox;
        Maybe<Sprite> m_sprMsgSupplyBoxIcon;
        Maybe<Label> m_labelMsgSupplyBoxDec;
        Ref<ParticleSystem> m_parMsgSupplyBox;
        Ref<Sprite> m_sprMsgSupplyBoxGauge;
        Ref<Object> m_objMsgSupplyBoxCommon, m_objMsgSupplyBoxSuperPower;  // backgrounds of the message
        Ref<Object> m_objEffectSupplyBoxSuperPower;
        Ref<Object> m_objNotiSupplyBox;
        Maybe<Label> m_labelNotiSupplyBox;
        FIELDS(m_itemTimers, m_itemEffects, m_objMsgSupplyBox, m_aniMsgSupplyBox, m_sprMsgSupplyBoxIcon,
               m_labelMsgSupplyBoxDec, m_parMsgSupplyBox, m_sprMsgSupplyBoxGauge, m_objMsgSupplyBoxCommon,
               m_objMsgSupplyBoxSuperPower, m_objEffectSupplyBoxSuperPower, m_objNotiSupplyBox, m_labelNotiSupplyBox)
    } buffs;

    // -- notice of approaching supply boxes
    void PlaySupplyBox(float seconds, const std::vector<Ref<Object>>& boxes);  // ignored while a notice is shown
    void StopSupplyBox();

    // -- timers of running effects
    void AddConsumEffect(int32_t id, float seconds);
    void RemoveConsumEffect(int32_t id);
    void AddSupplyBoxEffect(int32_t id, float seconds);
    void ClearBuff();

    // -- messages
    void PlayBuffMessage(int32_t id, const std::string& text, float seconds);
    void PlayBuffMessage_Spray(int32_t weaponID, const std::string& text);
    void ShowSuperPowerEffect(bool on);

protected:
    void InitBuffs();  // called once
    void StepBuffs();  // called each frame

private:
    static constexpr int BuffDistance = 84;
    ItemTimer* FindTimer(int32_t id);
    void StartTimer(int32_t id, float seconds, const std::string& icon, int effect);
    void HideOtherEffects(int effect);
    int ItemEffectIndex(int32_t weaponID) const;  // index in m_itemEffects, or -1
    float TimerX(size_t index, size_t count) const { return BuffDistance * (float(index) - float(int(count) - 1) / 2); }

    std::deque<size_t> m_freeTimers;
    std::vector<size_t> m_runningTimers;  // from left to right
    Routine CoShowBoxNotice(float seconds, std::vector<Ref<Object>> boxes);
    void PointAtBoxes(const std::vector<Ref<Object>>& boxes) const;
    RoutineHandle m_boxNoticeRoutine;
};
