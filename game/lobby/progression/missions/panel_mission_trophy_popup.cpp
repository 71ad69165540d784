/*
 * Shows the trophy rewards as a strip of reused cells, scrolls it to the player's place or to the
 * first reward that is due, and collects rewards. SetShortCut rebuilds the list of steps and both
 * scroll targets from the account and the table; cells, shortcuts, scrolling and the scroll bar
 * read them, so it has to run first. A tap on a reward leads through CollectReward and the
 * server's answer to RewardAccept and ShowReward. While CorMove scrolls, m_isAutoScrolling holds
 * off taps and the back button.
 */
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/money.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/missions/panel_mission_trophy_reward_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"
#include "ui/touch_area.h"

COMPONENT(PanelMissionTrophyPopup, UIPopupPanel)

static AccountManager& Account() { return AccountManager::Instance(); }

// -- opening and closing

void PanelMissionTrophyPopup::OnWake() {
    // Buttons bound here ignore taps during automatic scrolling. The reward buttons in the cells
    // are bound elsewhere, so CollectReward makes that check itself.
    const auto bindTap = [this](const Ref<Object>& button, std::function<void()> onTap) {
        Clicked(button).Set(this, [this, onTap = std::move(onTap)] {
            if (!m_isAutoScrolling) onTap();
        });
    };
    const auto linkToShop = [=, this](const Ref<Object>& button, EShopType section) {
        bindTap(button, [=, this] {
            LobbyScreens::Get().OpenShop(section);
            Out();
        });
    };
    linkToShop(BtnGameMoney, EShopType::Gold);
    linkToShop(BtnCash, EShopType::Cash);
    bindTap(BtnClose, [this] { Out(); });
    for (const Shortcut& shortcut : {ShortcutLeft, ShortcutRight}) {
        // The targets are read at the moment of the tap, so they follow each rebuild of the list.
        bindTap(shortcut.BtnShortcutTrophy, [this] { ScrollTo(m_playerTarget); });
        bindTap(shortcut.BtnShortcutReward, [this] { ScrollTo(m_rewardTarget); });
    }
    if (uiWrapContent)
        uiWrapContent->onInitializeItem = {
            this, [this](const Ref<Object>& cell, int, int index) { OnInitializeItem(cell, index); }};
}

// After a lost session, the new login may list a reward whose answer never arrived.
void PanelMissionTrophyPopup::OnEnable() { Listen(Account().OnTrophiesChanged, &PanelMissionTrophyPopup::Refresh); }

void PanelMissionTrophyPopup::ShowAccount() {
    SetShortCut();
    labelGold->SetText(Format("{0:n0}", Account().Gold()));
    labelCash->SetText(Format("{0:n0}", Account().Cash()));
}
void PanelMissionTrophyPopup::Refresh() {
    ShowAccount();
    // Unlike OnIn, this neither resets the strip nor scrolls to the player.
    if (uiWrapContent) uiWrapContent->UpdateItemForReflash();
}

// Rebuilds the list, since the player may have won trophies since the last visit.
void PanelMissionTrophyPopup::OnIn(bool) {
    ShowAccount();
    // If closing the popup cut CorMove short, the flag would still be set and would block the
    // buttons.
    m_isAutoScrolling = false;
    // Has to precede ScrollTo, because CorMove derives its limits from the width of the window.
    FitStripToScreen();
    if (uiWrapContent) uiWrapContent->ResetContents(int(m_listInfo.size()));
    ScrollTo(m_playerTarget);
}

void PanelMissionTrophyPopup::OnBackButton() {
    if (!m_isAutoScrolling) UIPopupPanel::OnBackButton();
}

void PanelMissionTrophyPopup::OnUpdate() {
    FitStripToScreen();
    CheckTopBottomContents();
}

// -- the strip

