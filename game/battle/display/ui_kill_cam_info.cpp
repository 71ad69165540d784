/*
 * Fills a panel with the killer's name and weapons and then shows it, until Stop hides it again.
 */
#include "game/battle/display/ui_kill_cam_info.h"

#include "game/battle/display/battle_view.h"
#include "game/battle/player/network_player.h"

COMPONENT(UIKillCamInfo, Component)

static constexpr EEquipSlot SLOTS[] = {EEquipSlot::Weapon1, EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon};

void UIKillCamInfo::Play(NetworkPlayer& killer) {
    LabelUserEquip->SetTerm("IngameKillCampInfo", EscapeText(killer.Name));
    // Ends with the shorter of the two lists, so a layout with two slots shows just the first two
    // weapons.
    for (size_t i = 0; i < ListSlots.size() && i < std::size(SLOTS); ++i) {
        const CBattleEquipInfo* item = BattleView::ItemOf(killer, SLOTS[i]);
        if (!item || !ListSlots[i]) continue;
        ListSlots[i]->Init({.ItemType = EItemType::Equip, .ItemID = item->ID, .ItemValue = item->Level});
        ListSlots[i]->ShowLevel(false);
    }
    Host()->SetActive(true);
}

void UIKillCamInfo::Stop() { Host()->SetActive(false); }
