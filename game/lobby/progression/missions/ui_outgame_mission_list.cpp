/*
 * Shows the daily missions as rows and sends the player's taps on them to the server. Init fills
 * the rows from MissionManager's list, again at each refresh, and runs a countdown while a slot is
 * free. A tap on collect or renew first records a request in m_collectRequest or m_renewRequests
 * and then sends it; the answer handlers take the request out again and update the icons.
 * IsMissionCompleting belongs to MissionManager, so both ways in which a collection ends here, an
 * answer or ResetRequests, must lower it.
 */
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/kit/rows.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/money_count.h"
#include "game/lobby/progression/missions/effect_move_money.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/money_text.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameMissionListItem, MonoBehaviourObject)
COMPONENT(UIOutgameMissionList, MonoBehaviourObject)

static constexpr Color UNFINISHED_COLOR{105 / 255.f, 108 / 255.f, 120 / 255.f, 1}, WHITE{1, 1, 1, 1};

static MissionManager& Missions() { return MissionManager::Instance(); }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
// Null if the table has no such mission, so callers check before they read it.
static const CRefDailyMissionInfo* TableRowOf(int64_t id) { return DataManager::GetRefDailyMissionInfo(int32_t(id)); }

// Shows the chest's large picture, from the bundle IconChest, or nothing if the mission's arena has no such chest.
// IconSmallChest only selects the placeholder.
void ShowMissionChest(const Ref<Picture>& picture, const CRefDailyMissionInfo& mission) {
    // Only the first chest of the list is shown. An empty list and an unknown chest ID both end in
    // the cleared picture below.
    const std::vector<int32_t> chestIDs = DataManager::GetArenaChestIDList(mission.MissionRewardValue, mission.ArenaID);
    if (const CRefChestInfo* chest = chestIDs.empty() ? nullptr : DataManager::GetRefChestInfo(chestIDs.front()))
        return ShowImage(picture, "IconChest^" + chest->ChestIconID, QueltoAssetEnum::IconSmallChest);
    if (!picture) return;
    SetRequestedImage(picture, "");  // cancels the previous request
    picture->SetTexture({});
}

// -- a mission's row

void UIOutgameMissionListItem::Init(const CMissionInfo& mission) {
    // Set before the table lookup, so that the list can match even a row without table data to its
    // open requests.
    m_id = mission.ID;
    const CRefDailyMissionInfo* row = TableRowOf(mission.ID);
    // Without a table row, everything that depends on it is hidden, and the method ends before the
    // labels are filled.
    const bool isRunning = row && mission.State == EMissionState::Progress;
    Show(labelMessage, isRunning);
    Show(barObject, isRunning);
    Show(rewardObject, row && mission.State == EMissionState::Completed);
    Show(refreshObject, row && Missions().RenewCount() > 0);
    if (!row) return;
    labelTitle->SetTerm(row->MissionTitleDesc);
    labelMessage->SetText(MissionManager::GetMissionName(mission));
    labelCount->SetText(Format("{0:N0}/{1:N0}", mission.ProgressCount, row->MissionCount));
    // The cast keeps the fraction: 3 of 4 gives 0.75, where integer division would give 0. A
    // required count of 0 shows a full bar instead of dividing by zero.
    sliderBar->SetValue(row->MissionCount > 0 ? float(mission.ProgressCount) / float(row->MissionCount) : 1);
    for (const Maybe<Label>& label : {labelTitle, labelReward}) label->SetTint(isRunning ? UNFINISHED_COLOR : WHITE);
    ShowReward(*row);
}

// A chest is shown as a picture without an amount, other rewards as a sprite with their amount.
// Both sides are switched each time, because the row may have shown the other kind before.
void UIOutgameMissionListItem::ShowReward(const CRefDailyMissionInfo& row) {
    const auto type = EItemType(row.MissionRewardType);
    const bool isChest = type == EItemType::Chest;
    Show(textureBoxReward, isChest);
    Show(spriteReward, !isChest);
    Show(labelReward, !isChest);
    if (!isChest) {
        spriteReward->SetSprite(GetSpriteName(type));
        labelReward->SetText(IntException::ToGold(row.MissionRewardAmount));
        return;
    }
    ShowMissionChest(textureBoxReward, row);
}

