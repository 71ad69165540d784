// Messages to and from the lobby server. The order of the fields is their order on the wire. Messages without a record
// consist of a header only.
#pragma once
#include "game/net/engine/dictionary.h"
#include "game/net/engine/protocol_data.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"

namespace Quelto::Protocol {

// Fixes the ids of the messages exchanged with the lobby server, from 30000 up towards it and from
// 31000 up coming back, and the records that form their bodies. A record names its id in its
// ProtocolData base, with flags such as Encrypted where it has them, and hands its members to
// FIELDS. A reply's id can't be computed from the request's: MatchReq 30001 pairs with MatchAck
// 31001, but RecvGiftReq 30003 with RecvGiftAck 31005. Eight ids towards the server have no
// record, DailyOfferReq among them, while every id coming back has one. Both ends must agree on
// ids, flags and field order.
PROTOCOLS(C2LSProtocol, (LoginReq, 30000), (MatchReq, 30001), (NotifyMatchCancel, 30002), (RecvGiftReq, 30003),
          (AttachEquipReq, 30004), (LevelUpEquipReq, 30005), (OpenChestReq, 30006), (PlayRouletteReq, 30007),
          (CheckIAPReq, 30008), (BuyProductReq, 30009), (DailyOfferReq, 30010), (BuyEquipReq, 30011),
          (BuyWeaponReq, 30012), (NotifySocialFriendFacebookInfo, 30013), (SearchInterlockedFacebookPlayerReq, 30014),
          (InterlockFacebookReq, 30015), (RecvAndSendSocialGiftReq, 30016), (SendSocialGiftReq, 30017),
          (NotifyInviteFacebookFriendInfo, 30018), (FacebookLikeRewardReq, 30019), (SearchRankingRecordReq, 30020),
          (NotifyRefreshDailyMission, 30021), (CollectMissionRewardReq, 30022), (RenewMissionReq, 30023),
          (AnotherPlayerProfileReq, 30024), (UpdatePrivacyPolicyReq, 30025), (UpdateTargetedAdReq, 30026),
          (UpdatePrivacyInfoReq, 30027), (ReduceOpenWinChestTimeReq, 30028), (UpdateConfigReq, 30029),
          (RewardAdReq, 30030), (NotifyTutorialStep, 30031), (NonPurchaseReq, 30032), (UnlockWinChestReq, 30033),
          (RewardVideoAdsReq, 30034), (VideoAdsInfoReq, 30035), (NotifyClientPosInfo, 30036),
          (RewardTrophyCollectReq, 30037), (NotifyCheatCommand, 30999))

PROTOCOLS(LS2CProtocol, (LoginAck, 31000), (MatchAck, 31001), (NotifyRejectInfo, 31002), (NotifyMoneyInfo, 31003),
          (NotifyGiftInfo, 31004), (RecvGiftAck, 31005), (AttachEquipAck, 31006), (LevelUpEquipAck, 31007),
          (NotifyEquipInfo, 31008), (OpenChestAck, 31009), (NotifyRouletteInfo, 31010), (PlayRouletteAck, 31011),
          (NotifyFreeChestInfo, 31012), (NotifyKillChestInfo, 31013), (NotifyWinChestInfo, 31014),
          (NotifyArenaRecordInfo, 31015), (CheckIAPAck, 31016), (BuyProductAck, 31017), (DailyOfferAck, 31018),
          (BuyEquipAck, 31019), (BuyWeaponAck, 31020), (NotifySocialFriendInfo, 31021), (NotifySocialGiftInfo, 31022),
          (NotifySocialRewardHistoryInfo, 31023), (SearchInterlockedFacebookPlayerAck, 31024),
          (InterlockFacebookAck, 31025), (RecvAndSendSocialGiftAck, 31026), (SendSocialGiftAck, 31027),
          (FacebookLikeRewardAck, 31028), (NotifyMatchPlayerList, 31029), (NotifyMatchPlayerJoin, 31030),
          (NotifyMatchPlayerLeave, 31031), (NotifyRankingSeasonInfo, 31032), (NotifyPrevRankingSeasonResultInfo, 31033),
          (SearchRankingRecordAck, 31034), (NotifyDailyMissionInfo, 31035), (CollectMissionRewardAck, 31036),
          (RenewMissionAck, 31037), (AnotherPlayerProfileAck, 31038), (UpdatePrivacyPolicyAck, 31039),
          (UpdateTargetedAdAck, 31040), (UpdatePrivacyInfoAck, 31041), (NotifyPrivacyPolicyInfo, 31042),
          (ReduceOpenWinChestTimeAck, 31043), (UpdateConfigAck, 31044), (NotifyConfigInfo, 31045), (RewardAdAck, 31046),
          (NonPurchaseAck, 31047), (NotifyUnlockOfferInfo, 31048), (UnlockWinChestAck, 31049),
          (RewardVideoAdsAck, 31050), (NotifyVideoAdsInfo, 31051), (NotifyPuInfo, 31052), (NotifyPurchaseEvent, 31053),
          (NotifyTrophyCollectInfo, 31054), (NotifyTrophyCollectRewardInfo, 31055), (RewardTrophyCollectAck, 31056),
          (NotifyMatchInfo, 31057))

// -- to the lobby server

struct CPData_LoginReq : ProtocolData<C2LSProtocol::LoginReq, Encrypted> {
    int64_t PID = 0;
    EStoreType StoreType{};
    std::string AccessKey;
    std::string BuildVersion;  // result of CBuildVersion::ToDetailString
    std::string PushID, DeviceID, DeviceName, OsVersion;
    // Six strings follow one another from AccessKey on, so two swapped names still compile, and
    // the other end then reads each value into the wrong member.
    FIELDS(PID, StoreType, AccessKey, BuildVersion, PushID, DeviceID, DeviceName, OsVersion)
};

struct CPData_MatchReq : ProtocolData<C2LSProtocol::MatchReq> {
    int32_t ArenaID = 0;
    // The keys are regions as in CPData_LoginAck::DicRegionLatencyURL. A region whose address
    // there answered in 80 ms becomes the entry (region, 80) here.
    Dictionary<std::string, int32_t> DictRegionLatencyTime;  // milliseconds by region
    EMatchMode MatchMode{};
    FIELDS(ArenaID, DictRegionLatencyTime, MatchMode)
};

// Collects one gift per message. The reply repeats the id in RecvedGiftID, so several requests
// under way can be told apart.
struct CPData_RecvGiftReq : ProtocolData<C2LSProtocol::RecvGiftReq> {
    int64_t GiftID = 0;
    FIELDS(GiftID)
};

// The reply repeats EquipID but not Slot, so a sender that needs the slot when the reply arrives
// has to remember it.
struct CPData_AttachEquipReq : ProtocolData<C2LSProtocol::AttachEquipReq> {
    EEquipSlot Slot{};
    int32_t EquipID = 0;
    FIELDS(Slot, EquipID)
};

struct CPData_LevelUpEquipReq : ProtocolData<C2LSProtocol::LevelUpEquipReq> {
    int32_t EquipID = 0;
    FIELDS(EquipID)
};

struct CPData_OpenChestReq : ProtocolData<C2LSProtocol::OpenChestReq> {
    EChestType ChestType{};
    // One byte, as in CWinChestInfo, where slots count from 1. The default 0 therefore matches no
    // win chest slot.
    uint8_t Slot = 0;
    EOpenChestOptions Options{};
    FIELDS(ChestType, Slot, Options)
};

struct CPData_PlayRouletteReq : ProtocolData<C2LSProtocol::PlayRouletteReq> {
    int32_t RouletteID = 0;
    FIELDS(RouletteID)
};

struct CPData_CheckIAPReq : ProtocolData<C2LSProtocol::CheckIAPReq> {
    int32_t ProductID = 0;
    FIELDS(ProductID)
};

// The flags are combined with |. This is the only lobby record that asks for compression as well
// as encryption; the Receipt in its IAPInfo is a string of no fixed length.
struct CPData_BuyProductReq : ProtocolData<C2LSProtocol::BuyProductReq, Encrypted | Compressed> {
    int32_t ProductID = 0;
    // Optional, so that a purchase without store data can use the same message. Test for a value
    // before reading Token or Receipt.
    std::optional<CIAPInfo> IAPInfo;
    FIELDS(ProductID, IAPInfo)
};

// BuyEquipAck holds nothing but a result, so EquipID and TryCount must be kept by the sender if
// they matter once the reply is there.
struct CPData_BuyEquipReq : ProtocolData<C2LSProtocol::BuyEquipReq> {
    int32_t EquipID = 0, UnlockArenaID = 0, TryCount = 0;
    FIELDS(EquipID, UnlockArenaID, TryCount)
};

struct CPData_BuyWeaponReq : ProtocolData<C2LSProtocol::BuyWeaponReq> {
    // BuyCount starts at 0, not 1, so it has to be set even when buying a single piece.
    int32_t WeaponID = 0, BuyCount = 0;
    FIELDS(WeaponID, BuyCount)
};

struct CPData_NotifySocialFriendFacebookInfo : ProtocolData<C2LSProtocol::NotifySocialFriendFacebookInfo> {
    std::vector<std::string> FriendFacebookUserIDs;
    FIELDS(FriendFacebookUserIDs)
};

struct CPData_SearchInterlockedFacebookPlayerReq
    : ProtocolData<C2LSProtocol::SearchInterlockedFacebookPlayerReq, Encrypted> {
    std::string FacebookUserID;
    FIELDS(FacebookUserID)
};

// The reply brings a PID and an AccessKey, the same pair of values that LoginReq sends.
struct CPData_InterlockFacebookReq : ProtocolData<C2LSProtocol::InterlockFacebookReq, Encrypted> {
    std::string FacebookUserID, FacebookFirstName, FacebookLastName;
    FIELDS(FacebookUserID, FacebookFirstName, FacebookLastName)
};

struct CPData_RecvAndSendSocialGiftReq : ProtocolData<C2LSProtocol::RecvAndSendSocialGiftReq> {
    // One friend per request, although the reply lists its friends in a vector. Code that handles
    // the reply must not assume exactly one entry.
    int64_t FriendPID = 0;
    FIELDS(FriendPID)
};

struct CPData_SendSocialGiftReq : ProtocolData<C2LSProtocol::SendSocialGiftReq> {
    // Several friends can be served by one message. SentFriendPIDs in the reply is a list of its
    // own, so take the friends from there instead of assuming that it equals this one.
    std::vector<int64_t> SendFriendPIDs;
    FIELDS(SendFriendPIDs)
};

struct CPData_NotifyInviteFacebookFriendInfo : ProtocolData<C2LSProtocol::NotifyInviteFacebookFriendInfo> {
    std::vector<std::string> InviteFacebookUserIDs;
    FIELDS(InviteFacebookUserIDs)
};

struct CPData_SearchRankingRecordReq : ProtocolData<C2LSProtocol::SearchRankingRecordReq> {
    // One ranking per request. The reply names the ranking only inside its optional record, so a
    // reply without that record doesn't tell which ranking was asked for.
    ERankingType RankingType{};
    FIELDS(RankingType)
};

struct CPData_CollectMissionRewardReq : ProtocolData<C2LSProtocol::CollectMissionRewardReq> {
    // 32 bits wide, while CMissionInfo::ID has 64. An id taken from there must not exceed
    // 2147483647 to arrive unchanged.
    int32_t MissionID = 0;
    FIELDS(MissionID)
};

struct CPData_RenewMissionReq : ProtocolData<C2LSProtocol::RenewMissionReq> {
    int32_t MissionID = 0;
    FIELDS(MissionID)
};

struct CPData_AnotherPlayerProfileReq : ProtocolData<C2LSProtocol::AnotherPlayerProfileReq> {
    int64_t PlayerPID = 0;
    FIELDS(PlayerPID)
};

struct CPData_UpdatePrivacyPolicyReq : ProtocolData<C2LSProtocol::UpdatePrivacyPolicyReq, Encrypted> {
    bool IsUnderAge16 = false;
    // There is no day of birth, so these two fields alone can't settle the age within the month of
    // the birthday; IsUnderAge16 is sent as a value of its own. The default 0 is not a calendar
    // month.
    int16_t BirthOfYear = 0, BirthOfMonth = 0;
    FIELDS(IsUnderAge16, BirthOfYear, BirthOfMonth)
};

struct CPData_UpdateTargetedAdReq : ProtocolData<C2LSProtocol::UpdateTargetedAdReq> {
    // Both flags travel in each message. To change one, fill in the current value of the other
    // too, or it goes out as false.
    bool IsEnterEntryPoint = false, IsAllowTargetedAd = false;
    FIELDS(IsEnterEntryPoint, IsAllowTargetedAd)
};

struct CPData_UpdatePrivacyInfoReq : ProtocolData<C2LSProtocol::UpdatePrivacyInfoReq, Encrypted> {
    std::string FacebookFirstName, FacebookLastName;
    FIELDS(FacebookFirstName, FacebookLastName)
};

struct CPData_ReduceOpenWinChestTimeReq : ProtocolData<C2LSProtocol::ReduceOpenWinChestTimeReq> {
    // Win chest slots count from 1, so 0 means that the slot was never set.
    uint8_t Slot = 0;
    FIELDS(Slot)
};

// Changes one setting per message, with the same key and value pair as CConfigInfo. Two changed
// settings need two messages.
struct CPData_UpdateConfigReq : ProtocolData<C2LSProtocol::UpdateConfigReq> {
    EPlayerConfig Configkey{};
    bool ConfigValue = false;
    FIELDS(Configkey, ConfigValue)
};

struct CPData_NotifyTutorialStep : ProtocolData<C2LSProtocol::NotifyTutorialStep> {
    uint8_t Step = 0;
    FIELDS(Step)
};

struct CPData_UnlockWinChestReq : ProtocolData<C2LSProtocol::UnlockWinChestReq> {
    uint8_t Slot = 0;
    FIELDS(Slot)
};

// The record's name ends in 4LS, but the id it is tied to does not. Look up the id by the base
// class, not by the record's name.
struct CPData_NotifyClientPosInfo4LS : ProtocolData<C2LSProtocol::NotifyClientPosInfo> {
    EClientPos Pos{};
    FIELDS(Pos)
};

struct CPData_RewardTrophyCollectReq : ProtocolData<C2LSProtocol::RewardTrophyCollectReq> {
    int32_t RewardID = 0;
    FIELDS(RewardID)
};

// Its id 30999 stands apart from the run that ends at 30037, so new requests can be numbered from
// 30038 without meeting it. ItemID and ItemValue have 32 bits here but 64 in CGiftInfo.
struct CPData_NotifyCheatCommand : ProtocolData<C2LSProtocol::NotifyCheatCommand> {
    EGiftType GiftType{};
    EItemType ItemType{};
    int32_t ItemID = 0, ItemValue = 0;
    FIELDS(GiftType, ItemType, ItemID, ItemValue)
};

// -- from the lobby server

struct CPData_LoginAck : ProtocolData<LS2CProtocol::LoginAck, Encrypted> {
    // Check this first. None of the later fields is optional, so they are part of the message even
    // when the login has failed.
    EErrorCode ErrorCode{};
    int64_t PID = 0;
    std::string AccessKey, CountryCode;
    // Its keys are what MatchReq uses to report the measured times, so keep them unchanged until
    // then.
    Dictionary<std::string, std::string> DicRegionLatencyURL;  // addresses for measuring the latency, by region
    int32_t DivisionID = 0;
    std::string FacebookUserID;
    DateTime CreatedTime;
    FIELDS(ErrorCode, PID, AccessKey, CountryCode, DicRegionLatencyURL, DivisionID, FacebookUserID, CreatedTime)
};

// RoomID and BattleServerUrl are present whatever Result says. With the defaults they are 0 and an
// empty string, so read Result before using them.
struct CPData_MatchAck : ProtocolData<LS2CProtocol::MatchAck> {
    EErrorCode Result{};
    int64_t RoomID = 0;
    std::string BattleServerUrl;
    FIELDS(Result, RoomID, BattleServerUrl)
};

// The ban fields belong to the message for any RejectReason, so look at RejectReason before giving
// BanReason or ExpireBanTime a meaning.
struct CPData_NotifyRejectInfo : ProtocolData<LS2CProtocol::NotifyRejectInfo> {
    ERejectReason RejectReason{};
    EBanReason BanReason{};
    DateTime ExpireBanTime;
    FIELDS(RejectReason, BanReason, ExpireBanTime)
};

struct CPData_NotifyMoneyInfo : ProtocolData<LS2CProtocol::NotifyMoneyInfo> {
    // Both amounts are in each message. They have 64 bits, while a single CRewardItem::ItemValue
    // has 32, so sums must be kept in 64 bits.
    int64_t Gold = 0, Cash = 0;
    FIELDS(Gold, Cash)
};

struct CPData_NotifyGiftInfo : ProtocolData<LS2CProtocol::NotifyGiftInfo> {
    std::vector<CGiftInfo> GiftInfos;
    FIELDS(GiftInfos)
};

struct CPData_RecvGiftAck : ProtocolData<LS2CProtocol::RecvGiftAck> {
    EErrorCode ErrorCode{};
    int64_t RecvedGiftID = 0;
    FIELDS(ErrorCode, RecvedGiftID)
};

struct CPData_AttachEquipAck : ProtocolData<LS2CProtocol::AttachEquipAck> {
    EErrorCode ErrorCode{};
    int32_t EquipID = 0;
    FIELDS(ErrorCode, EquipID)
};

// Doesn't tell the new level. Level and Count are fields of CEquipInfo, which NotifyEquipInfo
// carries.
struct CPData_LevelUpEquipAck : ProtocolData<LS2CProtocol::LevelUpEquipAck> {
    EErrorCode ErrorCode{};
    int32_t EquipID = 0;
    FIELDS(ErrorCode, EquipID)
};

struct CPData_NotifyEquipInfo : ProtocolData<LS2CProtocol::NotifyEquipInfo> {
    std::vector<CEquipInfo> Equips;
    FIELDS(Equips)
};

struct CPData_OpenChestAck : ProtocolData<LS2CProtocol::OpenChestAck> {
    EErrorCode ErrorCode{};
    // Can be missing, for instance to go with an error. If present, it also holds the retries left
    // and the cost of the next one, not only the items.
    std::optional<CChestRewardInfo> ChestRewardInfo;
    FIELDS(ErrorCode, ChestRewardInfo)
};

struct CPData_NotifyRouletteInfo : ProtocolData<LS2CProtocol::NotifyRouletteInfo> {
    bool IsFreeChance = false;
    DateTime NextRefreshFreeChanceTime;
    FIELDS(IsFreeChance, NextRefreshFreeChanceTime)
};

struct CPData_PlayRouletteAck : ProtocolData<LS2CProtocol::PlayRouletteAck> {
    EErrorCode ErrorCode{};
    int32_t RouletteID = 0;
    // The prize can itself be a chest: CRewardItem has an optional CChestRewardInfo, which again
    // holds a list of items. One reply can thus bring the roulette prize and the contents of the
    // chest, and code that shows rewards has to follow this nesting.
    std::optional<CRewardItem> RewardItem;
    FIELDS(ErrorCode, RouletteID, RewardItem)
};

struct CPData_NotifyFreeChestInfo : ProtocolData<LS2CProtocol::NotifyFreeChestInfo> {
    // One byte, so at most 255 chances.
    uint8_t ChanceCnt = 0;
    DateTime NextChargeTime;
    FIELDS(ChanceCnt, NextChargeTime)
};

struct CPData_NotifyKillChestInfo : ProtocolData<LS2CProtocol::NotifyKillChestInfo> {
    uint8_t DailyChanceCnt = 0;
    int32_t KillCnt = 0, ChestID = 0;
    DateTime NextRefreshDailyChanceTime;
    FIELDS(DailyChanceCnt, KillCnt, ChestID, NextRefreshDailyChanceTime)
};

struct CPData_NotifyWinChestInfo : ProtocolData<LS2CProtocol::NotifyWinChestInfo> {
    // Find a chest by the Slot of its entry, not by its index: slots count from 1 and the vector
    // from 0. An entry with ChestID 0 is an empty slot and not a chest.
    std::vector<CWinChestInfo> WinChestInfos;
    FIELDS(WinChestInfos)
};

struct CPData_NotifyArenaRecordInfo : ProtocolData<LS2CProtocol::NotifyArenaRecordInfo> {
    int32_t MaxUnlockArenaID = 0;
    std::vector<CArenaRecordInfo> ArenaRecordInfos;
    // The streaks are given once for the player; CArenaRecordInfo has no such fields for single
    // arenas.
    int32_t BestStreakWinCnt = 0, StreakWinCnt = 0;
    FIELDS(MaxUnlockArenaID, ArenaRecordInfos, BestStreakWinCnt, StreakWinCnt)
};

struct CPData_CheckIAPAck : ProtocolData<LS2CProtocol::CheckIAPAck, Encrypted> {
    EErrorCode Result{};
    // A string like CIAPInfo::Token, which BuyProductReq can carry to the server.
    std::string Token;
    FIELDS(Result, Token)
};

// Names no product, so a sender with more than one purchase under way can't tell from this record
// which one is answered.
struct CPData_BuyProductAck : ProtocolData<LS2CProtocol::BuyProductAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_DailyOfferAck : ProtocolData<LS2CProtocol::DailyOfferAck> {
    EErrorCode Result{};
    // The signed 32 bits reach about 24.8 days (2147483647 ms), so a full day of 86400000 ms fits
    // easily. It is a span and not a point in time, so it has to be counted from the arrival of
    // the message.
    int32_t RemainTimeInMs = 0;  // time until the daily offer changes
    std::vector<CEquipCurationInfo> EquipCurations;
    FIELDS(Result, RemainTimeInMs, EquipCurations)
};

struct CPData_BuyEquipAck : ProtocolData<LS2CProtocol::BuyEquipAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_BuyWeaponAck : ProtocolData<LS2CProtocol::BuyWeaponAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_NotifySocialFriendInfo : ProtocolData<LS2CProtocol::NotifySocialFriendInfo> {
    std::vector<CSocialFriendInfo> SocialFriendInfos;
    FIELDS(SocialFriendInfos)
};

struct CPData_NotifySocialGiftInfo : ProtocolData<LS2CProtocol::NotifySocialGiftInfo> {
    std::vector<CSocialGiftInfo> SocialGiftInfos;
    FIELDS(SocialGiftInfos)
};

struct CPData_NotifySocialRewardHistoryInfo : ProtocolData<LS2CProtocol::NotifySocialRewardHistoryInfo> {
    // Only the kinds of reward, without a time, an amount or a friend.
    std::vector<ESocialRewardType> SocialReawrdTypes;
    FIELDS(SocialReawrdTypes)
};

struct CPData_SearchInterlockedFacebookPlayerAck : ProtocolData<LS2CProtocol::SearchInterlockedFacebookPlayerAck> {
    EErrorCode ErrorCode{};
    // Three 64-bit numbers in a row, so a swap in FIELDS would compile and show, say, Gold as
    // Cash.
    int64_t PlayerPID = 0, Gold = 0, Cash = 0;
    int32_t TotalTrophy = 0;
    EBanReason BanReason{};
    FIELDS(ErrorCode, PlayerPID, Gold, Cash, TotalTrophy, BanReason)
};

// Encrypted like the two login records, which also hold an AccessKey.
struct CPData_InterlockFacebookAck : ProtocolData<LS2CProtocol::InterlockFacebookAck, Encrypted> {
    EErrorCode ErrorCode{};
    int64_t InterlockedPlayerPID = 0;
    std::string AccessKey, FacebookUserID;
    FIELDS(ErrorCode, InterlockedPlayerPID, AccessKey, FacebookUserID)
};

struct CPData_RecvAndSendSocialGiftAck : ProtocolData<LS2CProtocol::RecvAndSendSocialGiftAck> {
    EErrorCode ErrorCode{};
    std::vector<int64_t> RecvFriendPIDs;
    FIELDS(ErrorCode, RecvFriendPIDs)
};

struct CPData_SendSocialGiftAck : ProtocolData<LS2CProtocol::SendSocialGiftAck> {
    EErrorCode ErrorCode{};
    // The friends this reply is about, which needn't be as many as were requested.
    std::vector<int64_t> SentFriendPIDs;
    FIELDS(ErrorCode, SentFriendPIDs)
};

struct CPData_FacebookLikeRewardAck : ProtocolData<LS2CProtocol::FacebookLikeRewardAck> {
    EErrorCode ErrorCode{};
    FIELDS(ErrorCode)
};

struct CPData_NotifyMatchPlayerList : ProtocolData<LS2CProtocol::NotifyMatchPlayerList> {
    std::vector<CMatchPlayerInfo> Players;
    // First names come separately because CMatchPlayerInfo has no field for them. A player may
    // have no entry, so a lookup must allow for a missing key.
    Dictionary<int64_t, std::string> DictFacebookFirstName;
    FIELDS(Players, DictFacebookFirstName)
};

struct CPData_NotifyMatchPlayerJoin : ProtocolData<LS2CProtocol::NotifyMatchPlayerJoin> {
    CMatchPlayerInfo Player;
    // A single player needs no dictionary, so the name stands next to the record. A reader that
    // keeps the names of NotifyMatchPlayerList must add this one itself.
    std::string FacebookFirstName;
    FIELDS(Player, FacebookFirstName)
};

// Gives only the PID; whatever else is needed about the player has to come from the earlier list
// or join message.
struct CPData_NotifyMatchPlayerLeave : ProtocolData<LS2CProtocol::NotifyMatchPlayerLeave> {
    int64_t PID = 0;
    FIELDS(PID)
};

struct CPData_NotifyRankingSeasonInfo4C : ProtocolData<LS2CProtocol::NotifyRankingSeasonInfo> {
    std::vector<CRankingSeasonInfo> RankingSeasonInfos;
    FIELDS(RankingSeasonInfos)
};

struct CPData_NotifyPrevRankingSeasonResultInfo : ProtocolData<LS2CProtocol::NotifyPrevRankingSeasonResultInfo> {
    ERankingType RankingType{};
    // The current division comes before the previous one, and all three have the same type, so the
    // compiler won't notice a changed order.
    int32_t CurDivisionID = 0, PrevDivisionID = 0, PrevLeagueID = 0;
    std::vector<CRankingRecordInfo> PrevRankingRecordInfos;
    FIELDS(RankingType, CurDivisionID, PrevDivisionID, PrevLeagueID, PrevRankingRecordInfos)
};

struct CPData_SearchRankingRecordAck : ProtocolData<LS2CProtocol::SearchRankingRecordAck> {
    EErrorCode ErrorCode{};
    // Holds the ranking type, division and league along with the rows, so without a value none of
    // these is known.
    std::optional<CSearchRankingRecordInfo> SearchRankingRecordInfo;
    FIELDS(ErrorCode, SearchRankingRecordInfo)
};

struct CPData_NotifyDailyMissionInfo : ProtocolData<LS2CProtocol::NotifyDailyMissionInfo> {
    // Optional, so the message can also say that there are no mission data. That differs from a
    // value whose Missions list is empty, which still has a RenewCount and a NextRefreshTime.
    std::optional<CDailyMissionInfo> DailyMission;
    FIELDS(DailyMission)
};

struct CPData_CollectMissionRewardAck : ProtocolData<LS2CProtocol::CollectMissionRewardAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_RenewMissionAck : ProtocolData<LS2CProtocol::RenewMissionAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_AnotherPlayerProfileAck : ProtocolData<LS2CProtocol::AnotherPlayerProfileAck> {
    EErrorCode ErrorCode{};
    std::optional<CAnotherPlayerProfileInfo> PlayerProfileInfo;
    FIELDS(ErrorCode, PlayerProfileInfo)
};

struct CPData_UpdatePrivacyPolicyAck : ProtocolData<LS2CProtocol::UpdatePrivacyPolicyAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_UpdateTargetedAdAck : ProtocolData<LS2CProtocol::UpdateTargetedAdAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_UpdatePrivacyInfoAck : ProtocolData<LS2CProtocol::UpdatePrivacyInfoAck> {
    EErrorCode Result{};
    // Both names come back with the result, so the receiver can take them from here and needn't
    // keep what it sent.
    std::string FacebookFirstName, FacebookLastName;
    FIELDS(Result, FacebookFirstName, FacebookLastName)
};

struct CPData_NotifyPrivacyPolicyInfo : ProtocolData<LS2CProtocol::NotifyPrivacyPolicyInfo> {
    // Includes IsUnderAge16 but not the year and month of birth that UpdatePrivacyPolicyReq sends.
    CPrivacyPolicyInfo PrivacyPolicy;
    FIELDS(PrivacyPolicy)
};

struct CPData_ReduceOpenWinChestTimeAck : ProtocolData<LS2CProtocol::ReduceOpenWinChestTimeAck> {
    EErrorCode ErrorCode{};
    uint8_t Slot = 0;
    FIELDS(ErrorCode, Slot)
};

struct CPData_UpdateConfigAck : ProtocolData<LS2CProtocol::UpdateConfigAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_NotifyConfigInfo : ProtocolData<LS2CProtocol::NotifyConfigInfo> {
    // A list of pairs, while UpdateConfigReq sends a single one. Search it by ConfigKey, as the
    // index says nothing about the setting.
    std::vector<CConfigInfo> Configs;
    FIELDS(Configs)
};

struct CPData_RewardAdAck : ProtocolData<LS2CProtocol::RewardAdAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

// Unlike the other replies, this one has no error code. An empty list simply names no products.
struct CPData_NonPurchaseAck : ProtocolData<LS2CProtocol::NonPurchaseAck> {
    std::vector<int32_t> ProductIDs;  // products that can't be bought again
    FIELDS(ProductIDs)
};

struct CPData_NotifyUnlockOfferInfo : ProtocolData<LS2CProtocol::NotifyUnlockOfferInfo> {
    int32_t ArenaID = 0;
    DateTime ExpireTime;
    FIELDS(ArenaID, ExpireTime)
};

struct CPData_UnlockWinChestAck : ProtocolData<LS2CProtocol::UnlockWinChestAck> {
    EErrorCode ErrorCode{};
    uint8_t Slot = 0;
    FIELDS(ErrorCode, Slot)
};

// Has the three fields of NotifyVideoAdsInfo plus Result and IsReset. IsReset stands between
// ArenaID and NextResetTime, so the shorter record is not a part of this one that could be read in
// its place.
struct CPData_RewardVideoAdsAck : ProtocolData<LS2CProtocol::RewardVideoAdsAck> {
    EErrorCode Result{};
    uint8_t RewardCnt = 0;
    int32_t ArenaID = 0;
    bool IsReset = false;
    DateTime NextResetTime;
    FIELDS(Result, RewardCnt, ArenaID, IsReset, NextResetTime)
};

struct CPData_NotifyVideoAdsInfo : ProtocolData<LS2CProtocol::NotifyVideoAdsInfo> {
    uint8_t RewardCnt = 0;
    int32_t ArenaID = 0;
    DateTime NextResetTime;
    FIELDS(RewardCnt, ArenaID, NextResetTime)
};

struct CPData_NotifyPuInfo : ProtocolData<LS2CProtocol::NotifyPuInfo> {
    bool IsPU = false;  // the player has paid before
    FIELDS(IsPU)
};

struct CPData_NotifyPurchaseEvent : ProtocolData<LS2CProtocol::NotifyPurchaseEvent> {
    // An entry holds only a GiftID. The item and its expiry are in the CGiftInfo with the same id,
    // which NotifyGiftInfo delivers.
    std::vector<CPurchaseEventInfo> PurchaseEvents;
    FIELDS(PurchaseEvents)
};

struct CPData_NotifyTrophyCollectInfo : ProtocolData<LS2CProtocol::NotifyTrophyCollectInfo> {
    int32_t TrohpyCollectCount = 0;
    FIELDS(TrohpyCollectCount)
};

struct CPData_NotifyTrophyCollectRewardInfo : ProtocolData<LS2CProtocol::NotifyTrophyCollectRewardInfo> {
    // A list, but RewardTrophyCollectReq takes one RewardID, so collecting three rewards takes
    // three requests.
    std::vector<int32_t> RewardIDs;
    FIELDS(RewardIDs)
};

// Doesn't repeat the RewardID, so the sender has to remember which reward it asked for.
struct CPData_RewardTrophyCollectAck : ProtocolData<LS2CProtocol::RewardTrophyCollectAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_NotifyMatchInfo : ProtocolData<LS2CProtocol::NotifyMatchInfo> {
    int32_t PlayerCount = 0;
    FIELDS(PlayerCount)
};

}  // namespace Quelto::Protocol
