// An item's card with all details, and the buttons that equip, level up and buy it.
#pragma once
#include <optional>

#include "game/foundation/mono_behaviour_object.h"
#include "game/lobby/equipment/cards/equip_card.h"
#include "game/screens/click_sound.h"

class UIPopupPanel;

class UIPanelEquip : public MonoBehaviourObject {
public:
    using CBuy = EquipBuyButton;
    struct CurationData {  // an item of the daily offer
        EEquipType EquipType{};
        int32_t BuyCount = 0;  // purchases today
    };
    Ref<ClipPlayer> aniEquipPopup;
    Maybe<Sprite> spIcon;
    Maybe<Label> labelName, labelDesc, labelGrade, labelEquipLevel, labelDistance;
    Ref<Sprite> m_equipLevelBack, sprBG;
    Ref<ClipPlayer> aniBG;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spGradeEpic;
    Ref<Object> m_equipEffectGradeLegend, m_equipped;

    Ref<Grid> m_detailsGrid;  // gauge and description
    Ref<Object> m_cardBar;
    Ref<Slider> sliderGauge;
    Ref<Sprite> spGaugeBack;
    Maybe<Label> m_cardAmount;
    Ref<Object> m_equipUpgradeEffect, m_maxLevel;
    Ref<Object> objConsumable;
    Maybe<Label> labelConsumableNum;

    Ref<Object> objLeftLock, objRightLock;
    Maybe<Label> labelLeftLock, labelRightLock;
    Ref<Object> m_btnEquip, BtnEquipLimited;
    Maybe<Label> labelBtnEquip, labelBtnEquipLimited;
    Ref<ClickSound> uiPlaySoundEquip, uiPlaySoundEquipLimited;
    Ref<Object> m_btnUpgrade;
    Maybe<Label> m_upgradePrice;
    Ref<Object> BtnLevelUpOut, BtnConfirm;
    CBuy NoConsumableBuy, ConsumableBuy_1, ConsumableBuy_2;

    Ref<UIEquipStatNormalInfo> m_statNormalInfo;  // the row that the others are copied from
    Ref<Grid> m_contentRoot;
    Color StatColor_1, StatColor_2;
    Ref<AudioClip> audioLevelUp, audioEquip, audioClick;
    FIELDS(aniEquipPopup, spIcon, labelName, labelDesc, labelGrade, labelEquipLevel, labelDistance, m_equipLevelBack,
           sprBG, aniBG, objEffectGradeEpic, spGradeEpic, m_equipEffectGradeLegend, m_equipped, m_detailsGrid,
           m_cardBar, sliderGauge, spGaugeBack, m_cardAmount, m_equipUpgradeEffect, m_maxLevel, objConsumable,
           labelConsumableNum, objLeftLock, objRightLock, labelLeftLock, labelRightLock, m_btnEquip, BtnEquipLimited,
           labelBtnEquip, labelBtnEquipLimited, uiPlaySoundEquip, uiPlaySoundEquipLimited, m_btnUpgrade, m_upgradePrice,
           BtnLevelUpOut, BtnConfirm, NoConsumableBuy, ConsumableBuy_1, ConsumableBuy_2, m_statNormalInfo,
           m_contentRoot, StatColor_1, StatColor_2, audioLevelUp, audioEquip, audioClick)

    void Init(int32_t equipID, int32_t equipLevel, EEquipSlot slot, std::optional<CurationData> curation);
    void Refresh() { ShowAtLevel(m_EquipLevel); }
    bool IsRuning() const;           // an answer is pending or a level-up is shown
    bool IsLevelUpOutState() const;  // a level-up has played and waits for a tap
    void OnLevelUpOut();

private:
    void Reset();
    void SetInfo();
    void ShowItemLook();
    void ShowCardCount();
    void SetButtons();
    void SetEquipButton(const Ref<Object>& button, const Maybe<Label>& label, const Ref<ClickSound>& sound);
    bool ShowDailyOffer();

    void BindButtons();
    void ClosePopup();
    void Equip();
    void LevelUp();
    void PlayLevelUp();
    Routine PlayLevelUpOutro();
    void BuySmallPack() { BuyPack(PackSize(1)); }
    void BuyLargePack() { BuyPack(PackSize(2)); }
    void BuyPack(int32_t count);
    void BuyDailyOffer();
    void ShowAtLevel(int32_t level);
    bool IsEquipped() const;  // in the slot that Equip() uses
    UIPopupPanel& Popup() const;

    int32_t m_EquipID = 0, m_EquipLevel = 0;
    EEquipSlot m_SlotType{};
    std::optional<CurationData> m_curationData;
    EquipState m_state;  // the item's state when the card was last filled
    StatRows m_infoList;
    bool m_isLevelUp = false;  // a level-up is shown
};
