/*
 * Runs one wheel from the press on the start button to the accepted prize. StartSpin checks the
 * money and sends the request, and the answer reaches OnPlayRouletteAck through PanelRoulette. The
 * prize is known before the disc turns: Spin merely leads to the slot chosen for it. After the
 * player accepts, PlayAccept presents the prize, and then the paid wheel returns to EndSpin while
 * the free one gives way to the paid one. While isPlaying is set, no other spin starts, and
 * PanelRoulette stays open and leaves its money labels alone.
 */
#include "game/lobby/economy/roulette/ui_roulette.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/roulette/prizes.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/extension_method.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/screen_assets.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(UIRoulette, MonoBehaviourObject)

static constexpr float SLOT_DEGREES = 36, FULL_TURN = 360, FAST_DEGREES = 5 * FULL_TURN;
static constexpr float FAST_SECONDS = 3, BRAKE_SECONDS = 2, CENTERING_SECONDS = 0.8f;

static const CRefRoulette* RowOf(FreeWheel isFree) { return DataManager::GetRefRoulette(RouletteID(isFree)); }
// Slot 0 reaches from -18 to 18 degrees, so an angle of 17 gives 0 and an angle of 19 gives 1.
static int PegAt(float angle) { return int(std::floor(angle / SLOT_DEGREES + 0.5f)); }  // 0.5: pegs are between slots

// The wheel must be placed below a PanelRoulette, since the result is dereferenced.
PanelRoulette& UIRoulette::ParentScreen() const { return *Host()->Above<PanelRoulette>(); }

void UIRoulette::OnWake() {
    Clicked(BtnStart).Set(this, [this] { StartSpin(); });
}

void UIRoulette::OnEnable() {
    // A spin that was cut off by hiding the screen must not block the start and close buttons
    // afterwards.
    isPlaying = isBtnAccept = false;
    Show(objReusltEffect, false);
    Show(BtnStart);
    constexpr bool isOnEnable = true;
    SetUI(isOnEnable);
}

// -- display

void UIRoulette::SetUI(bool isOnEnable) {
    m_SelectRouletteIndex = -1;
    TurnDisc(0);
    SetPrice();
    const std::vector<CRefRouletteRewardGroup>& prizes = PrizesOf(IsFree);
    // Slots beyond the last prize are blanked, but if the tables have no prizes, the slots stay as
    // they are.
    for (size_t i = 0; !prizes.empty() && i < m_listSlot.size(); ++i) {
        if (i < prizes.size())
            SetSlot(i, EItemType(prizes[i].ItemType), prizes[i].ItemID, prizes[i].ItemValue);
        else
            SetSlotUI(i, {}, 0);
    }
    if (isOnEnable) Utility::Replay(aniLight, "RouletteLightDefault");
}

void UIRoulette::SetPrice() {
    const CRefRoulette* roulette = RowOf(IsFree);
    if (IsFree || !roulette) return;
    const Price price = PriceOf(roulette->CostType, roulette->CostAmount);
    // A price without an icon is written as a dollar amount instead.
    const bool isGameMoney = !price.icon.empty();
    Show(m_priceInfo.objGameMoney, isGameMoney);
    Show(m_priceInfo.labelInAppPurchase, !isGameMoney);
    m_priceInfo.iconGameMoney->SetSprite(price.icon);
    m_priceInfo.labelGameMoney->SetText(Format("{0:n0}", roulette->CostAmount));
    m_priceInfo.labelInAppPurchase->SetText(Format("${0}", roulette->CostAmount));
}

void UIRoulette::SetSlot(size_t index, EItemType type, int32_t itemID, int32_t count) {
    if (IsMoney(type) || type == EItemType::Equip) SetSlotUI(index, LookOfPrize(type, itemID), count);
}

void UIRoulette::SetSlotUI(size_t index, const RewardLook& prize, int32_t count) {
    Slot& slot = m_listSlot[index];
    if (m_glowingSlot) m_glowingSlot->Stop();
    m_glowingSlot = IsLegend(prize) ? slot.aniLegend : Ref<ClipPlayer>();
    Show(slot.objBGLegend, IsLegend(prize));
    Utility::Replay(m_glowingSlot, index % 2 == 0 ? "RouletteLegendBG2" : "RouletteLegendBG1");
    WriteName(slot.labelName, prize, colorTintName);
    slot.labelNum->SetText(count > 0 ? Format("{0:n0}", count) : "");
    TintLabel(slot.labelNum, prize, colorTintNum);
    if (!prize.image.empty()) ShowImage(slot.icon, prize.image, prize.imageKind);
}

