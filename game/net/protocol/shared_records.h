// Records that are parts of messages, some only of those between servers. The order of the fields is their order on the
// wire.
#pragma once
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "game/net/protocol/enums.h"

namespace Quelto::Shared {

struct CEquipInfo {
    int32_t ID = 0;
    EEquipType Type{};
    EEquipSlot Slot{};
    int32_t Level = 0;
    int64_t Count = 0;  // number of cards, or of pieces for thrown weapons and consumables
    FIELDS(ID, Type, Slot, Level, Count)
};

struct CRewardItem;
struct CChestRewardInfo {
    int32_t ChestID = 0, RemainRetryCnt = 0, NextRetryCost = 0;
    std::vector<CRewardItem> RewardItems;
    FIELDS(ChestID, RemainRetryCnt, NextRetryCost, RewardItems)
};

struct CRewardItem {
    EItemType ItemType{};
    int32_t ItemID = 0;     // 0 for money
    int32_t ItemValue = 0;  // amount of money, cards or pieces
    std::optional<CChestRewardInfo> ChestRewardInfo;
    FIELDS(ItemType, ItemID, ItemValue, ChestRewardInfo)
};

struct CWinChestInfo {
    uint8_t Slot = 0;     // counts from 1
    int32_t ChestID = 0;  // 0 if the slot is empty
    DateTime OpenTime;    // unset before the opening has started
    FIELDS(Slot, ChestID, OpenTime)
};

struct CArenaRecordInfo {
    int32_t ArenaID = 0, BestTrophy = 0, Trophy = 0, PlayCnt = 0, WinCnt = 0, LoseCnt = 0, KillCnt = 0;
    int32_t HeadShotCnt = 0, DeadCnt = 0;
    int64_t WinningGold = 0;
    FIELDS(ArenaID, BestTrophy, Trophy, PlayCnt, WinCnt, LoseCnt, KillCnt, HeadShotCnt, DeadCnt, WinningGold)
};

struct CGiftInfo {
    int64_t GiftID = 0, PlayerPID = 0;
    EGiftType GiftType{};
    int64_t SenderPID = 0;
    EItemType ItemType{};
    int64_t ItemID = 0, ItemValue = 0;
    std::string Comments;  // details that depend on the kind of gift, separated by ","
    DateTime ExpireTime;
    FIELDS(GiftID, PlayerPID, GiftType, SenderPID, ItemType, ItemID, ItemValue, Comments, ExpireTime)
};

struct CPurchaseEventInfo {
    int64_t GiftID = 0;
    FIELDS(GiftID)
};

struct CSocialFriendInfo {
    int64_t PID = 0;
    std::string FacebookUserID;
    DateTime LastLoginTime, ExpireSendGiftCoolTime, ExpireRecvGiftCoolTime;
    FIELDS(PID, FacebookUserID, LastLoginTime, ExpireSendGiftCoolTime, ExpireRecvGiftCoolTime)
};

struct CSocialGiftInfo {
    int64_t PID = 0, FriendPID = 0;
    ESocialGiftType GiftType{};
    int32_t GiftGold = 0;
    DateTime CreateTime, FriendExpireRecvGiftCoolTime;
    std::string FacebookFirstName, FacebookLastName;
    FIELDS(PID, FriendPID, GiftType, GiftGold, CreateTime, FriendExpireRecvGiftCoolTime, FacebookFirstName,
           FacebookLastName)
};

struct CRankingRecordInfo {
    int32_t Rank = 0;
    int64_t PID = 0, Score = 0;
    std::string CountryCode, FacebookUserID, FacebookFirstName;
    FIELDS(Rank, PID, Score, CountryCode, FacebookUserID, FacebookFirstName)
};

struct CSearchRankingRecordInfo {
    ERankingType RankingType{};
    int32_t DivisionID = 0, LeagueID = 0;
    std::vector<CRankingRecordInfo> RankingRecordInfos;
    FIELDS(RankingType, DivisionID, LeagueID, RankingRecordInfos)
};

struct CRankingSeasonInfo {
    ERankingType RankingType{};
    int32_t SeasonNum = 0;
    DateTime StartTime, EndTime;
    ERankingSeasonState State{};
    FIELDS(RankingType, SeasonNum, StartTime, EndTime, State)
};

struct CUpdateRankingSeasonRecordInfo {
    int64_t PID = 0, WinningGold = 0;
    int32_t KillCnt = 0;
    std::string CountryCode;
    int32_t Level = 0, MaxUnlockArenaID = 0;
    DateTime UpdateTime;
    EPeerID BattleServerPeerID{};
    int32_t TrophyCnt = 0;
    FIELDS(PID, WinningGold, KillCnt, CountryCode, Level, MaxUnlockArenaID, UpdateTime, BattleServerPeerID, TrophyCnt)
};

}  // namespace Quelto::Shared

