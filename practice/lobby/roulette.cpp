/*
 * Plays one round of roulette: finds the roulette and its prizes, takes the daily free chance or
 * the price, draws a prize by weight and gives it to the account. Refusals return the requested
 * RouletteID along with the code.
 */
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"
#include "practice/lobby/operations.h"

namespace Practice {

CPData_PlayRouletteAck PlayRoulette(Player& player, const CPData_PlayRouletteReq& request) {
    Account& account = player.account;
    const auto refuse = [&](EErrorCode code) {
        return CPData_PlayRouletteAck{.ErrorCode = code, .RouletteID = request.RouletteID};
    };
    const CRefRoulette* roulette = DataManager::GetRefRoulette(request.RouletteID);
    // Stays null for an unknown roulette too, so the one check below covers both lookups.
    const auto* prizes = roulette ? DataManager::GetRefRouletteRewardGroup(roulette->RouletteType) : nullptr;
    if (!prizes) return refuse(EErrorCode::NOT_FOUND_REFERENCE_TABLE);
    const DateTime now = DateTime::SteadyNow();
    if (ERouletteType(roulette->ID) == ERouletteType::Free) {
        if (account.nextFreeRoulette > now) return refuse(EErrorCode::ROULETTE_HAVE_NOT_FREE_CHANCE);
        // The free roulette never reaches Pay; its price is the wait. After a round at 15:00, the
        // next is refused until the date from NextMidnight has come.
        account.nextFreeRoulette = NextMidnight(now);
    } else if (const auto code = Pay(account, ECostType(roulette->CostType), roulette->CostAmount);
               code != EErrorCode::SUCCESS) {
        return refuse(code);
    }
    const CRefRouletteRewardGroup* prize = ChooseByWeight(*prizes, &CRefRouletteRewardGroup::Prob);
    if (!prize) return refuse(EErrorCode::NOT_FOUND_REFERENCE_TABLE);
    GiveItem(account, prize->ItemType, prize->ItemID, prize->ItemValue);
    // Free and paid rounds both count.
    AdvanceMissions(account, EMissionType::PlayRoulette, 1);
    return {.RouletteID = request.RouletteID,
            .RewardItem = CRewardItem{
                .ItemType = EItemType(prize->ItemType), .ItemID = prize->ItemID, .ItemValue = prize->ItemValue}};
}

}  // namespace Practice
