// The home screen: the free chest, the quest panel, the roulette's buttons, reward videos, and countdowns.
#include "game/lobby/home/panel_battle.h"

#include "core/flag.h"
#include "core/text.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"

// Fills the reward widgets of the home screen from what the managers hold, and sends the requests
// for chests and reward videos. A chest opened here takes one path: AwaitChest installs a handler,
// the request goes out, and OnOpenChest reveals the reward and refreshes the widgets. ActiveQuest
// picks the one quest that gets the reward picture and the text. OnUpdate compares the clocks with
// a label's text, a button's visibility and m_rollingRequest, so that an expiry is acted on when
// it happens and not again in each later frame.
static AccountManager& Account() { return AccountManager::Instance(); }
static MissionManager& Missions() { return MissionManager::Instance(); }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

// -- the free chest

void PanelBattle::CFressChestBox::SetActive(bool isActive, int32_t chestID) {
    Show(objFreeReward, isActive);
    // A hidden box keeps its old pictures, so chestID matters only while isActive is true.
    if (isActive) ShowChest(textureBoxTop, textureBoxBottom, chestID);
}

void PanelBattle::ShowFreeChest(bool alwaysPlaysSound) {
    const bool hasFreeChest = Missions().HasCount() > 0;
    uiFreeReward.SetActive(hasFreeChest, Missions().FreeChestID());
    // Stands before the early return because the mode buttons need setting whether or not a free
    // chest is waiting.
    SetGameModeButton();
    if (!hasFreeChest) return;
    if (uiFreeReward.ani) uiFreeReward.ani->Play("BattleStartFreeReward");
    // While a free chest's request is pending, a redraw is silent unless the caller insists.
    // OnOpenChest drops the flag before it refreshes, so the next chest is heard again.
    if (alwaysPlaysSound || !m_isFreeChestBoxReq) PlaySound(audioFreeReward);
}

void PanelBattle::OnRefreshQuest() {
    ActiveQuest();
    ShowFreeChest();
}

void PanelBattle::AwaitChest(EChestType type) {
    // Call this before sending the request, so that the handler is already listening when the
    // answer comes. The handler carries `type` along to OnOpenChest, which chooses the follow-up
    // by it.
    AwaitAnswer(
        Network().OnOpenChestAck, this,
        [=, this](const auto& reward, EErrorCode code) { OnOpenChest(type, reward, code); },
        [this] { m_isFreeChestBoxReq = false; });
}

void PanelBattle::OpenFreeChest() {
    if (Missions().HasCount() <= 0) return;
    m_isFreeChestBoxReq = true;
    AwaitChest(EChestType::Free);
    Network().OpenChestReq(EChestType::Free, 0, EOpenChestOptions::None);
}

void PanelBattle::OnOpenChest(EChestType type, const std::optional<CChestRewardInfo>& reward, EErrorCode code) {
    // Cleared ahead of the failure check, or a refused request would leave m_isFreeChestBoxReq set
    // and later redraws of the box silent.
    if (type == EChestType::Free) m_isFreeChestBoxReq = false;
    if (!QueltoNetwork::IsSucceeded(code) || !reward) return;  // QueltoNetwork reports failures to the player
    // Work that has to wait until the player has finished with the revealed chest. The free
    // chest's callback tests its reference first, because the home screen may be gone by then.
    FollowUp onEnd;
    if (type == EChestType::Free)
        onEnd = [self = Ref<PanelBattle>(this)] {
            if (self) self->OnRefreshQuest();
        };
    if (type == EChestType::VideoAD)  // the popup with the videos' rewards opens behind the chest
        onEnd = [] {
            if (const auto popup = PrefabManager::Shown<PanelVideoAdPopup>()) popup->Init();
        };
    if (!RevealChest(*reward, type, onEnd)) onEnd();
    // Other kinds refresh the quest straight away. The free chest gets there through
    // OnRefreshQuest, in its follow-up.
    if (type != EChestType::Free) ActiveQuest();
}

// -- quests

