// PanelOpenChest: the chest drops in, waits for a tap, bursts open and reveals one reward after the other.
#include <algorithm>

#include "core/text.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/items.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/screens/screen_assets.h"
#include "game/screens/ui_popup_panel_manager.h"

// The count-up times are upper limits, since a tap ends Animate early.
static constexpr float MONEY_COUNT_SECONDS = 1, CARD_COUNT_SECONDS = 0.3f;
static constexpr float PAUSE_AFTER_EQUIPMENT = 0.5f, SHORT_PAUSE = 0.1f;

// Takes the panel back to the state before the tap: the parts that belong to the reveal or the
// totals are hidden, and the box shows how many rewards wait in m_rewardItems.
void PanelOpenChest::SetUI() {
    for (const auto& part : {objSkip, BtnTouchSkip, objRewardEffect, objReward, objLevelUp, objNewEquip,
                             objRewardTotalBtn, objRewardTotal, BtnOK})
        Show(part, false);
    m_uiRewardBox.SetRewardNum(m_rewardItems.size());
    Show(m_uiRewardBox.labelRewardNum);
    Show(m_uiRewardBox.objRewardBox);
}

Routine PanelOpenChest::PlayRewardBoxIntro() {
    if (!aniRewardBox) co_return;
    PlaySound(audioIntroEffect);
    // Touches stay blocked only while the intro clip runs. BtnOK appears after the block is
    // lifted, so the chest can't be opened halfway through its drop.
    UIPopupPanelManager::Instance().BlockTouches(this);
    co_await PlayOrSkip(aniRewardBox, "RewardPopupIntro");
    UIPopupPanelManager::Instance().CloseTouchDefence();
    Show(BtnOK);
}

void PanelOpenChest::PlayRewardBoxOpen() {
    Show(BtnOK, false);
    if (aniRewardBox) Restart("Reveal", RevealRewards());
}

Routine PanelOpenChest::RevealRewards() {
    PlaySound(audioOpenEffect);
    co_await PlayOrSkip(aniRewardBox, "RewardPopupOpen");
    while (true) {
        // The skip is handled before the empty check, so the loop sees whatever SkipItemChek
        // leaves in the list.
        if (m_isSkip) SkipItemChek();
        if (m_rewardItems.empty()) break;
        // Copied, because the erase below would invalidate a reference. Erasing before ShowReward
        // also makes the box count what is still to come: with five rewards it shows 4 during the
        // first.
        const CRewardItem reward = m_rewardItems.front();
        m_rewardItems.erase(m_rewardItems.begin());
        co_await ShowReward(reward);

        // m_isTouchSkip still holds the value from the reward just shown, as ShowReward clears it
        // only at its next start. An untouched piece of equipment therefore rests for 0.5 seconds,
        // and one that was tapped, or money, for 0.1.
        const bool isLongPause = reward.ItemType == EItemType::Equip && !m_isTouchSkip;
        const double end = WorldClock().now + (isLongPause ? PAUSE_AFTER_EQUIPMENT : SHORT_PAUSE);
        while (WorldClock().now < end && !(m_isSkip && m_isTouchSkip)) co_await NextFrame();
    }
    ShowTotals();
}

// A tap makes the reward's animations jump to their ends, unless the item is new.
Routine PanelOpenChest::ShowReward(CRewardItem reward) {
    Show(objSkip, !m_isSkip);
    Show(BtnTouchSkip);
    // Has to be known before taps count, since OnTouchSkip and OnSkip both refuse to cut a new
    // item short.
    m_isNewItem = MarkIfNew(reward);
    // Counts equal equipment in direct succession. Other rewards set m_itemID to 0 and so end the
    // run: item 7, item 7, money, item 7 gives the counts 1, 2, 1, 1.
    const bool isSameItem = reward.ItemType == EItemType::Equip && reward.ItemID == m_itemID;
    m_duplicationEquipCount = isSameItem ? m_duplicationEquipCount + 1 : 1;
    m_itemID = reward.ItemType == EItemType::Equip ? reward.ItemID : 0;
    // Forgets the tap on the previous reward, which would otherwise end this one at once. After a
    // full skip, neither OnTouchSkip nor OnSkip sets the flag again.
    m_isTouchSkip = false;
    // OnTouchSkip accepts taps only while this is set, that is until the count-up and any badge
    // are done.
    m_isRewardGeting = true;
    SetRewardItem(reward);
    PlaySound(audioGetEffect);
    m_uiRewardBox.SetRewardNum(m_rewardItems.size());
    labelDuplicationNum->SetText(Format("x{0:n0}", m_duplicationEquipCount));
    Show(labelDuplicationNum, reward.ItemType == EItemType::Equip && m_duplicationEquipCount > 1);
    const std::string clip = isSameItem ? "RewardPopupGetMulti" : "RewardPopupGet";
    co_await PlayOrSkip(aniRewardBox, clip);

    if (reward.ItemType == EItemType::Equip)
        co_await AnimateCardCount(reward);
    else
        co_await AnimateMoneyCount(reward);
    m_isRewardGeting = false;
    Show(BtnTouchSkip, false);
    // Without a tap the effects may play on. After one they are switched off, so that they don't
    // outlast the shortened reward.
    if (!m_isTouchSkip) co_return;
    Show(objRewardEffect, false);
    Show(parGold, false);
    Show(parCash, false);
}