std::string UIOutgameMissionListItem::GetSpriteName(EItemType reward) const {
    if (reward == EItemType::Gold) return "IconMoney01";
    if (reward == EItemType::Cash) return "IconCash01";
    return Host()->name;
}

// -- the list

void UIOutgameMissionList::OnWake() {
    // Added on waking, not on enabling, because an answer must also end its request while the list
    // is inactive. The handlers check IsActive themselves before they play effects or rebuild
    // rows.
    Network().OnCollectMissionReward.Add(this, &UIOutgameMissionList::OnCollectMissionReward);
    Network().OnRenewMission.Add(this, &UIOutgameMissionList::OnRenewMission);
}
void UIOutgameMissionList::OnEnable() { Listen(Missions().onRefreshMission, &UIOutgameMissionList::Init); }

void UIOutgameMissionList::Init() {
    const std::vector<CMissionInfo>& missions = Missions().MissionList();
    // With a maximum of 3, for example, two missions leave a slot free, so the time row is shown
    // and the countdown runs.
    const bool hasFreeSlot = int(missions.size()) < DataManager::GetRefCommonconfigValueToInt("DailyMissionMaxCount");
    Show(originalTime, hasFreeSlot);
    if (hasFreeSlot)
        Restart("CountDown", CountDown(Missions().MissionRefreshTime()));
    else
        Stop("CountDown");
    FillRows(m_rows, originalItem, grid, missions.size(), [&](Row& row, size_t i) {
        row.Init(missions[i]);
        // The handlers keep the ID by value, not the index or a reference, because the mission
        // list may have changed by the time of the tap.
        Clicked(row.btnReward).Set(this, [this, id = missions[i].ID] { CollectReward(id); });
        Clicked(row.btnRefresh).Set(this, [this, id = missions[i].ID] { RenewMission(id); });
    });
    // The rows may now show other missions, so their icons are worked out again from the open
    // requests.
    ShowLoadingIcons();
}

// Waits at least a second before asking for new missions, because the server may answer with the same time again.
Routine UIOutgameMissionList::CountDown(DateTime refreshTime) {
    // If the refresh time is 12:00:00 and the server's clock already shows 12:00:05, the loop runs
    // until 12:00:06. The label still counts towards refreshTime itself.
    const DateTime end = std::max(refreshTime, Network().ServerTime() + TimeSpan::OfSeconds(1));
    while (QueltoNetwork::GetRemainTime(end) > TimeSpan()) {
        labelTime->SetText(TimeLeft(refreshTime));
        co_await NextFrame();
    }
    // Asks once and ends. The next countdown starts when Init runs again.
    Network().RefreshDailyMission();
}

bool UIOutgameMissionList::HasOpenRequest(int64_t id) const {
    // An ID of 0 means that nothing is being collected, so this relies on real missions having
    // other IDs.
    return m_collectRequest.id == id || std::ranges::find(m_renewRequests, id) != m_renewRequests.end();
}
void UIOutgameMissionList::ShowLoadingIcons() {
    for (const Ref<Row>& row : m_rows)
        if (row) Show(row->loadingObject, HasOpenRequest(row->MissionID()));
}

// Forgets the open requests, for example because the session is lost.
void UIOutgameMissionList::ResetRequests() {
    // Must come before the request is cleared, because the ID tells whether this list raised the
    // flag. If it stayed raised, CollectReward would refuse every later tap.
    if (m_collectRequest.id != 0) Missions().IsMissionCompleting = false;
    m_collectRequest = {};
    m_renewRequests.clear();
    ShowLoadingIcons();
}

// -- collecting

