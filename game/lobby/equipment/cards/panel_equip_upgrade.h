// Shows a level-up that was made while comparing two items: cards are spent, level and stats change.
#pragma once
#include "game/lobby/equipment/cards/equip_card.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"

class PanelEquipUpgrade : public UIPopupPanel {
public:
    Ref<Object> BtnLevelUpOut;
    Ref<ClipPlayer> aniEquipUpgradePopup;
    Ref<Picture> uiTexture;
    Maybe<Label> labelName, labelDistance, labelEquipLevel, labelGrade;
    Ref<Sprite> m_equipLevelBack, sprGauge, sprGaugeBack;
    Maybe<Slider> sliderGauge;
    Maybe<Label> labelLevelCardAmount;
    Ref<Object> objUpgradeEffect;
    Ref<AudioClip> audioLevelUp;
    Ref<UIEquipStatNormalInfo> m_statNormalInfo;  // the row that the others are copied from
    Ref<Grid> uiGrid;
    Color colorStatBack;
    FIELDS(BtnLevelUpOut, aniEquipUpgradePopup, uiTexture, labelName, labelDistance, labelEquipLevel, labelGrade,
           m_equipLevelBack, sprGauge, sprGaugeBack, sliderGauge, labelLevelCardAmount, objUpgradeEffect, audioLevelUp,
           m_statNormalInfo, uiGrid, colorStatBack)

    // Call it before the popup opens, with the item's old level and cards. The popup calls `callback` when it closes.
    using OnClosed = std::function<void(int32_t id)>;
    void Init(int32_t id, int32_t level, EEquipSlot slot, int64_t ownedCards, int64_t requiredCards, OnClosed callback);
    void OnLevelUpOut();
    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void OnBackButton() override;

private:
    void SetUI();

    int32_t m_ID = 0, m_level = 0;
    EEquipSlot m_slot{};
    int64_t m_curAmount = 0, m_needAmount = 0;
    FollowUp m_callback;
    StatRows m_infoList;
};
