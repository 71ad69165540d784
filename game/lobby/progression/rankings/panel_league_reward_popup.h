// Shows the reward for the player's place in a season. A tap collects it, then another popup presents it.
#pragma once
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

struct RankGift;

class PanelLeagueRewardPopup : public UIPopupPanel {
public:
    Ref<Object> btnOnlyCash, btnClose, objChest, objMoney, objMyLeague;
    Ref<Picture> textureDivisionIcon;
    Maybe<Label> labelDivisionName, labelDivisionNumber;
    Ref<Object> objGoldRush;
    Maybe<Label> labelGoldRushRank;
    Ref<Picture> textureBoxTop, textureBoxBottom;
    Maybe<Label> labelBoxName;
    Ref<Picture> TextureMoneyIcon;
    Maybe<Label> labelMoney;
    ERankingType rankingType{};
    FIELDS(btnOnlyCash, btnClose, objChest, objMoney, objMyLeague, textureDivisionIcon, labelDivisionName,
           labelDivisionNumber, objGoldRush, labelGoldRushRank, textureBoxTop, textureBoxBottom, labelBoxName,
           TextureMoneyIcon, labelMoney, rankingType)
    FollowUp onClose;

    void OnIn(bool isFirstCall) override;
    void OnOut() override { onClose(); }
    void OnBackButton() override { OnClickEvent(btnClose); }
    void OnClickEvent(Ref<Object> button);
    void OnRecvGiftAck(EErrorCode code, int64_t giftID);

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    void ShowRank(const RankGift& reward);
    void ShowGift(const CGiftInfo& gift);
    bool ShowReceivedGift(const CGiftInfo& gift);

    bool m_isGiftRefused = false;  // the server refused; btnClose now closes the popup without the gift
    int64_t m_giftID = 0;          // the gift being collected, or 0
};
