// Functions that the item cards share: appearance, buying packs, refusals and the level-up animation.
#pragma once
#include <string>

#include "audio/audio.h"
#include "game/lobby/equipment/cards/equip_state.h"
#include "game/lobby/equipment/cards/ui_equip_stat.h"
#include "game/net/protocol/error_codes.h"
#include "ui/controls.h"
#include "world/clip.h"

struct EquipHeader {
    Ref<Label> name, grade, kind, level;
    Ref<Sprite> levelBack, gauge, gaugeBack;
};
void WriteHeader(const EquipHeader& header, const ItemLook& look, int32_t level);
// Draws the background behind the item, yellow if the item can be levelled up.
void ShowBackground(const Ref<Sprite>& background, const GradeGlow& glow, const EquipState& state);

void PaintButton(const Ref<Object>& button, const std::string& sprite);  // "ButtonGold" for the main action

struct EquipBuyButton {
    Ref<Object> Btn, objCost, objConstSale;  // the last two: normal price, sale price
    Maybe<Label> labelAmount, labelCost, labelIconCost, labelSaleCost, labelOriginalCost;
    Maybe<Sprite> spSaleIcon, spIcon;
    FIELDS(Btn, objCost, objConstSale, labelAmount, labelCost, labelIconCost, labelSaleCost, labelOriginalCost,
           spSaleIcon, spIcon)
    void SetActive(bool isActive) { Show(Btn, isActive); }
    void SetAmount(const std::string& amount) { labelAmount->SetTerm("EquipBtnBuyBundle", amount); }
    void SetCost(const std::string& cost, ECostType type, bool isSale = false, const std::string& originalCost = "");
    void ShowPack(int32_t weaponID, int32_t count);
};
int32_t PackSize(int packNumber);                      // pieces in the small pack (1) or the large one (2)
void OnPackBought(int32_t weaponID, EEquipSlot slot);  // marks the item as seen and shows a notice

void ShowRefusal(EErrorCode code);        // opens a small shop if money is missing, else shows a notice
EEquipSlot SlotToEquip(EEquipSlot slot);  // the inventory's selected slot, or `slot` if there is none
bool IsEquippedIn(EEquipSlot slot, int32_t equipID);

// The level-up animation of UIPanelEquip and PanelEquipUpgrade: cards are spent, level and stats change.
struct LevelUpAnimation {
    Ref<ClipPlayer> player;
    std::string clip;
    Ref<AudioClip> sound;
    Ref<Object> readyMark;  // marks an item with enough cards for a level-up
    Ref<Label> cards, level;
    StatRows rows;
    int64_t ownedCards = 0, requiredCards = 0;  // before the level-up
    int32_t oldLevel = 0;
    Ref<Object> closeButton;  // appears at the end
};
Routine PlayLevelUp(Ref<Component> owner, LevelUpAnimation anim);