void PanelBattle::OpenQuestsOrChest() {
    // One tap serves two purposes: a finished kill quest opens its chest, and otherwise the list
    // of missions appears.
    if (!Missions().IsKillChestReady()) {
        OpenPopup<PanelMissionPopup>();
        return;
    }
    AwaitChest(EChestType::Kill);
    Network().OpenChestReq(EChestType::Kill, 0, EOpenChestOptions::None);
}

void PanelBattle::ShowKillCount(int32_t count, int32_t maxCount) {
    labelKillMissionCount->SetText(Format("{0}/{1}", count, maxCount));
    sliderKillMissionCount->SetValue(float(count) / float(maxCount));
    // The text is shared with ShowMission, so it is written only while the kill quest is on
    // display. ActiveQuest therefore has to set objKillMission's visibility before it calls this
    // method.
    if (Utility::GetActive(objKillMission)) labelMissionText->SetTerm("BattleKillCount", maxCount, count, maxCount);
}

// Plays the clip while `isOn`, otherwise shows its first frame.
static void PlayOrReset(const Ref<ClipPlayer>& player, const char* clip, bool isOn) {
    if (!player) return;
    // A clip that is already running is left alone, so repeated calls of ActiveQuest don't make it
    // jump back to its start. The test covers whatever clip the player is running, not just
    // `clip`.
    if (!isOn)
        Utility::Reset(player, clip);
    else if (!player->IsPlaying())
        player->Play(clip);
}

void PanelBattle::ActiveQuest(bool isFirstEntry) {
    const int32_t rewardCount = Missions().TotalRewardCount(), killChestCount = Missions().KillDailyChestCount();
    const auto completedMission = Missions().GetCompleteMission();
    const bool hasMission = !Missions().MissionList().empty(), isKillChestReady = Missions().IsKillChestReady();
    // A ready kill chest comes first, then a completed mission, then an unfinished kill quest,
    // then an unfinished mission. With 2 kill chests left, none ready and one mission completed,
    // this is false and the mission is shown.
    const bool isKillQuestShown = isKillChestReady || (killChestCount >= 1 && !completedMission);

    Show(objMissionBadge, rewardCount > 0);
    labelMissionBadge->SetText(Format("{0:N0}", rewardCount));
    Show(objKillMission, isKillQuestShown);
    Show(objMission, hasMission);
    Show(objMissionClear, !hasMission && killChestCount < 1);
    Show(objMissionTime, !hasMission && killChestCount < 1);
    Show(aniKillCount, killChestCount >= 1);
    Show(labelMissionText, isKillQuestShown || hasMission);
    Show(aniKillReward, isKillQuestShown || hasMission);

    // After a battle, shows the count from before the battle first. EffectKill counts up from it.
    const bool countsUpLater = isFirstEntry && Account().PlayerResultInfo;
    const int32_t killCount = countsUpLater ? KillCountBeforeBattle() : Missions().KillCount();
    const int32_t maxKillCount = Missions().MaxKillCount();
    ShowKillCount(killCount, maxKillCount);
    // Uses the count on display, not the real one. If a battle raised 7 kills to a maximum of 10,
    // the first entry shows 7, so this is false and EffectKill starts the reward clips on reaching
    // 10. Meanwhile a completed mission doesn't light up either, because a ready kill chest
    // occupies the quest's place.
    const bool isKillCountFull = killCount >= maxKillCount && killChestCount >= 1,
               isRewardReady = isKillCountFull || (completedMission && !isKillChestReady);
    PlayOrReset(aniKillReward, "MissionRewardNoti", isRewardReady);
    Show(objKillMissionEffect, isRewardReady);
    PlayOrReset(aniKillCount, "MissionKillReward", isKillCountFull);

    if (isKillQuestShown) {
        if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(Missions().KillChestID()))
            ShowImage(textureMissionReward, Format("IconSmallChest^{0}", chest->ChestIconID),
                      QueltoAssetEnum::IconSmallChest);
    } else if (hasMission) {
        // front() needs a non-empty list, which hasMission has just established. A completed
        // mission is preferred to the first one in the list.
        ShowMission(completedMission ? *completedMission : Missions().MissionList().front());
    }
}

