/*
 * Fills a table that sets two items' stats side by side, pairing them by position in their lists.
 * The table picks the visible rows, their height and the two stats for each, and a row then
 * decides whether its halves share one name or carry their own. A stat that one list lacks travels
 * as a null pointer and ends as empty texts, so the lists may differ in length.
 */
#include "game/lobby/equipment/cards/ui_equip_compare_stat.h"

#include <algorithm>

#include "core/text.h"

COMPONENT(UIEquipCompareStatInfo, MonoBehaviourObject)
COMPONENT(UIEquipCompareStat, MonoBehaviourObject)

using CommonDefine::CEquipStat;

static constexpr int GAP = 3;  // between rows

static void WriteTerm(const Maybe<Label>& label, const std::string& term) {
    if (term.empty()) return label->SetText("");
    label->SetTerm(term);
}

void UIEquipCompareStatInfo::CInfo::Set(const CEquipStat* stat, bool hasCommonName) {
    // A value type that isn't a number falls back to 0, as does a missing stat.
    const int32_t type = stat ? Parse<int32_t>(stat->ValueType).value_or(0) : 0;
    const bool canUpgrade = stat && stat->UpgradeValue != 0;
    icon->SetSprite(stat ? stat->IconName : "");
    WriteTerm(statName, stat && !hasCommonName ? stat->IconName : "");
    statValue->SetText(stat ? ::GetStatText(stat->Value, type) : "");
    Show(labelUpgrade, canUpgrade);
    labelUpgrade->SetText(canUpgrade ? ::GetStatText(stat->UpgradeValue, type) : "");
}

void UIEquipCompareStatInfo::SetInfo(Color color, const CEquipStat* equippedStat, const CEquipStat* comparedStat) {
    // IconName is both the sprite's name and the term of the stat's name, so equal icons count as
    // the same stat. With a null on either side this is false, and the present item names its own
    // half.
    const bool hasCommonName = equippedStat && comparedStat && equippedStat->IconName == comparedStat->IconName;
    WriteTerm(labelCommmonStat, hasCommonName ? equippedStat->IconName : "");
    Show(objDivide, !hasCommonName);
    sprBG->SetTint(color);
    uiEquiped.Set(equippedStat, hasCommonName);
    uiEquipCompare.Set(comparedStat, hasCommonName);
}

void UIEquipCompareStat::Set(const Stats& equippedStats, const Stats& comparedStats, int32_t count) {
    const auto statAt = [](const Stats& stats, size_t i) { return i < stats.size() ? &stats[i] : nullptr; };
    Show(objDecoA, count < 4);
    Show(objDecoZ, count < 4);
    Show(objTop, count == int32_t(listStatInfo.size()));
    Show(objBottom, count == int32_t(listStatInfo.size()));
    // With the default sizes, 2 rows get min(109, 218) = 109 and 5 rows get 436 / 5 = 87, rounded
    // down. The max keeps a count of 0 from dividing by zero.
    const int height = std::min(rowHeight, tableHeight / std::max(count, 1));
    for (size_t i = 0; i < listStatInfo.size(); ++i) {
        const Ref<UIEquipCompareStatInfo>& row = listStatInfo[i];
        Show(row, int32_t(i) < count);
        // Rows past the count are hidden but keep their old contents until they are used again.
        if (!row || int32_t(i) >= count) continue;
        row->SetInfo(i % 2 ? colorStatBack_B : colorStatBack_A, statAt(equippedStats, i), statAt(comparedStats, i));
        // The background is shorter than the grid's cell, which keeps the full height: 106 in a
        // cell of 109.
        row->sprBG->SetHeight(height - GAP);
    }
    if (!uiGrid) return;
    uiGrid->SetCellHeight(float(height));
    uiGrid->Reposition();
}