void PanelMissionTrophyPopup::SetShortCut() {
    const std::vector<int32_t>& collectedIDs = Account().ListTrophyRewardInfo();
    const int32_t count = Account().TrophyCollectCount();
    const float cellWidth = uiWrapContent ? float(uiWrapContent->itemSize) : 0;
    m_listInfo.clear();
    m_playerTarget.reset();
    m_rewardTarget.reset();
    m_playerIndex = m_firstRewardIndex = -1;
    for (const CRefTrophyCollect* row : DataManager::GetListTrophyCollect()) {
        const bool isCollected = std::ranges::find(collectedIDs, row->ID) != collectedIDs.end();
        const int index = int(m_listInfo.size());
        // A step starts where the row before it ends, so the table must be sorted by trophies.
        // Rows for 100 and 250 trophies give the steps 0 to 100 and 100 to 250.
        m_listInfo.push_back({*row, m_listInfo.empty() ? 0 : m_listInfo.back().row.Trophycount, isCollected});
        const TrophyStep& step = m_listInfo.back();
        const float cellPosition = float(index) * cellWidth;
        // Only the first reward that is due becomes the target; later ones leave it alone.
        if (!m_rewardTarget && step.CanBeCollected()) {
            m_firstRewardIndex = index;
            m_rewardTarget = {cellPosition, cellPosition};
        }
        if (step.from > count) continue;  // the player hasn't reached the start of this step
        // Later steps that the player has reached overwrite this, so the furthest one remains.
        m_playerIndex = index;
        // A cell's centre lies at index times width, and its step runs from the left edge to the
        // right. The first step starts at the cell's centre and is half as wide. With a width of
        // 200, index 2 and a progress of 0.25, the cell spans 300 to 500 and the player stands at
        // 400 + 100 - 200 * 0.75 = 350.
        const float stepWidth = index == 0 ? cellWidth / 2 : cellWidth;
        m_playerTarget = {cellPosition + cellWidth / 2 - stepWidth * (1 - step.Progress()), cellPosition};
    }
}

void PanelMissionTrophyPopup::OnInitializeItem(const Ref<Object>& cellObject, int index) {
    const Ref<UIMissionTrophyContents> cell = cellObject ? cellObject->Get<UIMissionTrophyContents>() : nullptr;
    // The strip may ask for an index outside the list; the cell is then left as it is.
    if (!cell || index < 0 || index >= int(m_listInfo.size())) return;
    // SetShortCut sets m_playerIndex and m_playerTarget together, so the target exists whenever
    // this is true. The offset is measured from the cell's centre: 350 - 400 = -50 in the example
    // there.
    const bool isPlayerCell = index == m_playerIndex;
    cell->Init(m_listInfo[size_t(index)],
               {.index = index,
                .isFirstReward = index == m_firstRewardIndex,
                .isCurrentStep = isPlayerCell,
                .playerOffset = isPlayerCell ? m_playerTarget->position - m_playerTarget->windowCenter : 0});
    // Set again on each call, because a reused cell must collect the step it shows now and not its
    // former one.
    Clicked(cell->Box().objReward).Set(this, [this, index] { CollectReward(index); });
}

void PanelMissionTrophyPopup::FitStripToScreen() {
    const Ref<DrawLayer> layer = uiScrollView ? uiScrollView->Layer() : nullptr;
    const Ref<Root> root = Root::Current();
    if (!layer || !root) return;
    const float width = root->VisibleSize().x;
    // Spans the full visible width around the centre and leaves the vertical extent alone.
    layer->SetRegion({-width / 2, layer->region.y, width, layer->region.height});
}

void PanelMissionTrophyPopup::ScrollTo(const std::optional<Target>& target) {
    if (target && uiScrollView && uiWrapContent) Restart("CorMove", CorMove(target->windowCenter));
}

