/*
 * Collects what the server reports about the player and clears it again between sessions. Each
 * notification stores its data and most set a flag, and IsLoggedIn combines these flags with those
 * of other managers. LoadLobbyServer resets the flags for joining the lobby again, while LogOut
 * also empties the other managers and returns to the title scene. Subscribers to the two events
 * read the new values from here, so values are stored before an event fires.
 */
#include "game/managers/state/account_manager.h"

#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/achievement.h"
#include "game/managers/services/ad_just_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "world/world.h"

AccountManager::AccountManager() { Load(); }

void AccountManager::Subscribe(QueltoNetwork& network) {
    network.OnInterlockFacebookAck.Add(this, &AccountManager::OnInterlockFacebookAck);
    network.OnNotifyPrivacyPolicyInfo.Add(this, &AccountManager::OnNotifyPrivacyPolicyInfo);
    network.OnUpdatePrivacyPolicyAck.Add(this, &AccountManager::OnUpdatePrivacyPolicyAck);
    network.OnUpdatePrivacyInfoAck.Add(this, &AccountManager::OnUpdatePrivacyInfoAck);
    network.OnNotifyConfigInfo.Add(this, &AccountManager::OnNotifyConfigInfo);
    network.OnUpdateConfigAck.Add(this, &AccountManager::OnUpdateConfigAck);
}

// -- logging in

bool AccountManager::IsLoggedIn() const {
    // Each message sets its own flag, so they may arrive in any order. A single one that stays
    // away keeps this false.
    return m_isOnLoginAck && EquipmentManager::Instance().IsOnNotifyEquipInfo() && m_isOnNotifyRouletteInfo &&
           m_isOnNotifyMoneyInfo && ChestManager::Instance().IsOnNotifyWinChestInfo() && m_isOnNotifyArenaRecordInfo &&
           ShopManager::Instance().IsOnNotifyUnlockOffer && m_isOnNotifyTrophyCollectRewardEvent &&
           m_isOnNotifyTrophyCollectEvent;
}

void AccountManager::OnLoginAck(const CPData_LoginAck& data) {
    // The server's answer decides the identity, so it is saved here even if the login was made
    // with the same PID and key.
    Save(data.PID, data.AccessKey);
    m_isOnLoginAck = true;
    FacebookID = data.FacebookUserID;
    m_countryCode = data.CountryCode;
    // The exchange lets only the first login answer since the game's start count. Logging out
    // doesn't set the flag again, so a second login leaves the counter alone.
    if (std::exchange(m_isFirstLogin, false)) GameConnectCount(GameConnectCount() + 1);
    // The attribution manager may be absent, and the login goes on without it.
    if (Ref<AdJustManager> attribution = AdJustManager::Instance()) {
        attribution->AJDayOne(data.CreatedTime);
        attribution->AJDaySeven(data.CreatedTime);
    }
    // Both calls need this answer, but the notifications that trigger them may have arrived before it.
    EquipmentManager::Instance().MarkOwnedItemsSeen();
    if (std::exchange(m_mustAskForConsent, false)) AskForConsent();
}

// Covers the flags kept here and the one in ChestManager. EquipmentManager and ShopManager also
// take part in IsLoggedIn, but both callers deal with them separately.
void AccountManager::ResetReceivedFlags() {
    m_isOnLoginAck = m_isOnNotifyRouletteInfo = m_isOnNotifyMoneyInfo = m_isOnNotifyArenaRecordInfo = false;
    m_isOnNotifyTrophyCollectEvent = m_isOnNotifyTrophyCollectRewardEvent = m_mustAskForConsent = false;
    ChestManager::Instance().IsOnNotifyWinChestInfo(false);
}

// Money and arena records stay as they are until the lobby sends them again. Keeping
// MaxUnlockArenaID matters, since the next arena notification is compared with it to detect an
// arena unlocked meanwhile.
void AccountManager::LoadLobbyServer() {
    ResetReceivedFlags();
    m_TrophyCollectCount = 0;
    EquipmentManager::Instance().Clear();
    m_isEnablePrivacyPolicy = m_isCheckPrivacyPolicy = m_isEnterTargetedAdEntryPoint = m_isAllowTargetedAd = false;
    // Back to the stricter assumption, as at the start of the game, until the age is set anew.
    m_isUnder16 = true;
    m_nextPrivacyInfoUpdateTime = {};
    m_countryCode.clear();
    ShopManager::Instance().LoadLobbyServer();
}

// -- logging out