void PanelBattle::ShowMission(const CMissionInfo& mission) {
    const CRefDailyMissionInfo* row = DataManager::GetRefDailyMissionInfo(int32_t(mission.ID));
    // Without a row there is neither a target count nor a reward type, so the text and the picture
    // stay as they were.
    if (!row) return;
    labelMissionText->SetText(  // the texts of missions end with a space
        Format("{0}({1}/{2})", MissionManager::GetMissionName(mission), mission.ProgressCount, row->MissionCount));
    Show(textureMissionReward);
    // A reward of another type keeps the picture that was set last.
    switch (EItemType(row->MissionRewardType)) {
        case EItemType::Cash: return ShowImage(textureMissionReward, "IconCash^Cash00", QueltoAssetEnum::IconCash);
        case EItemType::Gold: return ShowImage(textureMissionReward, "IconCoin^Coin00", QueltoAssetEnum::IconCoin);
        case EItemType::Chest: return ShowMissionChest(textureMissionReward, *row);
        default: return;
    }
}

// -- roulette

void PanelBattle::SetRoulette() {
    const bool isFree = Account().IsRouletteFreeChance();
    Show(BtnFreeRoulette, isFree);
    Show(BtnPremiumRoulette, !isFree);
    const Ref<ClipPlayer> wheel = isFree ? aniFreeRoulette : aniPremiumRoulette;
    // Ends the previous wheel's sequence before the new one starts. Otherwise its spin effect
    // could still follow after the buttons have been swapped.
    Stop("Roulette");
    Start("Roulette", [=]() -> Routine {
        co_await Utility::CoPlayCallback(wheel, "MainBtnSpinIntro");
        co_await Utility::CoPlayCallback(wheel, "MainBtnSpinEffect");
    });
}

// -- reward videos

void PanelBattle::ShowVideoAds() {
    // The balances are saved before the request goes out, since the popup later needs the amounts
    // from before the reward.
    m_videoAdsPreCash = double(Account().Cash());
    m_videoAdsPreGold = double(Account().Gold());
    const CRefVideoAds* video = PanelVideoAdPopup::NextVideo();
    // A chest reward arrives ahead of the video's own answer, so its handler must be installed
    // before the request. Rewards of other types need no such handler.
    if (video && video->ProductType == int32_t(EItemType::Chest)) AwaitChest(EChestType::VideoAD);
    Network().RequestRewardVideoAds();
}

void PanelBattle::OnRewardVideoAdsAck(const CPData_RewardVideoAdsAck& data) {
    if (PrefabManager::Shown<PanelVideoAdPopup>()) return;  // the popup handles the answer itself
    UIPopupPanelManager::Instance().CloseTouchDefence();
    if (!QueltoNetwork::IsSucceeded(data.Result)) {
        // ShowVideoAds may have installed a chest handler. After a failure no chest will follow,
        // and the handler would otherwise stay behind for a later chest's answer.
        StopAwaitingAnswer(Network().OnOpenChestAck, this);
        return;
    }
    PanelVideoAdPopup::ApplyProgress(data);
    const auto rebuildOffers = [self = Ref<PanelBattle>(this)] {
        if (self) self->SetRollingPage();
    };
    // If the reward is a chest, it arrived before this answer and is already open.
    const Ref<PanelOpenChest> chest = PrefabManager::Shown<PanelOpenChest>();
    // The offers are rebuilt when the popup closes, or directly below if it couldn't be opened.
    const bool isOpen = OpenPopup<PanelVideoAdPopup>([&](PanelVideoAdPopup& popup) {
        popup.onOut = rebuildOffers;
        popup.SetPreMoney(m_videoAdsPreGold, m_videoAdsPreCash);
    });
    if (!isOpen) rebuildOffers();
    if (chest) UIPopupPanelManager::PlayPopup(chest, SILENTLY);  // moves the chest above the popup
}

// -- each frame