void UIRoulette::SetResultUI(const CRewardItem& prize) {
    const RewardLook look = LookOfPrize(prize.ItemType, prize.ItemID, 2);
    ShowImage(m_resultInfo.icon, look.image, look.imageKind);
    m_resultInfo.labelInfo->SetTerm("RouletteResult", Texts::Translate(look.name), Format("{0:n0}", prize.ItemValue));
    TintLabel(m_resultInfo.labelInfo, look, m_resultInfo.colorInfo);
    TintLabel(m_resultInfo.labelTitle, look, m_resultInfo.colorTitle);
    Show(m_resultInfo.objLegend, IsLegend(look));
}

// -- request

bool UIRoulette::EnsureCanPay() const {
    const CRefRoulette* roulette = RowOf(IsFree);
    // The free wheel needs no money, and a missing row doesn't hold up the request.
    if (IsFree || !roulette) return true;
    const AccountManager& account = AccountManager::Instance();
    const auto type = ECostType(roulette->CostType);
    if (type == ECostType::Gold && account.Gold() < roulette->CostAmount) {
        LobbyScreens::Get().OfferGold();
        return false;
    }
    if (type == ECostType::Cash && account.Cash() < roulette->CostAmount) {
        LobbyScreens::Get().OfferCash();
        return false;
    }
    return true;
}

void UIRoulette::StartSpin() {
    if (isPlaying || !EnsureCanPay()) return;
    PlaySound(audioStart);
    Utility::Replay(aniStart, "RouletteBtnDisable");
    ParentScreen().BtnCloseDisable();
    m_SelectRouletteIndex = -1;
    isPlaying = true;
    isBtnAccept = false;
    QueltoNetwork& network = QueltoNetwork::Instance();
    // If the request fails here, EndSpin gives the buttons back at once.
    if (!network.PlayRouletteReq(RouletteID(IsFree))) return EndSpin();
    Waiting::Begin(*this, &network.OnPlayRouletteAck, [this] { EndSpin(); }, {.screen = this});
}

int32_t UIRoulette::GetSelectIndex(const CRewardItem& prize) const {
    const bool isEquip = prize.ItemType == EItemType::Equip;
    if (!isEquip && !IsMoney(prize.ItemType)) return -1;
    const std::vector<CRefRouletteRewardGroup>& prizes = PrizesOf(IsFree);
    // Goes from the end, so of several equal prizes the one with the highest index is chosen. The
    // item ID counts for equipment alone; money is matched by type and amount.
    for (size_t i = prizes.size(); i-- > 0;) {
        const CRefRouletteRewardGroup& candidate = prizes[i];
        if (EItemType(candidate.ItemType) == prize.ItemType && candidate.ItemValue == prize.ItemValue &&
            (!isEquip || candidate.ItemID == prize.ItemID))
            return int32_t(i);
    }
    return -1;
}

void UIRoulette::OnPlayRouletteAck(const CRewardItem& rewardItem) {
    if (!IsAwaitingAnswer()) return;
    int32_t index = GetSelectIndex(rewardItem);
    if (index < 0) {  // the prize isn't on the wheel, but is credited, and the free spin is used up
        // The free wheel's isPlaying stays set, which does no harm to the screen's buttons:
        // RouletteChange makes the paid wheel the one that is asked.
        if (IsFree) return ParentScreen().RouletteChange();
        return EndSpin();
    }
    if (index >= int32_t(m_listSlot.size())) index = Random::Int(4, 7);  // a prize without a slot replaces another one
    // The price leaves the display now, while the prize stays hidden until it is accepted.
    if (const CRefRoulette* roulette = RowOf(IsFree))
        ParentScreen().DifferenceMoney(roulette->CostType, roulette->CostAmount);
    SetSlot(size_t(index), rewardItem.ItemType, rewardItem.ItemID, rewardItem.ItemValue);
    // TurnTo starts the spin lamps when no clip is playing, so the default clip has to stop first.
    if (aniLight) aniLight->Stop();
    m_SelectRouletteIndex = index;
    // Slot 3 is centred at 108 degrees.
    m_selectAngle = float(index) * SLOT_DEGREES;
    m_rewardItem = rewardItem;
    Restart("Spin", Spin());
}

// -- the spin

