// Opens a chest: reveals its rewards one by one, then shows all of them with the option to roll again.
//
// The server has already rolled the rewards. While it allows another roll, they are only offered, not yet credited.
#pragma once
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/item_level.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "render/effects.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"

class UIRewardPopupRewardTotal;

class PanelOpenChest : public UIPopupPanel {
public:
    struct CRewardPopUpBox {
        Ref<Object> objRewardBox;
        Ref<Picture> sprBoxTop, sprBoxBottom;
        Maybe<Label> labelRewardNum;
        Ref<Picture> sprEffect;
        FIELDS(objRewardBox, sprBoxTop, sprBoxBottom, labelRewardNum, sprEffect)
        void SetBoxIcon(int32_t chestID);
        void SetRewardNum(size_t count);
    };
    Ref<Object> BtnSkip, objSkip, BtnOK, BtnTouchSkip, objRewardEffect;
    Ref<ClipPlayer> aniRewardBox;
    CRewardPopUpBox m_uiRewardBox;
    Ref<Object> objReward;
    Maybe<Label> labelRewardName;
    Ref<Object> objEarn, objIconGold, objIconCash, objTotalIconGold, objTotalIconCash;
    Ref<ParticleSystem> parGold, parCash;
    Maybe<Label> labelGetEarn, labelTotalEarn;
    Ref<ClipPlayer> aniGetEarn;
    Ref<Object> objEquip;
    Maybe<Label> labelGrade, labelDistance, labelEquipLevel, labelEquipCount, labelConsumableNum, labelDuplicationNum;
    Ref<Picture> textureEquipIcon;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spGradeEpic;
    Ref<Object> objGradeBar;
    Maybe<Sprite> spGradeBar;
    Ref<Object> objEffectGradeLegend, objUpgradeEffect, objLevelBar;
    Maybe<Slider> sliderLevelGauge;
    Maybe<Sprite> sprLevelBack, sprLevelGaugeBack;
    Ref<Object> objLevelUp, objNewEquip;
    Ref<ClipPlayer> aniLevelUpEquip, aniNewEquip;
    Ref<Object> objRewardTotal, objRewardTotalBtn;
    Ref<UIRewardPopupRewardTotal> uiRewardPopupRewardTotal;
    Ref<AudioClip> audioIntroEffect, audioOpenEffect, audioGetEffect, audioGetGold, audioGetCash, audioGetEquip,
        audioGetVehicle, audioGetNew;
    FIELDS(BtnSkip, objSkip, BtnOK, BtnTouchSkip, objRewardEffect, aniRewardBox, m_uiRewardBox, objReward,
           labelRewardName, objEarn, objIconGold, objIconCash, objTotalIconGold, objTotalIconCash, parGold, parCash,
           labelGetEarn, labelTotalEarn, aniGetEarn, objEquip, labelGrade, labelDistance, labelEquipLevel,
           labelEquipCount, labelConsumableNum, labelDuplicationNum, textureEquipIcon, objEffectGradeEpic, spGradeEpic,
           objGradeBar, spGradeBar, objEffectGradeLegend, objUpgradeEffect, objLevelBar, sliderLevelGauge, sprLevelBack,
           sprLevelGaugeBack, objLevelUp, objNewEquip, aniLevelUpEquip, aniNewEquip, objRewardTotal, objRewardTotalBtn,
           uiRewardPopupRewardTotal, audioIntroEffect, audioOpenEffect, audioGetEffect, audioGetGold, audioGetCash,
           audioGetEquip, audioGetVehicle, audioGetNew)

    // Call it before the screen opens. The slot is 0 for chests without one.
    void SetInfo(const CChestRewardInfo& info, uint8_t slot, EChestType type, FollowUp onEnd);
    void OnIn(bool isFirstCall) override;
    void OnOut() override { m_endChestEvent(); }
    void OnBackButton() override;  // opens the chest, and reveals only new items

    // -- accepting or rolling again
    void AcceptRewards();  // leaves the screen open
    void Accept();         // accepts the offered rewards and closes the screen
    void Retry();
    void OnOpenChestAck(const std::optional<CChestRewardInfo>& info, EErrorCode code);

private:
    bool AreRewardsOffered() const { return m_rewardInfo.RemainRetryCnt > 0; }

    // -- the reveal
    void SetUI();
    Routine PlayRewardBoxIntro();
    void PlayRewardBoxOpen();
    Routine RevealRewards();
    Routine ShowReward(CRewardItem reward);
    Routine AnimateMoneyCount(CRewardItem reward);
    Routine AnimateCardCount(CRewardItem reward);
    Routine ShowBadge(Ref<Object> badge, Ref<ClipPlayer> player, std::string clip);
    Routine PlayOrSkip(Ref<ClipPlayer> player, std::string clip);
    Routine Animate(float seconds, std::function<void(float progress)> onProgress);
    void ShowTotals();
    void OnTouchSkip();
    void OnSkip();

    // -- new items and totals
    bool IsNew(int32_t itemID) const;
    void FetchPictures();
    bool MarkIfNew(const CRewardItem& reward);
    void SkipItemChek();
    int64_t TotalOf(int64_t ownedAmount, const std::function<bool(const CRewardItem&)>& isCounted) const;
    int64_t GetTotalEarnAmount(EItemType type) const;
    int64_t GetTotalEquipAmount(int32_t itemID) const;

    // -- the card
    void SetRewardItem(const CRewardItem& reward);
    void SetMoneyCard(const CRewardItem& reward);
    void SetEquipCard(const CRewardItem& reward);
    void SetEquipUI(int32_t itemID, int32_t level, bool hasLevel);

    CChestRewardInfo m_rewardInfo;           // has an entry for each card, whether already shown or not
    std::vector<CRewardItem> m_rewardItems;  // still to be shown
    uint8_t m_slot = 0;
    EChestType m_eChestType{};
    FollowUp m_endChestEvent;
    std::vector<int32_t> m_newEquiplist;  // already marked as new
    bool m_isSkip = false;                // the player skips the remaining rewards, except for new items
    bool m_isTouchSkip = false;           // the current reward's animations jump to their ends
    bool m_isRewardGeting = false, m_isNewItem = false, m_isLevelUp = false;
    int32_t m_itemID = 0, m_duplicationEquipCount = 0;  // current item; its cards shown so far
    LevelUpCost m_level;                                // cost of the shown item's next level
};

// Opens the screen with a chest's rewards. Returns false, without running onEnd, if the scene has no such screen.
bool RevealChest(const CChestRewardInfo& reward, EChestType type, FollowUp onEnd = {}, uint8_t slot = 0);
