// The last kills and destroyed supply boxes.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

class UIKillLogItem : public MonoBehaviourObject {
public:
    Ref<Widget> widget;
    Maybe<Label> labelKiller, labelVictim;
    Maybe<Sprite> spriteWeapon, sprKillerColor, sprKilledColor;
    Ref<Object> objSupplyBox, objKilled;
    FIELDS(widget, labelKiller, labelVictim, spriteWeapon, sprKillerColor, sprKilledColor, objSupplyBox, objKilled)

    enum class State { None = -1, Play, Add, Count };
    struct KillKind {
        bool isByEnemy = false, isSupplyBox = false;  // isSupplyBox: a supply box was destroyed, no player killed
    };
    void Play(const std::string& victimName, const std::string& killerName, int32_t weapon, const KillKind& kind);
    void Add(int index);                               // slides from position `index` to the next one below
    static std::string GetWeaponName(int32_t weapon);  // these two return sprite names
    static std::string GetReason(int32_t damageParts);

protected:
    void OnFrame() override;

private:
    State m_state = State::None;
    float m_effectTime = 0;
    int m_index = 0;
};

class UIKillLog : public MonoBehaviourObject {
public:
    Ref<Object> originalObject;
    Ref<ClipPlayer> fadeInOut;  // fades the whole list
    FIELDS(originalObject, fadeInOut)

    void Add(int64_t victimID, int64_t killerID, int32_t weapon, const UIKillLogItem::KillKind& kind);
    std::string GetName(int64_t pid) const;
    void RemoveItem(UIKillLogItem& row);
    bool IsReturnCheck(int32_t victimID, int32_t killerID);  // true for repeated deaths, suicides and unknown players

protected:
    void OnWake() override;

private:
    std::vector<Ref<UIKillLogItem>> m_itemList;  // the oldest first
    std::vector<int32_t> m_deathList;
};
