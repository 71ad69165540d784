/*
 * Fills rows with an item's stats and animates them for a level-up. FillStatRows passes each stat
 * to a row's SetInfo, which remembers the current and the next value, and PlayEffectStat later
 * counts from one to the other, so it depends on an earlier SetInfo. The background's fade is a
 * routine of its own and can run beside the count.
 */
#include "game/lobby/equipment/cards/ui_equip_stat.h"

#include "core/text.h"
#include "game/kit/rows.h"

COMPONENT(UIEquipStatNormalInfo, MonoBehaviourObject)
COMPONENT(UIEquipStatGaugeInfo, MonoBehaviourObject)
COMPONENT(UIEquipStatSpecialInfo, MonoBehaviourObject)

static constexpr float COUNT_UP_SECONDS = 1, FADE_SECONDS = 0.25f;

void UIEquipStatNormalInfo::SetInfo(Color color, const std::string& iconName, const std::string& valueType,
                                    int32_t value, int32_t upgradedValue) {
    // Both routines must end before the fields change: CountUp reads the two values again in each
    // frame and would write over the new text.
    for (const char* effect : {"Count", "Fade"}) Stop(effect);
    m_statValue = value;
    m_statUpgrade = upgradedValue;
    // Has to be set before the texts below, because GetStatText formats with it.
    m_eStatType = CommonDefine::eStatType(Parse<int32_t>(valueType).value_or(0));
    // An upgraded value of 0 means that there is none, and an equal one leaves nothing to count.
    // Without objUpgrade the row doesn't count either.
    m_isUpgrade = objUpgrade && upgradedValue != 0 && upgradedValue != value;
    bg->SetTint(color);
    icon->SetSprite(iconName);
    if (iconName.empty())
        statName->SetText("");
    else
        statName->SetTerm(iconName);
    statValue->SetText(GetStatText(value));
    labelUpgrade->SetText(GetStatText(upgradedValue));
    Show(objUpgrade, m_isUpgrade);
}

void UIEquipStatNormalInfo::PlayEffectStat() {
    // The flag and both values stay as they are afterwards, so a second call counts from the old
    // value again.
    if (!m_isUpgrade) return;
    Show(objUpgrade, false);
    Restart("Count", CountUp());
}
Routine UIEquipStatNormalInfo::CountUp() {
    const double start = WorldClock().now;
    for (double elapsed = 0; elapsed < COUNT_UP_SECONDS; elapsed = WorldClock().now - start) {
        // Computed as double, so that the difference of two int32 values can't overflow. From 100
        // to 150, half a second gives 100 + 50 * 0.5 = 125; fractions are cut off.
        const double gain = double(m_statUpgrade) - m_statValue;
        statValue->SetText(GetStatText(int32_t(m_statValue + gain * elapsed / COUNT_UP_SECONDS)));
        co_await NextFrame();
    }
    // The loop ends before it reaches the full gain, so the exact target is written here.
    statValue->SetText(GetStatText(m_statUpgrade));
}

// Starting from 0 keeps the alpha at 0 for the whole routine, and it takes the place of a fade
// that still runs from 1.
void UIEquipStatNormalInfo::PlayEffectBG(AlreadyHidden isHidden) { Restart("Fade", Fade(isHidden ? 0.f : 1.f)); }
Routine UIEquipStatNormalInfo::Fade(float from) {
    const double start = WorldClock().now;
    for (double elapsed = 0; elapsed < FADE_SECONDS; elapsed = WorldClock().now - start) {
        bg->SetAlpha(from * float(1 - elapsed / FADE_SECONDS));
        co_await NextFrame();
    }
    bg->SetAlpha(0);
}

void UIEquipStatGaugeInfo::SetInfo(bool hasBackground, const std::string& iconName, const std::string& name,
                                   int32_t value, int32_t upgradedValue, float gaugeAmount) {
    Show(bg, hasBackground);
    icon->SetSprite(iconName);
    statName->SetText(name);
    statValue->SetText(std::to_string(value));
    statValueUpgrade->SetText(std::to_string(upgradedValue));
    gauge->SetAmount(gaugeAmount);
}

void UIEquipStatSpecialInfo::SetInfo(bool hasBackground, const std::string& iconName, const std::string& name,
                                     const std::string& value) {
    Show(bg, hasBackground);
    icon->SetSprite(iconName);
    statName->SetText(name);
    statValue->SetText(value);
}

void FillStatRows(StatRows& rows, const Ref<UIEquipStatNormalInfo>& original, const Ref<Grid>& grid,
                  std::vector<CommonDefine::CEquipStat> stats, Color firstColor, Color secondColor) {
    // Three stats become four. The list is a copy, so the caller's isn't padded. The extra entry
    // has no icon name, which also blanks its name, and its type is MAX because an empty type
    // would be read as 0.
    if (stats.size() % 2) stats.push_back({.ValueType = std::to_string(int(CommonDefine::eStatType::MAX))});
    FillRows(rows, original, grid, stats.size(), [&](UIEquipStatNormalInfo& row, size_t i) {
        const CommonDefine::CEquipStat& stat = stats[i];
        // Cells 0 and 1 get the first colour, 2 and 3 the second, 4 and 5 the first again.
        row.SetInfo(i / 2 % 2 ? secondColor : firstColor, stat.IconName, stat.ValueType, stat.Value, stat.UpgradeValue);
    });
}
