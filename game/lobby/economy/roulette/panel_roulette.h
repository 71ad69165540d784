// The screen around the two wheels of fortune, a free one and a paid one: money, and the buttons that accept a prize
// and list all prizes.
#pragma once
#include "game/lobby/economy/roulette/prizes.h"
#include "game/net/protocol/shared_records.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class AudioClip;
class ParticleSystem;
class TouchArea;
class UIRoulette;

class PanelRoulette : public UIPopupPanel {
public:
    Ref<UIRoulette> uiFreeRoulette, uiPremiumRoulette;
    Ref<ClipPlayer> aniRoulette;
    Ref<Object> BtnSlotInfo, BtnClose, BtnAccept, BtnGameMoney, BtnCash;
    Maybe<Label> labelTitle, labelGold, labelCash;
    Ref<ParticleSystem> parGold, parCash;
    Ref<ClipPlayer> aniAccept;
    Ref<AudioClip> audioGold, audioCash, audioBuy;
    Ref<TouchArea> colliderAccept;
    Ref<ClipPlayer> aniPresenter;  // the figure that cheers when the player wins
    FIELDS(uiFreeRoulette, uiPremiumRoulette, aniRoulette, BtnSlotInfo, BtnClose, BtnAccept, BtnGameMoney, BtnCash,
           labelTitle, labelGold, labelCash, parGold, parCash, aniAccept, audioGold, audioCash, audioBuy,
           colliderAccept, aniPresenter)

    FollowUp onOut;
    void SetType(FreeWheel isFree) { m_isFree = isFree; }  // call it before the screen opens
    void OnPlayRouletteAck(int32_t rouletteID, const CRewardItem& rewardItem);

    // -- called by the wheels
    void BtnCloseDisable();                                      // hides the close button during a spin
    void DifferenceMoney(int32_t costType, int32_t costAmount);  // subtracts the price of a spin
    void PlayCheering();
    void RuletteResult();  // lets the player accept the prize
    void RouletteResultEffect(EItemType type, std::function<void()> callback);
    void RouletteResultEffectEnd();
    void RouletteChange();  // replaces the free wheel with the paid one

    void OnIn(bool isFirstCall) override;
    void OnOut() override { onOut(); }
    void OnBackButton() override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    Ref<UIRoulette> Wheel() const { return m_isFree ? uiFreeRoulette : uiPremiumRoulette; }
    bool IsPlaying() const;
    void SetUI();
    void ShowMoney();
    void OnMoneyChanged();
    Routine AnimateMoneyCount(bool isCash);
    void Accept();
    void ShowAcceptButton(bool isShown);
    void GoToShop(EShopType section);

    bool m_isFree = false;
    int64_t m_cash = 0, m_gold = 0;  // displayed amounts, without a prize that has yet to be counted up
    RoutineHandle m_countRoutine;
};