namespace Quelto::Protocol {

// A point or direction as team A sees it, or for hits, as the attacker sees it. Team B sees the arena mirrored.
struct CPosition {
    static constexpr float NOT_SET = std::numeric_limits<float>::max();
    float X = NOT_SET, Y = NOT_SET, Z = NOT_SET;
    FIELDS(X, Y, Z)
};

struct CEquipStatInfo {
    EEquipStat Type{};
    int32_t Value = 0;
    FIELDS(Type, Value)
};

struct CBattleEquipInfo {
    EEquipType Type{};
    EEquipSlot Slot{};
    int32_t ID = 0, Level = 0;
    int64_t Count = 0;
    int32_t UsableCount = 0;  // uses left, if limited
    int64_t LastAttackerPID = 0;
    std::vector<CEquipStatInfo> Stats;  // current values, used instead of those in the tables
    FIELDS(Type, Slot, ID, Level, Count, UsableCount, LastAttackerPID, Stats)
};

struct CJoinedBattlePlayerInfo {
    int64_t PlayerPID = 0;
    std::string FacebookUserID, FacebookFirstName, CountryCode;
    ETeam Team{};
    uint8_t TeamSlot = 0;
    int32_t Trophy = 0;
    std::vector<CBattleEquipInfo> EquipInfos;
    FIELDS(PlayerPID, FacebookUserID, FacebookFirstName, CountryCode, Team, TeamSlot, Trophy, EquipInfos)
};

struct CBattlePlayerStateInfo {
    int64_t PlayerPID = 0;
    EBattlePlayerState State{};
    int32_t HP = 0;
    FIELDS(PlayerPID, State, HP)
};

struct CBattlePlayerResultInfo {
    int64_t PlayerPID = 0;
    int32_t CrownCnt = 0, KillCnt = 0, DeadCnt = 0, HelpCnt = 0, RewardGold = 0, RewardTrophy = 0;
    int32_t RewardChestID = 0;
    uint8_t RewardChestSlot = 0;  // 0: no chest won; 255: won while every slot was full
    int64_t StarPlayerPID = 0;
    FIELDS(PlayerPID, CrownCnt, KillCnt, DeadCnt, HelpCnt, RewardGold, RewardTrophy, RewardChestID, RewardChestSlot,
           StarPlayerPID)
};

struct CMatchPlayerInfo {
    bool IsAI = false;
    int64_t PID = 0;
    std::string CountryCode, FacebookID;
    FIELDS(IsAI, PID, CountryCode, FacebookID)
};

struct CMissionInfo {
    int64_t ID = 0;
    EMissionType Type{};
    EMissionState State{};
    int32_t ProgressCount = 0;
    int32_t RandomID = 0;  // the item drawn for this player, if the mission needs one
    FIELDS(ID, Type, State, ProgressCount, RandomID)
};

struct CDailyMissionInfo {
    int32_t RenewCount = 0;  // missions that the player has already exchanged
    DateTime NextRefreshTime;
    std::vector<CMissionInfo> Missions;
    FIELDS(RenewCount, NextRefreshTime, Missions)
};

struct CAnotherPlayerProfileInfo {
    int64_t PlayerPID = 0;
    std::string FacebookUserID, FacebookFirstName, CountryCode;
    int32_t TrophyCnt = 0, PlayCnt = 0;
    int64_t WinningGold = 0;
    int32_t WinCnt = 0, BestStreakWinCnt = 0, StreakWinCnt = 0, KillCnt = 0, HeadShotCnt = 0, DeadCnt = 0;
    std::vector<CEquipInfo> EquipInfos;
    FIELDS(PlayerPID, FacebookUserID, FacebookFirstName, CountryCode, TrophyCnt, PlayCnt, WinningGold, WinCnt,
           BestStreakWinCnt, StreakWinCnt, KillCnt, HeadShotCnt, DeadCnt, EquipInfos)
};

struct CPrivacyPolicyInfo {
    bool IsEnablePrivacyPolicy = false, IsEnableTargetedAd = false, IsCheckPrivacyPolicy = false;
    bool IsAllowTargetedAd = false, IsEnterTargetedAdEntryPoint = false, IsUnderAge16 = false;
    DateTime NextPrivacyInfoUpdateTime;
    FIELDS(IsEnablePrivacyPolicy, IsEnableTargetedAd, IsCheckPrivacyPolicy, IsAllowTargetedAd,
           IsEnterTargetedAdEntryPoint, IsUnderAge16, NextPrivacyInfoUpdateTime)
};

struct CConfigInfo {
    EPlayerConfig ConfigKey{};
    bool ConfigValue = false;
    FIELDS(ConfigKey, ConfigValue)
};

struct CEquipCurationInfo {
    EEquipType EquipType{};
    int32_t EquipID = 0, BuyCount = 0;
    FIELDS(EquipType, EquipID, BuyCount)
};

struct CIAPInfo {
    std::string Token;
    EStoreType StoreType{};
    std::string Receipt;
    bool IsRestore = false;  // a restored purchase, not a new one
    FIELDS(Token, StoreType, Receipt, IsRestore)
};

struct CGamePlayerInfo {
    ETeam Team{};
    int64_t ID = 0, OwnerID = 0;
    int32_t Slot = 0;
    bool IsOwner = false;
    FIELDS(Team, ID, OwnerID, Slot, IsOwner)
};

}  // namespace Quelto::Protocol
