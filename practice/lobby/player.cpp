#include <algorithm>

#include "core/log.h"
#include "game/refdata/data_manager.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/lobby.h"
#include "practice/lobby/operations.h"
#include "practice/lobby/rankings.h"
#include "practice/lobby/shop.h"

namespace Practice {

static constexpr double SAVE_RETRY_SECONDS = 10;  // each attempt on a full disk takes time and is logged
static constexpr double HOME_SECONDS = 10;        // from the login until the home screen is open

// Sends a record if it has changed. The first call sends everything, which clients wait for after their login.
template <class Record>
void Player::SendIfChanged(const Record& record) {
    Bytes bytes = CBinaryConverter::Serialize(record);
    Bytes& sentBytes = m_sentRecords[Record::DeclaredID];
    if (sentBytes == bytes) return;
    sentBytes = std::move(bytes);
    Send(record);
}

void Player::SendEquips() {
    CPData_NotifyEquipInfo message;
    for (const CEquipInfo& equip : account.equips) {
        const Bytes record = CBinaryConverter::Serialize(equip);
        Bytes& sentRecord = m_sentEquips[equip.ID];
        if (sentRecord == record) continue;
        sentRecord = record;
        message.Equips.push_back(equip);
    }
    if (!message.Equips.empty()) Send(message);
}

void Player::SendSeasonResults() {
    for (; m_sentSeasonResults < account.seasonResults.size(); ++m_sentSeasonResults) {
        const SeasonResult& result = account.seasonResults[m_sentSeasonResults];
        Send(CPData_NotifyPrevRankingSeasonResultInfo{.RankingType = result.type,
                                                      .CurDivisionID = result.after,
                                                      .PrevDivisionID = result.before,
                                                      .PrevLeagueID = 1,
                                                      .PrevRankingRecordInfos = result.records});
    }
    if (isViewingRankings && peer.State() == EPeerState::Connected) RemoveShownSeasonResults();
}

void Player::RemoveShownSeasonResults() {
    auto& results = account.seasonResults;
    results.erase(results.begin(), results.begin() + std::ptrdiff_t(std::min(results.size(), m_sentSeasonResults)));
    m_sentSeasonResults = 0;
}

// Applies changes that are due. The day's new missions are random, so they are saved before the client receives them.
void Player::RefreshAccount(DateTime now) {
    const bool isRefreshDue = std::min({account.missions.NextRefreshTime, account.freeChests.nextCharge,
                                        account.killChest.nextRefresh, account.videos.nextReset}) <= now;
    if (!isRefreshDue) return Refresh(account, now, &lobby.accounts);
    if (now < m_nextSaveAttempt) return;
    Accounts::Transaction changes(lobby.accounts);
    changes.Include(account);
    Refresh(account, now, &lobby.accounts);
    if (changes.Commit()) return;
    m_nextSaveAttempt = After(now, SAVE_RETRY_SECONDS);
    Log(ELog::Warning, "New missions and chances could not be saved yet");
}

void Player::SendChanges() {
    const DateTime now = DateTime::SteadyNow();
    RefreshAccount(now);
    SendEquips();
    // The home screen offers a free chance at once, which would delay a return to a match.
    SendIfChanged(CPData_NotifyRouletteInfo{.IsFreeChance = account.nextFreeRoulette <= now && !returnArena,
                                            .NextRefreshFreeChanceTime = account.nextFreeRoulette});
    // When the home screen opens, it selects the highest arena whose fee the player can pay. To make it select the
    // arena of the match to which it leads back, the client has just enough gold until then. The time is limited,
    // because a client that has lost its session at home doesn't open the screen again.
    const bool isHomeOpening = now < After(account.lastLogin, HOME_SECONDS);
    const CRefArena* arena = isHomeOpening ? DataManager::GetRefArena(returnArena) : nullptr;
    SendIfChanged(CPData_NotifyMoneyInfo{.Gold = arena ? arena->EntryFee : account.gold, .Cash = account.cash});
    SendIfChanged(CPData_NotifyWinChestInfo{.WinChestInfos = account.winChests});
    SendIfChanged(CPData_NotifyArenaRecordInfo{.MaxUnlockArenaID = account.maxArena,
                                               .ArenaRecordInfos = account.records,
                                               .BestStreakWinCnt = account.bestStreak,
                                               .StreakWinCnt = account.streak});
    SendIfChanged(UnlockOfferInfo(account));
    SendIfChanged(CPData_NotifyTrophyCollectRewardInfo{.RewardIDs = account.trophyRewards});
    SendIfChanged(CPData_NotifyTrophyCollectInfo{.TrohpyCollectCount = account.wonTrophies});
    SendIfChanged(CPData_NotifyPrivacyPolicyInfo{.PrivacyPolicy = account.privacy});
    SendIfChanged(CPData_NotifyConfigInfo{.Configs = account.config});
    if (!areMissionsDeferred) SendIfChanged(CPData_NotifyDailyMissionInfo{.DailyMission = account.missions});
    SendIfChanged(CPData_NotifyFreeChestInfo{.ChanceCnt = uint8_t(account.freeChests.count),
                                             .NextChargeTime = account.freeChests.nextCharge});
    SendIfChanged(CPData_NotifyKillChestInfo{.DailyChanceCnt = uint8_t(account.killChest.chances),
                                             .KillCnt = account.killChest.chances ? account.killChest.kills : 0,
                                             .NextRefreshDailyChanceTime = account.killChest.nextRefresh});
    SendIfChanged(CPData_NotifyRankingSeasonInfo4C{.RankingSeasonInfos = SeasonsAt(now)});
    SendIfChanged(CPData_NotifySocialRewardHistoryInfo{.SocialReawrdTypes = account.socialRewards});
    SendIfChanged(CPData_NotifySocialFriendInfo{.SocialFriendInfos = account.friends});  // must precede friends' gifts
    SendIfChanged(CPData_NotifySocialGiftInfo{.SocialGiftInfos = account.socialGifts});
    SendIfChanged(CPData_NotifyGiftInfo{.GiftInfos = account.gifts});
    SendIfChanged(CPData_NotifyPuInfo{.IsPU = !account.receipts.empty()});  // PU: has paid real money
    SendSeasonResults();
}

// Sends the next daily offer when the last one ends. An open shop would request it only after a tap on an item.
void Player::RenewDailyOffer(DateTime now) {
    if (account.dailyOffer.items.empty() || account.dailyOffer.end > now || now < m_nextSaveAttempt) return;
    Accounts::Transaction changes(lobby.accounts);
    changes.Include(account);
    const CPData_DailyOfferAck offer = GetDailyOffer(*this);
    if (changes.Commit())
        Send(offer);
    else
        m_nextSaveAttempt = After(now, SAVE_RETRY_SECONDS);
}

void Player::Update() {
    const DateTime now = DateTime::SteadyNow();
    SendChanges();
    RenewDailyOffer(now);
    UpdateSearch(now);
}

}  // namespace Practice
