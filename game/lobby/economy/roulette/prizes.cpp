/*
 * Looks up a wheel's prizes in the tables and gives them names and label colours that the wheel
 * and the prize list share.
 */
#include "game/lobby/economy/roulette/prizes.h"

#include "game/refdata/data_manager.h"

const std::vector<CRefRouletteRewardGroup>& PrizesOf(FreeWheel isFree) {
    // Static, because the function returns a reference that must stay valid after the call.
    static const std::vector<CRefRouletteRewardGroup> s_noPrizes;
    const CRefRoulette* roulette = DataManager::GetRefRoulette(RouletteID(isFree));
    const auto* prizes = roulette ? DataManager::GetRefRouletteRewardGroup(roulette->RouletteType) : nullptr;
    return prizes ? *prizes : s_noPrizes;
}

RewardLook LookOfPrize(EItemType type, int32_t id, int pictureNumber) {
    RewardLook look = LookOf(type, id, pictureNumber);
    // Money gets the roulette's own names, while the rest of the look stays as LookOf gave it.
    if (type == EItemType::Cash) look.name = "RouletteCash";
    if (type == EItemType::Gold) look.name = "RouletteGold";
    return look;
}

bool IsLegend(const RewardLook& prize) { return prize.grade == int32_t(EEquipGrade::Legend); }

void TintLabel(const Ref<Label>& label, const RewardLook& prize, Color plainColor) {
    if (!label) return;
    // Set in both cases, since a label that showed a legendary prize may get a plain one next.
    label->SetGradient(IsLegend(prize));
    label->SetTint(IsLegend(prize) ? Color{1, 1, 1, 1} : plainColor);
}

void WriteName(const Ref<Label>& label, const RewardLook& prize, Color plainColor) {
    if (!label) return;
    // A blank entry has no term to look up.
    if (prize.name.empty())
        label->SetText("");
    else
        label->SetTerm(prize.name);
    TintLabel(label, prize, plainColor);
}