// Scrolls fast at first and slows down towards the end.
Routine PanelMissionTrophyPopup::CorMove(float windowCenter) {
    const float halfWindow = uiScrollView->Layer()->region.width / 2, cellWidth = float(uiWrapContent->itemSize);
    // Keeps the window within the strip. With a window of 1000 and ten cells of 200, the centre
    // may go from 400 to 1500, which leaves half a cell free behind the last one. For a short
    // strip the upper limit would fall below the lower one, which std::clamp doesn't allow, hence
    // the std::max below.
    const float minCenter = halfWindow - cellWidth / 2, maxCenter = cellWidth * float(m_listInfo.size()) - halfWindow;
    const Vector2 start = uiScrollView->Host()->LocalPosition();
    // Negative, because the content moves left when the window moves right along the strip.
    const Vector2 end(-std::clamp(windowCenter, minCenter, std::max(minCenter, maxCenter)), start.y);
    m_isAutoScrolling = true;
    uiScrollView->Halt();
    uiScrollView->SetIsScroll(false);
    // Skips the wait if the strip is already in place; otherwise the move takes one second. The
    // curve is a quarter circle: at half the time, about 87% of the way is done.
    for (float time = 0; start != end && time < 1;) {
        co_await NextFrame();
        time = std::min(time + WorldClock().delta, 1.f);
        uiScrollView->MoveTo(mix(start, end, std::sqrt(1 - (time - 1) * (time - 1))));
    }
    uiScrollView->SetIsScroll(true);
    m_isAutoScrolling = false;
}

void PanelMissionTrophyPopup::CheckTopBottomContents() {
    const Ref<DrawLayer> layer = uiScrollView ? uiScrollView->Layer() : nullptr;
    if (!layer || !uiWrapContent) return;
    const Rect window = layer->Window();
    const auto showShortcuts = [](const Shortcut& shortcut, bool showsTrophy, bool showsReward) {
        // Called on every update, so it leaves before touching the grid unless a button has to
        // change.
        if (Utility::GetActive(shortcut.BtnShortcutTrophy) == showsTrophy &&
            Utility::GetActive(shortcut.BtnShortcutReward) == showsReward)
            return;
        Show(shortcut.BtnShortcutTrophy, showsTrophy);
        Show(shortcut.BtnShortcutReward, showsReward);
        if (shortcut.uiGrid) shortcut.uiGrid->Reposition();
    };
    const float end = window.x + window.width;
    // A shortcut appears on the side where its target lies outside the window. The player's exact
    // position counts here, not the centre of the cell.
    showShortcuts(ShortcutLeft, m_playerTarget && m_playerTarget->position < window.x,
                  m_rewardTarget && m_rewardTarget->position < window.x);
    showShortcuts(ShortcutRight, m_playerTarget && m_playerTarget->position > end,
                  m_rewardTarget && m_rewardTarget->position > end);

    // The extra half cell matches the free space that CorMove allows at the end. Ten cells of 200
    // give 2100; with a window of 1000, the bar's value is 0 at window.x = -100 and 1 at window.x
    // = 1000.
    const float cellWidth = float(uiWrapContent->itemSize), stripWidth = cellWidth * (float(m_listInfo.size()) + 0.5f);
    uiScrollBar->SetThumbSize(std::min(window.width / std::max(stripWidth, 1.f), 1.f));
    // A strip that fits into the window stays at 0, which also avoids dividing by zero.
    uiScrollBar->SetValue(stripWidth > window.width ? (window.x + cellWidth / 2) / (stripWidth - window.width) : 0);
}

// -- rewards

// First clears the contents of the last opened chest: if this reward is a chest, ShowReward must not show them.
void PanelMissionTrophyPopup::CollectReward(int index) {
    const TrophyStep& step = m_listInfo[size_t(index)];
    // Checked again at the tap, since the step may have been collected after its cell was drawn.
    if (m_isAutoScrolling || !step.CanBeCollected()) return;
    ChestManager::Instance().ResetChestRewradInfo();
    QueltoNetwork& network = QueltoNetwork::Instance();
    AwaitAnswer(network.OnRewardTrophyCollectAck, this, [this, index](EErrorCode) { RewardAccept(index); });
    network.RewardTrophyCollectReq(step.row.ID);
}

// Marks the reward as collected at once, since the server's new list of collected rewards may arrive later.
static void MarkCollected(int32_t rewardID) {
    std::vector<int32_t> collectedIDs = Account().ListTrophyRewardInfo();
    // The server's list may have come first, and the ID must not be in it twice.
    if (std::ranges::count(collectedIDs, rewardID)) return;
    collectedIDs.push_back(rewardID);
    Account().OnNotifyTrophyCollectRewardEvent(collectedIDs);
}

