#include "game/battle/display/ui_kill_cam_info.h"

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/player/network_player.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/utility_objects.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/screen_assets.h"

COMPONENT(UIKillCamInfo, Component)

static constexpr EEquipSlot SLOTS[] = {EEquipSlot::Weapon1, EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon};

// True if the item is the weapon, or can turn into it.
static bool IsOrBecomesWeapon(const CBattleEquipInfo& item, int32_t weapon) {
    const auto other = CommonDefine::GetWeaponEffectValue(item.ID, item.Level, EEffectType::ChangeWeapon);
    return item.ID == weapon || (other && other->Value1 == weapon);
}

void UIKillCamInfo::Play(NetworkPlayer& killer, int32_t weapon) {
    LabelUserEquip->SetTerm("IngameKillCampInfo", EscapeText(killer.Name));
    const CRefWeapon* const killingWeapon = DataManager::GetRefWeapon(weapon);
    labelWeapon->SetTerm(killingWeapon ? killingWeapon->WeaponName : "");
    for (size_t i = 0; i < ListSlots.size() && i < std::size(SLOTS); ++i) {
        const CBattleEquipInfo* item = BattleView::ItemOf(killer, SLOTS[i]);
        const bool isKillingWeapon = killingWeapon && item && IsOrBecomesWeapon(*item, weapon);
        Utility::SetActive(ListSlots[i].mark, isKillingWeapon);
        const CRefWeapon* row = isKillingWeapon ? killingWeapon : item ? DataManager::GetRefWeapon(item->ID) : nullptr;
        if (!row) continue;
        ShowImage(ListSlots[i].icon, Format("IconWeapon^{0}", row->WeaponAssetID), QueltoAssetEnum::IconWeapon);
        ListSlots[i].grade->SetSprite(Format("IconLevel{0}", row->Grade - 1));
    }
    Host()->SetActive(true);
}

void UIKillCamInfo::Stop() { Host()->SetActive(false); }