void PanelBattle::OnUpdate() {
    if (labelMissionTime && Utility::GetActive(objMissionTime)) {
        const TimeSpan timeLeft = QueltoNetwork::GetRemainTime(Missions().KillRefreshTime());
        const std::string text = TimeLeft(timeLeft);
        // Must be compared before SetText. In the first frame with less than a second left, the
        // label still holds the previous text and this is true. In the next frame both texts
        // agree, so ActiveQuest isn't called over and over.
        const bool isTimeUp =
            timeLeft.TotalSeconds() < 1 && labelMissionTime->text != text;  // the shown time has just reached 0
        labelMissionTime->SetText(text);
        if (isTimeUp) ActiveQuest();
    }
    ShowOfferTime();
    RefreshVideoAds();
    // The free button's visibility serves as the memory of the last state. SetRoulette brings it
    // into line, which ends the calls.
    if (Utility::GetActive(BtnFreeRoulette) != Account().IsRouletteFreeChance()) SetRoulette();
    if (labelGoldRushRemainTimer)
        labelGoldRushRemainTimer->SetText(TimeLeft(RankManager::Instance().GoldRushRankEndTime()));
    // Everything below concerns the ranking, and screens without its labels leave here. Work for
    // each frame that doesn't depend on them belongs above this line.
    if (!labelGoldRushRanking || !labelGoldRushNoRank) return;
    const auto& rank = RankManager::Instance().MyGoldRushRankingInfo();
    if (rank) labelGoldRushRanking->SetText(Format("#{0}", rank->Rank));
    Utility::SafeActive(labelGoldRushRanking, rank.has_value());
    Utility::SafeActive(labelGoldRushNoRank, !rank);
}

// Requests the next series of reward videos when the current one expires, and rebuilds the offers when it arrives.
void PanelBattle::RefreshVideoAds() {
    const bool isTimeUp = QueltoNetwork::GetRemainTime(Account().VideoRewardResetTime).ticks < 0;
    // m_rollingRequest means that a request is pending. Equal values need no action: either the
    // series is running and nothing was asked, or it has expired and the answer is still awaited.
    // If the wait gives up, its callback clears the flag and the next frame asks again.
    if (isTimeUp == m_rollingRequest) return;
    m_rollingRequest = isTimeUp;
    if (isTimeUp) {  // the request is repeated if no answer arrives
        Waiting::Begin(*this, &m_rollingRequest, [this] { m_rollingRequest = false; }, {.isAnswerCertain = false});
        Network().RequestVideoAdsInfo();
    } else {
        // Reached when a later reset time has replaced the expired one, which is how the arrival
        // of the new series is noticed.
        Waiting::End(*this, &m_rollingRequest);
        SetRollingPage();
        RepeatVideoRequest();
    }
}

// After a login, requests the last video's reward again if it is still due.
void PanelBattle::RepeatVideoRequest() {
    const int32_t givenCount = Account().VideoRewardCount;
    const DateTime end = Account().VideoRewardResetTime;
    // With 2 rewards given, a record of the third one means that its request never took effect, so
    // it is sent again.
    if (Account().IsVideoRewardDue(givenCount + 1, end)) {
        const auto popup = PrefabManager::Shown<PanelVideoAdPopup>();
        return popup ? popup->ShowVideoAds() : ShowVideoAds();
    }
    // A due record can also belong to a video that shortens a chest's opening time. It is
    // recognised by the number 0 together with that chest's OpenTime.
    for (const CWinChestInfo& chest : ChestManager::Instance().GetListWinChestInfo())
        if (Account().IsVideoRewardDue(0, chest.OpenTime)) return Network().ReduceOpenWinChestTimeReq(chest.Slot);
    if (Account().IsVideoRewardDue(givenCount, end)) {  // the server has given it, but its answer was lost
        // The reward is already part of the balances here, so the popup starts from the current
        // amounts. The answer is then rebuilt from the account's own data and takes the normal
        // path.
        m_videoAdsPreCash = double(Account().Cash());
        m_videoAdsPreGold = double(Account().Gold());
        OnRewardVideoAdsAck(
            {.RewardCnt = uint8_t(givenCount), .ArenaID = Account().VideoRewardArenaID, .NextResetTime = end});
    }
    // Reached when nothing had to be requested again. The two returns above leave the record in
    // place.
    AccountManager::ForgetDueVideoReward();
}
