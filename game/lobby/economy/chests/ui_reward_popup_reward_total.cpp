/*
 * Spreads a chest's rewards over pages of ten slots and offers the buttons to accept them or roll
 * again. Init keeps a copy of the reward info and builds pages, dots and buttons in that order,
 * because the later steps read the number of pages. From then on the scroll view leads: when a
 * page is centred, OnCenter plays its slots and SetArrow adjusts arrows, dots and guide. Reaching
 * the last page brings up the accept button. Clear has to come before Init can build a new set.
 */
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"

#include <algorithm>

#include "core/text.h"
#include "game/kit/ui_reward_total_slot.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/ui_scroll_view_smooth.h"
#include "ui/touch_area.h"

COMPONENT(UIRewardPopupRewardTotalGrid, MonoBehaviourObject)
COMPONENT(UIRewardPopupRewardTotal, MonoBehaviourObject)

static constexpr size_t SLOTS_PER_PAGE = 10;

// -- a page

void UIRewardPopupRewardTotalGrid::Reposition() {
    if (uiGrid) uiGrid->Reposition();
}

// Returns how many slots it started, or 0 if the page has already played or has no slots. An empty
// page isn't marked as active, so it can still play once it has been filled.
int32_t UIRewardPopupRewardTotalGrid::PlayEffectActive() {
    if (m_isActive || m_slots.empty()) return 0;
    m_isActive = true;
    // Each slot starts 0.05 seconds after the one before, so the tenth follows at 0.45 seconds.
    // The delayed call holds its own reference and tests it, since the page may have been cleared
    // by then.
    for (size_t i = 0; i < m_slots.size(); ++i)
        Start(After(0.05f * float(i), [slot = m_slots[i]] {
            if (slot) slot->PlaySlotEffect();
        }));
    return int32_t(m_slots.size());
}

// -- all pages

static Ref<PanelOpenChest> ScreenOf(const Component& part) { return part.Host()->Above<PanelOpenChest>(); }

void UIRewardPopupRewardTotal::OnWake() {
    if (scrollViewSmooth && scrollViewSmooth->CenterOnChild())
        scrollViewSmooth->CenterOnChild()->OnCenter.Set(this, &UIRewardPopupRewardTotal::OnCenter);
    Clicked(BtnArrowLeft).Set(this, [this] { TurnPage(PREVIOUS_PAGE); });
    Clicked(BtnArrowRight).Set(this, [this] { TurnPage(NEXT_PAGE); });
    Clicked(BtnNext).Set(this, [this] { TurnPage(NEXT_PAGE); });
    // Stores that the guide has been used before the page turns, so the SetArrow call for the next
    // page no longer shows it.
    Clicked(BtnGuideArrowRight).Set(this, [this] {
        Show(objGuide, false);
        AccountManager::Instance().RewardPageGuide(true);
        TurnPage(NEXT_PAGE);
    });
    // Both buttons do the same; ShowAcceptButton decides which of them is visible.
    for (const Ref<Object>& button : {BtnTotalOK, BtnTotalCenterOK})
        Clicked(button).Set(this, [this] { ScreenOf(*this)->Accept(); });
    Clicked(BtnRetry).Set(this, [this] { ScreenOf(*this)->Retry(); });
}

void UIRewardPopupRewardTotal::TurnPage(NextPage isNext) {
    if (scrollViewSmooth) scrollViewSmooth->OnMoveScroll(isNext);
}

// Ignored while a set of rewards is already on show. m_isIn is set before the pages are built,
// because OnCenter drops its calls until then. The first page's effect is started here and doesn't
// depend on a scroll event; a later OnCenter for the same page won't repeat it.
void UIRewardPopupRewardTotal::Init(const CChestRewardInfo& info, uint8_t, EChestType, bool isRevealSkipped) {
    if (m_isIn) return;
    Clear();
    m_isIn = true;
    m_rewardInfo = info;
    m_isSkip = isRevealSkipped;
    SetPages();
    SetDots();
    SetUI();
    if (!m_slotGridList.empty()) m_slotGridList[0]->PlayEffectActive();
}

// Destroys the copied pages and dots, empties both lists and lets Init work again. The templates
// stay.
void UIRewardPopupRewardTotal::Clear() {
    for (const auto& page : m_slotGridList)
        if (page) page->Host()->Destroy();
    for (const auto& dot : m_dotList)
        if (dot) dot->Host()->Destroy();
    m_slotGridList.clear();
    m_dotList.clear();
    m_isIn = false;
    if (!scrollViewSmooth) return;
    scrollViewSmooth->Halt();
    // Scrolls back to the first page horizontally and keeps the height at which the view was
    // placed.
    scrollViewSmooth->MoveTo({0, scrollViewSmooth->Host()->LocalPosition().y});
}

