// What all cards of items do alike.
#pragma once
#include <string>

#include "audio/audio.h"
#include "game/lobby/equipment/cards/equip_state.h"
#include "game/lobby/equipment/cards/ui_equip_stat.h"
#include "ui/controls.h"
#include "world/clip.h"

struct EquipHeader {
    Ref<Label> name, grade, kind, level;
    Ref<Sprite> levelBack, gauge, gaugeBack;
};
void WriteHeader(const EquipHeader& header, const ItemLook& look, int32_t level);
// Yellow: ready for a level.
void ShowGround(const Ref<Sprite>& ground, const GradeGlow& glow, const EquipState& state);

void PaintButton(const Ref<Object>& button, const std::string& sprite);  // "ButtonGold": the next thing to do

struct EquipBuyButton {
    Ref<Object> Btn, objCost, objConstSale;  // the price, as it is and on sale
    Maybe<Label> labelAmount, labelCost, labelIconCost, labelSaleCost, labelOriginalCost;
    Maybe<Sprite> spSaleIcon, spIcon;
    FIELDS(Btn, objCost, objConstSale, labelAmount, labelCost, labelIconCost, labelSaleCost, labelOriginalCost,
           spSaleIcon, spIcon)
    void SetActive(bool isActive) { Show(Btn, isActive); }
    void SetAmount(const std::string& amount) { labelAmount->SetTerm("EquipBtnBuyBundle", amount); }
    void SetCost(const std::string& cost, ECostType type, bool isSale = false, const std::string& originalCost = "");
    void ShowPack(int32_t weaponID, int32_t count);
};
int32_t PackSize(int number);                          // 1 or 2: how many pieces are sold at once
void OnPackBought(int32_t weaponID, EEquipSlot slot);  // the item has been seen, and the player is told

void TellRefused(EErrorCode code);        // lacking money leads to a short shop
EEquipSlot SlotToEquip(EEquipSlot slot);  // that which the inventory has selected, else this one
bool IsEquippedIn(EEquipSlot slot, int32_t equipID);

// The same on the card and in its own popup: cards are spent, the level rises, the numbers run up.
struct LevelUpShow {
    Ref<ClipPlayer> player;
    std::string clip;
    Ref<AudioClip> sound;
    Ref<Object> ready;  // the mark that cards suffice
    Ref<Label> cards, level;
    Ref<Slider> gauge;
    StatRows rows;
    int64_t held = 0, spent = 0;
    int32_t id = 0, oldLevel = 0;
    Ref<Object> btnOut;  // appears at the end
};
Routine PlayLevelUp(Ref<Component> host, LevelUpShow show);