void AccountManager::LogOut(KeepsAccount isLeaverServer) {
    // This part is skipped when the same player comes back, so a video reward that is still due
    // and the chest, friend and gift box data survive an ordinary logout.
    if (!isLeaverServer) {  // the next account must not show data of this one
        ConnectWinCnt = VideoRewardArenaID = VideoRewardCount = 0;
        VideoRewardResetTime = {};
        ForgetDueVideoReward();
        ShopManager::PrevArenaID(0);
        ShopManager::Instance().ForgetAccount();
        ChestManager::Instance().Clear();
        FriendManager::Instance().Clear();
        GiftBoxManager::Instance().Clear();
        RankManager::Instance().ClearMyRanking();
    }
    ResetReceivedFlags();
    IsFacebookLike = IsWin = m_isRouletteFreeChance = false;
    m_TrophyCollectCount = SelectArenaIndex = MaxUnlockArenaID = SelectedArenaID = 0;
    PlayerResultInfo.reset();
    m_Gold = m_Cash = 0;
    m_nextRefreshFreeChanceTime = {};

    DataManager::Instance().Clear();
    EquipmentManager::Instance().Clear();
    ShopManager::Instance().Clear();
    ShopManager::Instance().ClearUnlockOffer();
    RankManager::Instance().AllClear();
    AudioManager::Instance().StopAllAudioClip();
    GiftManager::Instance().Clear();
    Waiting::ForgetAll();  // an overdue answer would end the next session, too
    // This runs Subscribe again, so a handler that must keep working after a logout has to be
    // added there.
    QueltoNetwork::Instance().ResetDelegates();
    World::Current().LoadScene("title");
}

// The new identity is saved before LogOut, because that loads the title scene, where the next
// login has to find it.
void AccountManager::ChangeAccount(int64_t pid, const std::string& accessKey) {
    Save(pid, accessKey);
    LogOut(FOR_ANOTHER_ACCOUNT);
}

// -- money, records, offers

void AccountManager::OnNotifyMoneyInfo(const CPData_NotifyMoneyInfo& data) {
    // Gold and cash are both set before the event, so a subscriber never sees one new and one old
    // amount.
    m_Gold = data.Gold;
    m_Cash = data.Cash;
    m_isOnNotifyMoneyInfo = true;
    OnNotifyMoneyInfoEvent();
}

// Updates the amounts without setting the flag, so this message doesn't count towards IsLoggedIn.
void AccountManager::OnNotifyMoneyInfo4BS(const CPData_NotifyMoneyInfo4BS& data) {
    m_Gold = data.Gold;
    m_Cash = data.Cash;
    OnNotifyMoneyInfoEvent();
}

void AccountManager::OnNotifyRouletteInfoEvent(bool isFreeChance, DateTime nextRefreshFreeChanceTime) {
    m_isRouletteFreeChance = isFreeChance;
    m_nextRefreshFreeChanceTime = nextRefreshFreeChanceTime;
    m_isOnNotifyRouletteInfo = true;
}

void AccountManager::OnNotifyArenaRecordInfoEvent(int32_t maxUnlockArenaID,
                                                  const std::vector<CArenaRecordInfo>& arenaRecordInfos,
                                                  int32_t bestStreakWinCnt, int32_t streakWinCnt) {
    // An ID of 0 means that no records have arrived since the start or the last logout, so the
    // first message isn't taken for an unlock. From 0 to 3 gives false, from 3 to 4 true, and
    // another 4 makes it false again.
    IsArenaUnlock = MaxUnlockArenaID != 0 && MaxUnlockArenaID != maxUnlockArenaID;
    MaxUnlockArenaID = maxUnlockArenaID;
    ArenaRecordInfos = arenaRecordInfos;

    // The message holds the whole list, so the totals start from 0 each time. Two records with 30
    // and 45 trophies give 75, however often they are sent.
    TotalTrophy = TotalPlayCount = TotalWinCount = TotalLoseCount = TotalKillCount = TotalDeadCount = 0;
    TotalHeadShotCount = 0;
    TotalWinningGold = 0;
    for (const CArenaRecordInfo& record : ArenaRecordInfos) {
        TotalTrophy += record.Trophy;
        TotalPlayCount += record.PlayCnt;
        TotalWinCount += record.WinCnt;
        TotalLoseCount += record.LoseCnt;
        TotalKillCount += record.KillCnt;
        TotalDeadCount += record.DeadCnt;
        TotalHeadShotCount += record.HeadShotCnt;
        TotalWinningGold += record.WinningGold;
    }
    m_isOnNotifyArenaRecordInfo = true;
    BestStreakWinCnt = bestStreakWinCnt;
    StreakWinCnt = streakWinCnt;

    // The achievement check comes after the totals and streaks are stored, so it can rely on the
    // new values.
    Achievement::Instance().LoginCheckAchievement();
    OnTrophiesChanged();
}

void AccountManager::OnNotifyTrophyCollectEvent(int32_t count) {
    m_TrophyCollectCount = count;
    m_isOnNotifyTrophyCollectEvent = true;
    OnTrophiesChanged();
}

void AccountManager::OnNotifyTrophyCollectRewardEvent(const std::vector<int32_t>& rewardIDs) {
    m_listTrophyRewardInfo = rewardIDs;
    m_isOnNotifyTrophyCollectRewardEvent = true;
}

void AccountManager::OnNotifySocialRewardHistoryInfo(const std::vector<ESocialRewardType>& rewardTypes) {
    // A list without this reward doesn't take the flag back. LogOut does that.
    if (std::ranges::find(rewardTypes, ESocialRewardType::FacebookLike) != rewardTypes.end()) IsFacebookLike = true;
}

// -- between scenes

void AccountManager::SetNextScene(const std::string& scene) { PrevScene = std::exchange(NextScene, scene); }

// Takes the part after the last slash, then cuts it at its first dot: "data/av12.bin" gives
// "av12", but "data/1.2.bin" gives just "1".
void AccountManager::AVversion(const std::string& path) { m_AVversion = Split(Split(path, "/").back(), ".").front(); }
