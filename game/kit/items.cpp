/*
 * Collects what the screens show of an item and writes it into labels, gauges, sprites and
 * effects. ItemLook::Of() gathers the values from the item's table row, and the other functions
 * turn amounts and grades into texts, colours and animations. They skip missing labels, gauges and
 * backgrounds, so a layout may leave these out.
 */
#include "game/kit/items.h"

#include <algorithm>

#include "core/text.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/item_row.h"
#include "ui/controls.h"
#include "world/clip.h"

using CommonDefine::eIDType;

ItemLook ItemLook::Of(int32_t id) {
    const eIDType idType = ItemTableOf(id);
    // The lambda is generic because the row type depends on the table. ColumnsOf supplies the
    // member pointers for that type's name, description and icon.
    return ItemRowValue(idType, id, ItemLook{.id = id}, [=](const auto& row) {
        using Columns = ColumnsOf<decltype(row)>;
        const auto type = EEquipType(int32_t(idType) / 10);  // an eIDType is ten times its EEquipType
        return ItemLook{.id = id,
                        .grade = row.Grade,
                        .arena = row.AppearanceStage,
                        .type = type,
                        .isStackable = IsStackable(id),
                        .isHiddenIfUnowned = row.Haveview == 1,
                        .name = row.*Columns::name,
                        .text = row.*Columns::description,
                        .icon = row.*Columns::icon,
                        .kindText = EquipmentManager::GetEquipDistance(id, type)};
    });
}

void ShowCardProgress(const Ref<Label>& amount, const Ref<Slider>& gauge, const LevelUpCost& level, int64_t ownedCards,
                      Compact isCompact) {
    // 5 of 20 cards fill a quarter of the gauge, 30 of 20 all of it. A cost of 0 also fills it,
    // which avoids a division by zero.
    if (gauge) gauge->SetValue(level.cards > 0 ? std::clamp(float(ownedCards) / float(level.cards), 0.f, 1.f) : 1);
    if (!amount) return;
    if (level.isMaxLevel)
        amount->SetTerm("EquipMaxLevel");
    else
        amount->SetText(Format(isCompact ? "{0}/{1}" : "{0:n0}/{1:n0}", ownedCards, level.cards));
}

// -- grades

std::string GradeSprite(const char* prefix, int32_t grade) {
    // Grades 1 to 4 become the suffixes 0 to 3. A grade of 0 gives 0, and 9 gives 3.
    return prefix + std::to_string(std::clamp(grade, 1, 4) - 1);
}

void WriteInGradeColor(const Ref<Label>& label, const std::string& term, int32_t grade) {
    if (!label) return;
    label->SetTerm(term);
    label->SetGradient(grade == int32_t(EEquipGrade::Legend));
    label->SetTint(EquipmentManager::EquipNameColor[std::clamp(grade, 1, 4) - 1]);
}

void CenterPair(const Ref<Label>& leftLabel, const Ref<Label>& rightLabel) {
    if (!leftLabel || !rightLabel) return;
    static constexpr float GAP = 7;
    // Centres both texts and the gap around x = 0. Widths of 30 and 13 make 50 in total, so the
    // left text ends at 5 and the right one starts at 12. Half of each label's own width is added
    // because a label is placed by its middle; this fits a right-aligned left label and a
    // left-aligned right one. The texts must be set before, as they are measured here.
    const float leftWidth = leftLabel->TextSize().x, totalWidth = leftWidth + GAP + rightLabel->TextSize().x;
    const auto setX = [](const Ref<Label>& label, float x) {
        const Vector3 at = label->Host()->LocalPosition();
        label->Host()->SetLocalPosition({x, at.y, at.z});
    };
    setX(leftLabel, leftWidth - totalWidth / 2 - float(leftLabel->width) / 2);
    setX(rightLabel, leftWidth + GAP - totalWidth / 2 + float(rightLabel->width) / 2);
}

void PaintBackground(const Ref<Sprite>& background, bool isUpgradable) {
    if (!background) return;
    background->gradient = isUpgradable;
    background->gradientTop = EquipmentManager::EquipPossibilityLevelUpBG[0];
    background->gradientBottom = EquipmentManager::EquipPossibilityLevelUpBG[1];
    background->tint = isUpgradable ? Color{} : EquipmentManager::EquipedBGColor;
    // Must follow the direct writes to the fields above.
    background->Changed();
}

void ShowGlow(const GradeGlow& glow, int32_t grade) {
    const bool isTinted = grade == int32_t(EEquipGrade::Rare) || grade == int32_t(EEquipGrade::Epic);
    const bool isLegend = grade == int32_t(EEquipGrade::Legend);
    Show(glow.tintedEffect, isTinted);
    Show(glow.legendEffect, isLegend);
    // The colour table starts at Rare, which takes entry 0.
    if (isTinted && glow.tintedSprite)
        glow.tintedSprite->SetTint(EquipmentManager::EquipGradeColor[grade - int32_t(EEquipGrade::Rare)]);
    // Below, a grade other than Legend stops an animation that an earlier item may have left
    // running.
    if (!glow.player) return;
    if (isLegend)
        glow.player->Play(glow.clip);
    else
        glow.player->Stop();
}
