// One of the two item cards in the comparison.
#pragma once
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/lobby/equipment/cards/equip_card.h"

// Holds the widgets of a card along with the item it shows. SetInfo or SetEmpty has to run before
// the getters are useful, since they return what was stored or computed at that time and not the
// player's present data. The owner attaches its handlers to the public buttons and reads the
// getters to build its requests.
class UIEquipCompareInfo : public MonoBehaviourObject {
public:
    using CBuy = EquipBuyButton;
    // BtnEquip and BtnEquiped are never shown together: the role given to SetInfo picks one, and
    // it appears only if the item can be equipped.
    Ref<Object> BtnEquip, BtnEquiped, BtnLevelUp, ObjLock;
    Ref<Picture> uiTexture;
    Maybe<Label> labelName, labelGrade, labelDistance, labelEquipLevel, labelLock;
    Ref<Sprite> m_equipLevelBack;
    Maybe<Slider> sliderGauge;
    Ref<Sprite> sprGauge, sprGaugeBack, sprBG;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> sprGradeEpic;
    Ref<Object> objEffectGradeLegend;
    Ref<ClipPlayer> aniBG;
    Ref<Object> objEquiped, objLevelGauge, objConsumable;
    Maybe<Label> labelConsumableNum;
    Ref<Object> objUpgradeEffect, objMaxLevel;
    Maybe<Label> labelLevelUpPrice, labelLevelCardAmount;
    Ref<Object> objNeedCountLevelUpGuide;
    Maybe<Label> labelNeedCountLevelUpGuide;
    CBuy ConsumableBuy_1, ConsumableBuy_2;
    Ref<Object> objItem, objEmpty;  // one of them is shown
    FIELDS(BtnEquip, BtnEquiped, BtnLevelUp, ObjLock, uiTexture, labelName, labelGrade, labelDistance, labelEquipLevel,
           labelLock, m_equipLevelBack, sliderGauge, sprGauge, sprGaugeBack, sprBG, objEffectGradeEpic, sprGradeEpic,
           objEffectGradeLegend, aniBG, objEquiped, objLevelGauge, objConsumable, labelConsumableNum, objUpgradeEffect,
           objMaxLevel, labelLevelUpPrice, labelLevelCardAmount, objNeedCountLevelUpGuide, labelNeedCountLevelUpGuide,
           ConsumableBuy_1, ConsumableBuy_2, objItem, objEmpty)

    using Equipped = Flag<struct EquippedTag>;
    // This is the card's role in the comparison, not the item's state. A card set as NOT_EQUIPPED
    // may show an item that is in a slot, and then objEquiped is still shown.
    static constexpr Equipped EQUIPPED = true, NOT_EQUIPPED = false;
    void SetInfo(int32_t id, int32_t level, EEquipSlot slot, Equipped isEquiped);
    void SetEmpty();
    int32_t GetID() const { return m_ID; }
    int32_t GetLevel() const { return m_level; }
    EEquipSlot GetSlot() const { return m_slot; }
    // The count from the last SetInfo. It doesn't follow a level-up until the card is redrawn, and
    // the upgrade animation depends on that.
    int64_t GetCurAmount() const { return m_state.count; }
    int64_t GetNeedLevelUpCardAmount() const { return m_state.level.cards; }

private:
    void SetUI();
    void SetButtons();

    int32_t m_ID = 0, m_level = 0;
    EEquipSlot m_slot{};
    bool m_isEquiped = false;
    // A snapshot that each SetInfo replaces as a whole, so no flag or lock survives from the item
    // before.
    EquipState m_state;
};