void UIOutgameMissionList::CollectReward(int64_t id) {
    // The tap brings only an ID, so the mission is looked up again and its state checked as it is
    // now.
    const auto mission = std::ranges::find(Missions().MissionList(), id, &CMissionInfo::ID);
    const CRefDailyMissionInfo* row = TableRowOf(id);
    if (!row || mission == Missions().MissionList().end() || mission->State != EMissionState::Completed) return;
    // One reward is collected at a time, and a mission that is being renewed can't be collected.
    if (HasOpenRequest(id) || Missions().IsMissionCompleting) return;
    Missions().IsMissionCompleting = true;
    const AccountManager& account = AccountManager::Instance();
    // The old balances are kept because the gain is later worked out as new balance minus old.
    m_collectRequest = {id, EItemType(row->MissionRewardType), account.Gold(), account.Cash()};
    ShowLoadingIcons();
    // The wait for the chest is set up before the request goes out. It belongs to the network
    // object, not to this list.
    if (m_collectRequest.rewardType == EItemType::Chest)  // opens even if the popup closes first
        AwaitAnswer(Network().OnOpenChestAck, &Network(), [](const auto& reward, EErrorCode code) {
            if (!QueltoNetwork::IsSucceeded(code) || !reward) return;  // QueltoNetwork reports failures to the player
            RevealChest(*reward, EChestType::None);
        });
    // The address of m_collectRequest identifies this wait, so Waiting::End must be given the same
    // one.
    Waiting::Begin(*this, &m_collectRequest, [this] { ResetRequests(); });
    Network().CollectMissionReward(int32_t(id));
}

void UIOutgameMissionList::OnCollectMissionReward(const CPData_CollectMissionRewardAck& answer) {
    // With no open request, for example after ResetRequests, the answer isn't for this list.
    if (m_collectRequest.id == 0) return;
    // Empties the member first, so that ShowLoadingIcons no longer counts the mission as open,
    // while the copy keeps its ID and old balances.
    const CollectRequest request = std::exchange(m_collectRequest, {});
    Waiting::End(*this, &m_collectRequest);
    Missions().IsMissionCompleting = false;
    ShowLoadingIcons();
    // After a failure no chest is expected, so a later chest answer mustn't reach this handler.
    // The mission stays in the list.
    if (!QueltoNetwork::IsSucceeded(answer.Result)) return StopAwaitingAnswer(Network().OnOpenChestAck, &Network());
    if (Host()->IsActive()) PlayMoneyEffect(request);
    // Comes after the effect, which still has to find the row by the mission's ID.
    Missions().RemoveMission(request.id);
}

void UIOutgameMissionList::PlayMoneyEffect(const CollectRequest& request) {
    const bool isGold = request.rewardType == EItemType::Gold;
    const Ref<PanelMissionPopup> popup = PrefabManager::Shown<PanelMissionPopup>();
    const auto row = std::ranges::find(m_rows, request.id, [](const Ref<Row>& one) { return one->MissionID(); });
    if (!popup || (!isGold && request.rewardType != EItemType::Cash)) return;
    const AccountManager& account = AccountManager::Instance();
    // AccountManager must already hold the new balance here: 1200 now and 1000 before count up
    // 200.
    CountUpMoney(request.rewardType, isGold ? account.Gold() - request.oldGold : account.Cash() - request.oldCash, 0);
    if (isGold)
        popup->PlayGoldEffect(request.oldGold);
    else
        popup->PlayCashEffect(request.oldCash);
    // If the row has gone, the popup still plays its own effect, but there is no sound and no
    // flying money.
    if (row == m_rows.end()) return;
    PlaySound(isGold ? (*row)->audioGetCoin : (*row)->audioGetCash);
    if (const Ref<EffectMoveMoney> effect = isGold ? (*row)->effectCoin : (*row)->effectCash)
        Restart("FlyMoney", FlyMoney(effect, effectObject, effect->_position(),
                                     isGold ? popup->GameMoneyPosition() : popup->CashPosition()));
}

// -- renewing

void UIOutgameMissionList::RenewMission(int64_t id) {
    // The count is checked again because the button may have been drawn before the last renewal
    // was used up.
    if (HasOpenRequest(id) || Missions().RenewCount() <= 0) return;
    m_renewRequests.push_back(id);
    // Several renewals can be open together. They share this one wait, which ends when the last
    // has been answered.
    Waiting::Begin(*this, &m_renewRequests, [this] { ResetRequests(); });
    ShowLoadingIcons();
    Network().RenewMission(int32_t(id));
}

// Updates the rows. If the server has replaced the mission, it has sent the new list before this answer.
void UIOutgameMissionList::OnRenewMission() {
    if (m_renewRequests.empty()) return;
    // If missions 7 and 9 were requested in that order, the first answer removes 7, and 9 keeps
    // its loading icon.
    m_renewRequests.erase(m_renewRequests.begin());
    if (m_renewRequests.empty()) Waiting::End(*this, &m_renewRequests);
    if (Host()->IsActive()) Init();
}