// Runs only on success. QueltoNetwork reports failures to the player.
void PanelMissionTrophyPopup::RewardAccept(int index) {
    // Must precede SetShortCut, so that the rebuilt list has this step as collected and
    // m_firstRewardIndex moves on to the next one that is due.
    MarkCollected(m_listInfo[size_t(index)].row.ID);
    SetShortCut();
    for (const Ref<UIMissionTrophyContents>& cell : m_listMissionTrophyContents) {
        if (!cell || !cell->Host()->IsActive()) continue;
        if (cell->Index() == index) {
            cell->PlayCheckMark();
            for (const Ref<ParticleSystem>& particles : {particleGold, particleCash})
                if (particles) particles->Host()->SetPosition(cell->Box().objReward->Position());
        }
        // The cell that now holds the first reward was drawn before it had that role, so it is
        // drawn again.
        if (cell->Index() == m_firstRewardIndex) OnInitializeItem(cell->Host(), m_firstRewardIndex);
    }
    if (const Ref<PanelOutgameTop> topBar = PrefabManager::Shown<PanelOutgameTop>()) topBar->TrophyCollectRefresh();
    // Looks the step up anew, because SetShortCut has rebuilt the list and earlier references into
    // it are void.
    ShowReward(m_listInfo[size_t(index)]);
}

void PanelMissionTrophyPopup::ShowReward(const TrophyStep& step) {
    const int32_t amount = step.row.Amount;
    switch (EItemType(step.row.Itemtype)) {
        case EItemType::Gold:
            PlaySound(audioGetGold);
            // Relies on the balance already containing the reward: at 1200 gold with an amount of
            // 200, the label counts from 1000 to 1200.
            PlayGoldEffect(Account().Gold() - amount);
            Restart("Particles", PlayParticles(particleGold));
            return;
        case EItemType::Cash:
            PlaySound(audioGetCash);
            PlayCashEffect(Account().Cash() - amount);
            Restart("Particles", PlayParticles(particleCash));
            return;
        case EItemType::Equip:
            OpenPopupSilently<PanelMissionTrophyRewardPopup>(
                [&](PanelMissionTrophyRewardPopup& popup) { popup.Init(step.row.ItemID, amount, {}); });
            return;
        case EItemType::Chest: {
            const std::optional<CChestRewardInfo>& chest = ChestManager::Instance().GetChestInfo();
            // CollectReward emptied this, so it has a value only if the contents of the new chest
            // have arrived since.
            if (!chest) return;
            // Holds a reference that is tested when the call comes, because the popup may be gone
            // by then.
            const auto showMoney = [self = Ref<PanelMissionTrophyPopup>(this)] {
                if (!self) return;
                // Old and new balance are the same here, so the label ends at the current value
                // without a visible count.
                self->PlayGoldEffect(Account().Gold());
                self->PlayCashEffect(Account().Cash());
            };
            RevealChest(*chest, EChestType::TrophyCollect, showMoney);
            return;
        }
        default: return;
    }
}

Routine PanelMissionTrophyPopup::PlayParticles(Ref<ParticleSystem> particles) {
    // Returns before touches are blocked. Past this point, the block lasts until the particles
    // have finished and must be lifted again below.
    if (!particles) co_return;
    UIPopupPanelManager::Instance().BlockTouches(this);
    co_await Utility::coParticleSystemPlay(particles);
    UIPopupPanelManager::Instance().CloseTouchDefence();
}

void PanelMissionTrophyPopup::PlayGoldEffect(int64_t oldGold) {
    Restart("Gold", CountTo(labelGold, oldGold, Account().Gold(), 1, CUT_OFF));
}
void PanelMissionTrophyPopup::PlayCashEffect(int64_t oldCash) {
    Restart("Cash", CountTo(labelCash, oldCash, Account().Cash(), 1, CUT_OFF));
}
