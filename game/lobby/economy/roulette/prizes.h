// The roulettes of the tables, and how the wheels and the list of prizes show what can be won.
#pragma once
#include "core/flag.h"
#include "game/kit/money.h"
#include "game/refdata/rows.h"

using FreeWheel = Flag<struct FreeWheelTag>;
inline constexpr FreeWheel FREE_WHEEL = true, PAID_WHEEL = false;
constexpr int32_t RouletteID(FreeWheel isFree) {
    return int32_t(isFree ? ERouletteType::Free : ERouletteType::Premium);
}
const std::vector<CRefRouletteRewardGroup>& PrizesOf(
    FreeWheel isFree);  // in the order of the wheel; empty: none are known

RewardLook LookOfPrize(EItemType type, int32_t id, int heap = 0);
bool IsLegend(const RewardLook& prize);
void WriteName(const Ref<Label>& label, const RewardLook& prize, Color plain);
void TintAs(const Ref<Label>& label, const RewardLook& prize, Color plain);  // legendary ones shine
