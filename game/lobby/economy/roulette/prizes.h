// The prizes of both roulettes, and how the wheels and the list of prizes show them.
#pragma once
#include "core/flag.h"
#include "game/kit/money.h"
#include "game/refdata/rows.h"

using FreeWheel = Flag<struct FreeWheelTag>;
inline constexpr FreeWheel FREE_WHEEL = true, PAID_WHEEL = false;
constexpr int32_t RouletteID(FreeWheel isFree) {
    return int32_t(isFree ? ERouletteType::Free : ERouletteType::Premium);
}
// Returns the prizes in the order of the wheel; empty if the tables have none.
const std::vector<CRefRouletteRewardGroup>& PrizesOf(FreeWheel isFree);

RewardLook LookOfPrize(EItemType type, int32_t id, int pictureNumber = 0);
bool IsLegend(const RewardLook& prize);
void WriteName(const Ref<Label>& label, const RewardLook& prize, Color plainColor);
void TintLabel(const Ref<Label>& label, const RewardLook& prize, Color plainColor);  // legendary prizes get a gradient
