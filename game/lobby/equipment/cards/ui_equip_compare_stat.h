// The table that compares two items. Its first row shows the first stat of both items, and so on.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/lobby/equipment/cards/equip_stats.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"

class UIEquipCompareStatInfo : public MonoBehaviourObject {
public:
    struct CInfo {  // one item's half of the row
        Maybe<Sprite> icon;
        Maybe<Label> statName, statValue, labelUpgrade;
        FIELDS(icon, statName, statValue, labelUpgrade)
        void Set(const CommonDefine::CEquipStat* stat, bool hasCommonName);
    };
    Maybe<Sprite> sprBG;
    Ref<Object> objDivide;
    Maybe<Label> labelCommmonStat;  // the stat's name, unless the items' stats differ
    CInfo uiEquiped, uiEquipCompare;
    FIELDS(sprBG, objDivide, labelCommmonStat, uiEquiped, uiEquipCompare)

    // `equippedStat` or `comparedStat` is null if that item has fewer stats than the other one.
    void SetInfo(Color color, const CommonDefine::CEquipStat* equippedStat,
                 const CommonDefine::CEquipStat* comparedStat);
    static std::string GetStatText(int32_t value, int32_t statType) { return ::GetStatText(value, statType); }
};

class UIEquipCompareStat : public MonoBehaviourObject {
public:
    Ref<Grid> uiGrid;
    Ref<Object> objTop, objBottom;   // frame, shown if all rows are in use
    Ref<Object> objDecoA, objDecoZ;  // decoration, shown with fewer than 4 rows
    Color colorStatBack_A, colorStatBack_B;
    std::vector<Ref<UIEquipCompareStatInfo>> listStatInfo;
    int tableHeight = 436, rowHeight = 109;  // rows share the table's height, each at most rowHeight
    FIELDS(uiGrid, objTop, objBottom, objDecoA, objDecoZ, colorStatBack_A, colorStatBack_B, listStatInfo, tableHeight,
           rowHeight)

    using Stats = std::vector<CommonDefine::CEquipStat>;
    void Set(const Stats& equippedStats, const Stats& comparedStats, int32_t count);
};