Routine UIRoulette::Spin() {
    co_await TurnTo(FAST_SECONDS, m_angle - FAST_DEGREES, &IntroCurve, 1);
    while (m_SelectRouletteIndex < 0) co_await TurnTo(FAST_SECONDS, m_angle - FAST_DEGREES, &WaitCurve, 1);

    // One to two more turns, ending on the prize's slot, but not always in its middle.
    constexpr float halfSlot = SLOT_DEGREES / 2;
    // For slot 3 and a disc at 0, the target is 108 - 720 = -612 degrees, up to 18 more or less,
    // which is about 1.7 turns. The lower bound matters for slot 0: a target of -730 would wrap to
    // 350, and the centering would then take nearly a full turn instead of 10 degrees.
    float stopAngle = std::max(m_selectAngle + Random::Float(-halfSlot, halfSlot) - 2 * FULL_TURN, -2 * FULL_TURN);
    // Keeps the braking to two turns at most.
    if (m_angle - stopAngle > 2 * FULL_TURN) stopAngle += FULL_TURN;
    co_await TurnTo(BRAKE_SECONDS, stopAngle, &BrreakCurve, 0.2f);
    PlaySound(audioSpin);

    // TurnTo has wrapped the angle, so this moves the disc by no more than half a slot.
    co_await TurnTo(CENTERING_SECONDS, m_selectAngle, &SelectCurve, 0);
    PlaySound(audioSpin);
    if (m_rewardItem) SetResultUI(*m_rewardItem);
    PlayPrizeSounds();
    ParentScreen().PlayCheering();
    // The accept button appears after this clip, so the player can't accept a prize before it has
    // been shown.
    co_await Utility::CoPlayCallback(aniResult, "RouletteResult");
    Show(BtnStart, false);
    ParentScreen().RuletteResult();
}

// Turns the disc from its present angle to the target along the curve. Progress follows the clock,
// not the number of frames, and is capped at 1, so a slow frame can't carry the disc past the
// curve's end.
Routine UIRoulette::TurnTo(float seconds, float to, const Curve* curve, float lampSpeed) {
    const float from = m_angle;
    const double start = WorldClock().now;
    for (float progress = 0; progress < 1;) {
        co_await NextFrame();
        progress = std::min(float(WorldClock().now - start) / seconds, 1.f);
        const int previousPeg = PegAt(m_angle);
        TurnDisc(from + (to - from) * curve->At(progress));
        // One click for a frame in which the peg number changes, even if several pegs went by.
        if (PegAt(m_angle) != previousPeg) PlaySound(audioSpin);
        // A lamp clip that is still playing keeps its speed; the new speed applies from the next
        // start. Speed 0 starts no clip.
        if (lampSpeed == 0 || !aniLight || aniLight->IsPlaying()) continue;
        if (const Ref<ClipState> lamps = aniLight->Play("RouletteLightSpin")) lamps->speed = lampSpeed;
    }
    // fmod keeps the sign, so a full turn is added before the second one: -612 becomes -252, then
    // 108. The next turn thus starts from an angle of at least 0 and below 360.
    m_angle = std::fmod(std::fmod(m_angle, FULL_TURN) + FULL_TURN, FULL_TURN);
}

// Each peg pushes the pointer aside until it snaps back.
void UIRoulette::TurnDisc(float angle) {
    m_angle = angle;
    if (trSlot) trSlot->SetLocalAngles({0, 0, angle});
    const float pegsPassed = angle / SLOT_DEGREES + 0.5f;
    // The angle falls during a spin, so the fraction runs from 1 down to 0 between two pegs. Below
    // 0.4 the pointer starts to tilt, at 0.1 it stands at 18 * 0.75 = 13.5 degrees, and past the
    // peg the fraction jumps up and the tilt is gone.
    if (pointer) pointer->SetLocalAngles({0, 0, 18 * std::max(1 - (pegsPassed - std::floor(pegsPassed)) / 0.4f, 0.f)});
}

void UIRoulette::PlayPrizeSounds() {
    // Each sound waits in a routine of its own and holds a copy of its clip, because it plays
    // after the loop has ended.
    for (const auto& [delay, clip] : {std::pair(0.16f, audioChoice), {0.5f, audioChoice}, {0.75f, audioGet}})
        Start(After(delay, [clip] { PlaySound(clip); }));
}

// -- after the spin

void UIRoulette::PlayAccept() {
    isBtnAccept = true;
    // Turns the disc back to 0 and restores the table's prize in a slot that OnPlayRouletteAck has
    // overwritten. The prize itself stays in m_rewardItem.
    SetUI();
    if (!m_rewardItem) return;
    ParentScreen().RouletteResultEffect(m_rewardItem->ItemType, [this] {
        // The free wheel doesn't show its start button again, since the paid wheel takes its
        // place.
        if (IsFree) {
            Show(m_resultInfo.objLegend, false);
            Utility::Replay(aniStart, "RouletteBtnEnable");
            return ParentScreen().RouletteChange();
        }
        // The start button and EndSpin wait for this clip, so that no new spin begins while the
        // result is still leaving the screen.
        Utility::PlayCallback(aniResult, "RouletteRestart", [this] {
            Show(m_resultInfo.objLegend, false);
            Show(BtnStart);
            EndSpin();
        });
    });
}

void UIRoulette::EndSpin() {
    // Cleared before RouletteResultEffectEnd, which would otherwise leave the money labels
    // unchanged because the wheel still counts as playing.
    isPlaying = false;
    Utility::Replay(aniStart, "RouletteBtnEnable");
    Utility::Replay(aniLight, "RouletteLightDefault");
    ParentScreen().RouletteResultEffectEnd();
}
