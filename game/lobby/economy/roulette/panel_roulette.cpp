/*
 * Surrounds the wheel in use with money labels and buttons, and follows its spin through calls
 * from the wheel. BtnCloseDisable comes at the start, DifferenceMoney with the answer,
 * RuletteResult when the prize has been presented, and RouletteResultEffect after the player
 * accepts it. During a spin the displayed m_gold and m_cash may differ from the account's balance,
 * so that the labels don't reveal the prize early. The free wheel ends in RouletteChange, which
 * hands over to the paid one.
 */
#include "game/lobby/economy/roulette/panel_roulette.h"

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/money.h"
#include "game/lobby/economy/roulette/panel_roulette_prize_popup.h"
#include "game/lobby/economy/roulette/ui_roulette.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"
#include "render/effects.h"
#include "ui/touch_area.h"

COMPONENT(PanelRoulette, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }

void PanelRoulette::OnWake() {
    Clicked(BtnSlotInfo).Set(this, [this] {
        OpenPopup<PanelRoulettePrizePopup>([this](PanelRoulettePrizePopup& list) { list.SetType(m_isFree); });
    });
    Clicked(BtnClose).Set(this, [this] {
        if (!IsPlaying()) Out();
    });
    Clicked(BtnAccept).Set(this, [this] { Accept(); });
    Clicked(BtnGameMoney).Set(this, [this] { GoToShop(EShopType::Gold); });
    Clicked(BtnCash).Set(this, [this] { GoToShop(EShopType::Cash); });
    QueltoNetwork::Instance().OnPlayRouletteAck.Set(this, &PanelRoulette::OnPlayRouletteAck);
}
void PanelRoulette::OnEnable() { Listen(Account().OnNotifyMoneyInfoEvent, &PanelRoulette::OnMoneyChanged); }

void PanelRoulette::OnIn(bool) {
    Show(uiFreeRoulette, m_isFree);
    Show(uiPremiumRoulette, !m_isFree);
    ShowAcceptButton(false);
    Utility::Replay(aniRoulette, m_isFree ? "RouletteFreeIntro" : "RoulettePremiumIntro");
    SetUI();
}

void PanelRoulette::OnBackButton() {
    if (!IsPlaying()) UIPopupPanel::OnBackButton();
}

// Asks the wheel in use alone, because the free wheel still counts as playing after RouletteChange
// has replaced it.
bool PanelRoulette::IsPlaying() const { return Wheel() && Wheel()->IsPlaying(); }

void PanelRoulette::SetUI() {
    labelTitle->SetTerm(m_isFree ? "RouletteFreeCaps" : "RoulettePremiumCaps");
    if (IsPlaying()) return;  // a spin has begun: keeps the close button hidden
    // A running count writes the label itself and ends with ShowMoney.
    if (!m_countRoutine.IsRunning()) ShowMoney();
    Show(BtnClose);
}

void PanelRoulette::GoToShop(EShopType section) {
    if (IsPlaying()) return;
    LobbyScreens::Get().OpenShop(section);
    Out();
}

// -- money

void PanelRoulette::ShowMoney() {
    m_countRoutine.Stop();
    m_gold = Account().Gold();
    m_cash = Account().Cash();
    labelGold->SetText(Format("{0:n0}", m_gold));
    labelCash->SetText(Format("{0:n0}", m_cash));
}

void PanelRoulette::OnMoneyChanged() {
    // During a spin the balance may already contain the prize, and during a count the label is on
    // its way to the balance.
    if (!IsPlaying() && !m_countRoutine.IsRunning()) ShowMoney();
}

// Works on the displayed amounts, not on the account. If 1000 gold is displayed and a spin costs
// 100, the label drops to 900, and AnimateMoneyCount later counts a gold prize up from there.
void PanelRoulette::DifferenceMoney(int32_t costType, int32_t costAmount) {
    if (!m_isFree) PlaySound(audioBuy);
    if (ECostType(costType) == ECostType::Cash) labelCash->SetText(Format("{0:n0}", m_cash -= costAmount));
    if (ECostType(costType) == ECostType::Gold) labelGold->SetText(Format("{0:n0}", m_gold -= costAmount));
}

Routine PanelRoulette::AnimateMoneyCount(bool isCash) {
    // The balance is read after this wait, so the count ends at the amount that is valid then.
    co_await Seconds(1);
    if (isCash)
        co_await CountTo(labelCash, m_cash, Account().Cash());
    else
        co_await CountTo(labelGold, m_gold, Account().Gold());
    ShowMoney();
}

// -- spin and prize

void PanelRoulette::OnPlayRouletteAck(int32_t, const CRewardItem& rewardItem) {
    if (Wheel()) Wheel()->OnPlayRouletteAck(rewardItem);
}

void PanelRoulette::BtnCloseDisable() {
    // Stops a count that still runs for the last prize, so that DifferenceMoney subtracts from the
    // full balance.
    ShowMoney();
    Show(BtnClose, false);
}

void PanelRoulette::PlayCheering() {
    if (!aniPresenter) return;
    aniPresenter->Play("win 1", {.fadeSeconds = 0.1f});
    // Queued, so that the figure returns to standing after the cheer instead of cutting it off.
    aniPresenter->Play("stand", {.fadeSeconds = 0.3f, .isQueued = true});
}

void PanelRoulette::ShowAcceptButton(bool isShown) {
    Show(BtnAccept, isShown);
    // The touch area has to be switched along with the button, because Accept disables it.
    if (colliderAccept) colliderAccept->SetEnabled(isShown);
}
void PanelRoulette::RuletteResult() { ShowAcceptButton(true); }

void PanelRoulette::Accept() {
    // A prize can be accepted once per spin; the wheel sets its flag in PlayAccept.
    if (!Wheel() || Wheel()->IsAccept()) return;
    if (colliderAccept) colliderAccept->SetEnabled(false);
    Utility::Replay(aniAccept, "RouletteBtnDisable");
    Wheel()->PlayAccept();
}

void PanelRoulette::RouletteResultEffect(EItemType type, std::function<void()> callback) {
    const bool isCash = type == EItemType::Cash;
    const Ref<ParticleSystem> coins = isCash ? parCash : type == EItemType::Gold ? parGold : Ref<ParticleSystem>();
    // Prizes other than gold and cash have no coins to play, so the wheel goes on at once.
    if (!coins) return callback();
    PlaySound(isCash ? audioCash : audioGold);
    Start(Utility::coParticleSystemPlay(coins, std::move(callback)));
    m_countRoutine = Start(AnimateMoneyCount(isCash));
}

void PanelRoulette::RouletteResultEffectEnd() {
    ShowAcceptButton(false);
    Show(BtnClose);
    // Writes the balance, unless the count for the prize is still running.
    OnMoneyChanged();
}

void PanelRoulette::RouletteChange() {
    if (!m_isFree) return;
    // Switched before the animation: from here on Wheel() and the prize list refer to the paid
    // wheel, and a second call returns above.
    m_isFree = false;
    Utility::PlayAndHide(aniAccept, "RouletteBtnDisable");
    Show(uiPremiumRoulette);
    Utility::PlayCallback(aniRoulette, "RouletteChange", [this] {
        Show(uiFreeRoulette, false);
        SetUI();
    });
}
