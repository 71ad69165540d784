// Rows with an item's stats, and their level-up animations.
#pragma once
#include <string>
#include <vector>

#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/lobby/equipment/cards/equip_stats.h"
#include "game/refdata/common_enums.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"

class UIEquipStatNormalInfo : public MonoBehaviourObject {
public:
    Maybe<Sprite> bg, icon;
    Maybe<Label> statName, statValue;
    Ref<Object> objUpgrade;
    Maybe<Label> labelUpgrade;
    FIELDS(bg, icon, statName, statValue, objUpgrade, labelUpgrade)

    void SetInfo(Color color, const std::string& iconName, const std::string& valueType, int32_t value,
                 int32_t upgradedValue);
    std::string GetStatText(int32_t value) const { return ::GetStatText(value, int32_t(m_eStatType)); }
    void PlayEffectStat();  // counts to the next level's value
    using AlreadyHidden = Flag<struct AlreadyHiddenTag>;
    static constexpr AlreadyHidden ALREADY_HIDDEN = true;
    void PlayEffectBG(AlreadyHidden isHidden = false);  // fades out the background, or keeps it hidden

private:
    Routine CountUp();
    Routine Fade(float from);

    int32_t m_statValue = 0, m_statUpgrade = 0;
    CommonDefine::eStatType m_eStatType{};
    bool m_isUpgrade = false;
};

// Two other kinds of rows. Not used yet.
class UIEquipStatGaugeInfo : public MonoBehaviourObject {
public:
    Ref<Object> bg;
    Maybe<Sprite> icon;
    Maybe<Label> statName, statValue, statValueUpgrade;
    Maybe<Sprite> gauge;
    FIELDS(bg, icon, statName, statValue, statValueUpgrade, gauge)
    void SetInfo(bool hasBackground, const std::string& iconName, const std::string& name, int32_t value,
                 int32_t upgradedValue, float gaugeAmount);
};

class UIEquipStatSpecialInfo : public MonoBehaviourObject {
public:
    Ref<Object> bg;
    Maybe<Sprite> icon;
    Maybe<Label> statName, statValue;
    FIELDS(bg, icon, statName, statValue)
    void SetInfo(bool hasBackground, const std::string& iconName, const std::string& name, const std::string& value);
};

// Shows two stats per line, in lines of alternating colours. An odd number of stats is followed by an empty cell.
using StatRows = std::vector<Ref<UIEquipStatNormalInfo>>;
void FillStatRows(StatRows& rows, const Ref<UIEquipStatNormalInfo>& original, const Ref<Grid>& grid,
                  std::vector<CommonDefine::CEquipStat> stats, Color firstColor, Color secondColor);
