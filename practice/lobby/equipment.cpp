/*
 * Answers a player's requests to equip an item, level it up, or buy a pack of stackable weapons.
 * Each handler checks the whole request before it changes the account. Pay comes as the last
 * check, since it takes the money at once.
 */
#include "game/rules/item_level.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

CPData_AttachEquipAck AttachEquip(Player& player, const CPData_AttachEquipReq& request) {
    Account& account = player.account;
    CEquipInfo* item = account.FindEquip(request.EquipID);
    CPData_AttachEquipAck answer{.EquipID = request.EquipID};
    if (!item)
        answer.ErrorCode = EErrorCode::EQUIP_NOT_FOUND_EQUIP;
    else if (!FitsSlot(*item, request.Slot))
        answer.ErrorCode = EErrorCode::EQUIP_FAILED_ATTACH;
    if (answer.ErrorCode != EErrorCode::SUCCESS) return answer;
    // Runs before item->Slot changes, because the other item takes over the old slot. Moving an
    // item from Weapon2 to Weapon1 sends the one in Weapon1 to Weapon2.
    for (CEquipInfo& other : account.equips)
        if (other.Slot == request.Slot) other.Slot = item->Slot;  // swaps equipped weapons, or puts the other item away
    item->Slot = request.Slot;
    return answer;
}

CPData_LevelUpEquipAck LevelUpEquip(Player& player, const CPData_LevelUpEquipReq& request) {
    CEquipInfo* item = player.account.FindEquip(request.EquipID);
    const auto answer = [&](EErrorCode code) {
        return CPData_LevelUpEquipAck{.ErrorCode = code, .EquipID = request.EquipID};
    };
    if (!item) return answer(EErrorCode::EQUIP_NOT_FOUND_EQUIP);
    const LevelUpCost levelUpCost = LevelUpCostOf(item->ID, item->Level);
    if (levelUpCost.isMaxLevel || IsStackable(item->ID)) return answer(EErrorCode::EQUIP_MAX_LEVEL);
    // Must precede Pay: a refusal after it would cost the player gold.
    if (!levelUpCost.AreCardsEnough(item->Count)) return answer(EErrorCode::EQUIP_NOT_ENOUGH_CARD_COUNT);
    const EErrorCode code = Pay(player.account, ECostType::Gold, levelUpCost.gold);
    if (code != EErrorCode::SUCCESS) return answer(code);
    item->Count -= levelUpCost.cards;
    item->Level = levelUpCost.nextLevel;
    return answer(EErrorCode::SUCCESS);
}

CPData_BuyWeaponAck BuyWeapon(Player& player, const CPData_BuyWeaponReq& request) {
    const CRefWeapon* weapon = DataManager::GetRefWeapon(request.WeaponID);
    // The client sends the count, so only the two configured sizes pass. A negative count would
    // make the price negative, and Pay would add money.
    const bool isPackSize = request.BuyCount == DataManager::GetRefCommonconfigValueToInt("ConsumableWeaponType1Cnt") ||
                            request.BuyCount == DataManager::GetRefCommonconfigValueToInt("ConsumableWeaponType2Cnt");
    if (!weapon || !IsStackable(weapon->ID) || !isPackSize || weapon->AppearanceStage > player.account.maxArena)
        return Refusal{EErrorCode::EQUIP_NOT_FOUND_EQUIP};
    // The cast comes before the multiplication, so the product is computed in 64 bits.
    const EErrorCode code = Pay(player.account, ECostType(weapon->CostType), int64_t(weapon->Cost) * request.BuyCount);
    if (code == EErrorCode::SUCCESS) GiveEquip(player.account, weapon->ID, request.BuyCount);
    return {.Result = code};
}

}  // namespace Practice