// The templates are hidden and only their copies are shown. If one is missing, no pages are made,
// and the rest of Init copes with an empty list.
void UIRewardPopupRewardTotal::SetPages() {
    if (!slotGridContents || !ContentsReward || !uiGrid) return;
    Show(slotGridContents, false);
    Show(ContentsReward, false);
    const auto copyTo = [](const Ref<Component>& original, const Ref<Object>& parent, size_t number) {
        const Ref<Object> object = original->Host()->Copy(parent);
        // Three digits, such as 007, keep the names in numerical order when sorted as text.
        object->name = Format("{0:000}", int32_t(number));
        object->SetLocalPosition({0, 0, 0});
        Show(object);
        return object;
    };
    for (size_t i = 0; i < m_rewardInfo.RewardItems.size(); ++i) {
        // Rewards 0, 10, 20 and so on open a new page: 23 rewards fill pages of 10, 10 and 3.
        if (i % SLOTS_PER_PAGE == 0) {
            m_slotGridList.push_back(
                copyTo(slotGridContents, uiGrid->Host(), m_slotGridList.size())->Get<UIRewardPopupRewardTotalGrid>());
            // The page is already in the list here, so its index is the size less one. OnCenter
            // hands this index to SetArrow.
            m_slotGridList.back()->Index = int32_t(m_slotGridList.size()) - 1;
        }
        UIRewardPopupRewardTotalGrid& page = *m_slotGridList.back();
        const Ref<UIRewardTotalSlot> slot =
            copyTo(ContentsReward, page.uiGrid ? page.uiGrid->Host() : page.Host(), i)->Get<UIRewardTotalSlot>();
        slot->Init(m_rewardInfo.RewardItems[i]);
        page.Add(slot);
    }
    // Runs once all slots are in place: first the slots within each page, then the pages
    // themselves.
    for (const auto& page : m_slotGridList) page->Reposition();
    uiGrid->Reposition();
    if (!scrollViewSmooth) return;
    scrollViewSmooth->ResetPosition();
    if (scrollViewSmooth->CenterOnChild()) scrollViewSmooth->OnSetScrollPosition(0);
}

void UIRewardPopupRewardTotal::SetDots() {
    if (!ContentsDot || !gridDot) return;
    Show(ContentsDot, false);
    // A single page needs no dots, so the loop doesn't start for it.
    for (size_t i = 0; m_slotGridList.size() > 1 && i < m_slotGridList.size(); ++i) {
        const Ref<Object> dot = ContentsDot->Host()->Copy(gridDot->Host());
        dot->name = Format("{0:000}", int32_t(i));
        Show(dot);
        m_dotList.push_back(dot->Get<Sprite>());
    }
    gridDot->Reposition();
}

// -- buttons

// The button that accepts the rewards appears on the last page, or at once if the player has skipped the reveal.
void UIRewardPopupRewardTotal::SetUI() {
    const bool hasPages = m_slotGridList.size() > 1;
    // With one page, SetArrow returns before it touches the accept button, so the next line has to
    // show it.
    SetArrow(0);
    ShowAcceptButton(!hasPages || m_isSkip);
    Show(BtnNext, hasPages && !m_isSkip);
    // Puts BtnNext where the last page has its accept button.
    if (const Ref<Object>& button = m_rewardInfo.RemainRetryCnt > 0 ? BtnTotalOK : BtnTotalCenterOK; BtnNext && button)
        BtnNext->SetLocalPosition(button->LocalPosition());
    Show(BtnRetry, m_rewardInfo.RemainRetryCnt > 0);
    labelRetryCost->SetText(Format("{0:n0}", m_rewardInfo.NextRetryCost));
    labelRetryCount->SetTerm("OpenBtnAgain", m_rewardInfo.RemainRetryCnt);
}

// Shows at most one of the two: BtnTotalOK while rolls remain, as it shares the row with BtnRetry,
// otherwise BtnTotalCenterOK.
void UIRewardPopupRewardTotal::ShowAcceptButton(bool isShown) {
    Show(BtnTotalCenterOK, isShown && m_rewardInfo.RemainRetryCnt <= 0);
    Show(BtnTotalOK, isShown && m_rewardInfo.RemainRetryCnt > 0);
}

void UIRewardPopupRewardTotal::OnCenter(Ref<Object> centeredPage) {
    const Ref<UIRewardPopupRewardTotalGrid> page =
        centeredPage ? centeredPage->Get<UIRewardPopupRewardTotalGrid>() : Ref<UIRewardPopupRewardTotalGrid>();
    if (!page || !m_isIn) return;
    page->PlayEffectActive();
    SetArrow(page->Index);
}

// Of three pages, index 0 shows only the right arrow, 1 shows both and 2 only the left one.
void UIRewardPopupRewardTotal::SetArrow(int32_t index) {
    // Converted to a signed number before subtracting, so an empty list gives -1 instead of a huge
    // value.
    const auto lastPage = int32_t(m_slotGridList.size()) - 1;
    Show(BtnArrowLeft, index > 0);
    Show(BtnArrowRight, index < lastPage);
    Show(objGuide, index < lastPage && !AccountManager::Instance().RewardPageGuide());  // hints at the next page
    for (size_t i = 0; i < m_dotList.size(); ++i)
        if (m_dotList[i]) m_dotList[i]->SetTint(int32_t(i) == index ? colorDotIn : colorDotOut);
    // On the last of several pages the accept button replaces BtnNext. Nothing here reverses that,
    // so it stays when the player turns back.
    if (index != lastPage || lastPage < 1) return;
    ShowAcceptButton(true);
    Show(BtnNext, false);
}

// The back button counts only while an accept button is visible, so it can't accept rewards before
// the player could do so by tapping.
bool UIRewardPopupRewardTotal::IsBackButton() const {
    const auto isShown = [](const Ref<Object>& button) { return button && button->IsActive(); };
    return m_isIn && (isShown(BtnTotalOK) || isShown(BtnTotalCenterOK));
}

void UIRewardPopupRewardTotal::PlayBackButton() {
    if (IsBackButton()) ScreenOf(*this)->AcceptRewards();
}
