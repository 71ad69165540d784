// Shows a chest's contents and, in the shop or for a won chest, the button to buy, unlock or open it.
#pragma once
#include "audio/audio.h"
#include "core/datetime.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
struct CRefChestInfo;
}

class PanelBoxPopup : public UIPopupPanel {
public:
    using Type = CommonDefine::ChestBoxPopupType;
    struct ChestBoxMinGuarantee {
        Ref<Object> objContents;
        Maybe<Label> labelValue, labelGrade;
        Maybe<Sprite> spIcon;
        FIELDS(objContents, labelValue, labelGrade, spIcon)
    };
    Ref<Object> BtnClose, BtnCash, BtnAD, BtnOpen, BtnOnlyCash, BtnComfirm, BtnWinChestOpenNow, BtnStartUnlock;
    Ref<Object> objTime, objOtherBoxUnlocking, objBonusRate;
    Ref<Picture> texIconTop, texIconBottom;
    Maybe<Label> labelChestName, labelUnlockingTime, labelOpenCash, labelBuyCash, labelTotalItemCount, labelReduceTime,
        labelMinGold, labelOtherBoxUnlockingCost, labelStartUnlockTime, labelBonusRate;
    Ref<Grid> uiGridGuarantee;
    ChestBoxMinGuarantee m_minGuarantee_1, m_minGuarantee_2;
    Ref<AudioClip> audioBuy;
    FIELDS(BtnClose, BtnCash, BtnAD, BtnOpen, BtnOnlyCash, BtnComfirm, BtnWinChestOpenNow, BtnStartUnlock, objTime,
           objOtherBoxUnlocking, objBonusRate, texIconTop, texIconBottom, labelChestName, labelUnlockingTime,
           labelOpenCash, labelBuyCash, labelTotalItemCount, labelReduceTime, labelMinGold, labelOtherBoxUnlockingCost,
           labelStartUnlockTime, labelBonusRate, uiGridGuarantee, m_minGuarantee_1, m_minGuarantee_2, audioBuy)

    // Call one of these before the popup opens: the first for a won chest that is being unlocked, the second for other
    // won chests, the third for the shop, the last for rankings.
    void SetInfo(DateTime openTime, int32_t chestID, uint8_t slot, EChestType type, Type popupType, FollowUp onUnlock);
    void SetInfo(int32_t chestID, uint8_t slot, EChestType type, Type popupType, FollowUp onUnlock);
    void SetInfo(int32_t chestID, int32_t price, int32_t productID, int32_t bonusRate, EChestType type, Type popupType);
    void SetInfo(int32_t chestID, Type popupType);

    void OnIn(bool isFirstCall) override;
    void OnUpdate() override;
    void OnBackButton() override { Close(); }

protected:
    void OnEnable() override;

private:
    const NORQ::ReferenceTable::CRefChestInfo* ChestRow() const;
    void Close();  // ignored while an answer is awaited
    void Init();
    void SetUI();
    void SetGuarantees(const NORQ::ReferenceTable::CRefChestInfo& chest);
    static void SetGuarantee(const ChestBoxMinGuarantee& guarantee, int32_t amount, EEquipGrade grade);
    bool IsInTutorial() const;
    void PointHandInTutorial(const Ref<Object>& button);
    void StartUnlock();
    void OpenNow(EOpenChestOptions options);
    void AwaitChest();
    void RewardAds();
    void OnEndProduct() { OutNow(); }  // after a purchase or its refusal
    void OnUnlockWinChestAck(EErrorCode code);
    void OnOpenChestAck(const std::optional<CChestRewardInfo>& info, EErrorCode code);

    Type m_popupType = Type::NONE;
    EChestType m_eChestType{};
    int32_t m_chestID = 0;
    uint8_t m_chestSlot = 0;  // from 1
    DateTime m_openTime;
    FollowUp m_callBack;  // runs when the unlocking has begun
    struct Offer {
        int32_t productID = 0, price = 0, bonusRate = 0;
    } m_offer;
    bool m_isUnlocked = false;
};