Routine PanelOpenChest::AnimateMoneyCount(CRewardItem reward) {
    co_await PlayOrSkip(aniGetEarn, "RewardPopupEarn");
    Show(labelGetEarn, false);
    // The total already includes this reward, so the count starts below it. With a total of 1,200
    // and a reward of 200 it runs from 1,000 and shows 1,100 at half time.
    const int64_t total = GetTotalEarnAmount(reward.ItemType), from = total - reward.ItemValue;
    const std::function<void(float)> showAmount = [this, total, from](float progress) {
        labelTotalEarn->SetText(Format("{0:n0}", double(from) + double(total - from) * progress));
    };
    co_await Animate(MONEY_COUNT_SECONDS, showAmount);
}

Routine PanelOpenChest::AnimateCardCount(CRewardItem reward) {
    const int64_t total = GetTotalEquipAmount(reward.ItemID), from = total - reward.ItemValue;
    const std::function<void(float)> showCount = [this, total, from](float progress) {
        // The label gets whole cards and the gauge the exact value. With a total of 12, a reward
        // of 4 and 20 cards for the level, progress 0.6 gives 10.4: the label counts 10 and the
        // gauge stands at 0.52.
        const double exactCount = double(from) + double(total - from) * progress;
        const auto count = int64_t(exactCount);
        // Also receives the gauge, so the finer value below must be set after this call.
        ShowCardProgress(labelEquipCount, sliderLevelGauge, m_level, count, COMPACT);
        if (m_level.cards > 0) sliderLevelGauge->SetValue(float(exactCount) / float(m_level.cards));  // grows evenly
        // A first card counts up from 0, but the label never shows less than x1.
        labelConsumableNum->SetText(Format("x{0:n0}", std::max<int64_t>(count, 1)));
    };
    co_await Animate(CARD_COUNT_SECONDS, showCount);
    // The badge for a new item takes precedence: an item that is both new and levelled up shows
    // only that one.
    if (m_isNewItem) {
        PlaySound(audioGetNew);
        co_await ShowBadge(objNewEquip, aniNewEquip, "RewardPopupNew");
    } else if (m_isLevelUp) {
        co_await ShowBadge(objLevelUp, aniLevelUpEquip, "RewardPopupLevelUpMsg");
    }
}

Routine PanelOpenChest::ShowBadge(Ref<Object> badge, Ref<ClipPlayer> player, std::string clip) {
    if (!badge || !player) co_return;
    Show(badge);
    co_await PlayOrSkip(player, clip);
}

// -- animations that a tap ends early

Routine PanelOpenChest::PlayOrSkip(Ref<ClipPlayer> player, std::string clip) {
    // Without the player or the clip the routine ends at once, and the reveal carries on without
    // that animation.
    const Ref<ClipState> state = player ? player->State(clip) : Ref<ClipState>();
    if (!state) co_return;
    state->Stop();
    player->Play(clip);
    player->ApplyPose();  // shows the first frame at once, also after an interrupted clip
    while (state && state->IsPlaying()) {
        // Moves to the clip's end instead of stopping it, so the last pose is still applied. The
        // loop then waits until the player reports that the clip is over.
        if (m_isTouchSkip) state->time = state->Length();
        co_await NextFrame();
    }
}

Routine PanelOpenChest::Animate(float seconds, std::function<void(float progress)> onProgress) {
    const double start = WorldClock().now;
    for (double elapsed = 0; elapsed < seconds && !m_isTouchSkip; elapsed = WorldClock().now - start) {
        onProgress(float(elapsed) / seconds);
        co_await NextFrame();
    }
    // Runs after a tap too, so labels and gauges finish on their exact totals whatever the frame
    // times were.
    onProgress(1);
}

// New items are always shown to the end.
void PanelOpenChest::OnTouchSkip() {
    if (m_isRewardGeting && !m_isSkip && !m_isNewItem) m_isTouchSkip = true;
}

// Works once; later calls return at the exchange. A new item still plays to its end, and
// RevealRewards acts on m_isSkip in its next pass. For other items the current animation or pause
// ends right away.
void PanelOpenChest::OnSkip() {
    if (std::exchange(m_isSkip, true)) return;
    Show(objSkip, false);
    if (!m_isNewItem) m_isTouchSkip = true;
}

void PanelOpenChest::ShowTotals() {
    for (const auto& part : {objSkip, BtnTouchSkip}) Show(part, false);
    Show(m_uiRewardBox.labelRewardNum, false);
    // With no totals view there is nothing left to confirm, so the rewards are accepted directly.
    if (!uiRewardPopupRewardTotal) return Accept();
    for (const auto& part : {objReward, objLevelUp, objNewEquip, m_uiRewardBox.objRewardBox}) Show(part, false);
    Show(objRewardTotal);
    Show(objRewardTotalBtn);
    // Passing m_isSkip on lets the totals offer their accept button at once, without paging to the
    // end.
    uiRewardPopupRewardTotal->Init(m_rewardInfo, m_slot, m_eChestType, m_isSkip);
}
