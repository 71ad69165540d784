// Messages to and from the battle server. The order of the fields is their order on the wire. Messages without a record
// consist of a header only.
#pragma once
#include "game/net/engine/dictionary.h"
#include "game/net/engine/protocol_data.h"
#include "game/net/protocol/battle_enums.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"

namespace Quelto::Protocol {

// Messages to the battle server are numbered from 32000, those from it from 33000, so an id alone
// tells the direction. Some names occur in both groups, such as NotifyAimingInfo as 32003 and
// 33008, which is why a record has to name its group too. In this group, 32001 and 32011 have no
// record.
PROTOCOLS(C2BSProtocol, (LoginReq, 32000), (NotifyCompleteReadyToStartBattleField, 32001),
          (NotifySyncPos, 32002, UNRESENDABLE), (NotifyAimingInfo, 32003, UNRESENDABLE), (NotifyFireInfo, 32004),
          (NotifyHitInfo, 32005), (NotifyActivateShield, 32006), (NotifyChargingHelpGauage, 32007),
          (UseConsumableReq, 32008), (OpenReserveWinChestReq, 32009), (NotifyChangeWeaponInfo, 32010),
          (NotifyTouchInStun, 32011), (CheckIAPReq, 32012), (BuyProductReq, 32013), (NotifyClientPosInfo, 32014),
          (RecvGiftReq, 32015), (NotifyUseDodge, 32016))

PROTOCOLS(BS2CProtocol, (LoginAck, 33000), (NotifyRejectInfo, 33001), (NotifyJoinedBattlePlayerInfo, 33002),
          (NotifyReadyToStartBattleField, 33003), (NotifyStartBattleFieldInfo, 33004), (NotifyBattleEquipInfo, 33005),
          (NotifyEffectEvent, 33006), (NotifyMoveInfo, 33007, UNRESENDABLE), (NotifyAimingInfo, 33008, UNRESENDABLE),
          (NotifyFireInfo, 33009), (NotifyDamageInfo, 33010), (NotifyBattlePlayerStateInfo, 33011),
          (NotifyChargingHelpGauage, 33012), (NotifyBattleFieldScoreInfo, 33013), (NotifyStartSuddenDeath, 33014),
          (NotifyEndBattleFieldInfo, 33015), (UseConsumableAck, 33016), (OpenReserveWinChestAck, 33017),
          (NotifyArenaRecordInfo, 33018), (NotifyChangeWeaponInfo, 33019), (NotifyActivateShieldInfo, 33020),
          (NotifySupplyBoxInfo, 33021), (NotifySupplyBoxEffectInfo, 33022),
          (NotifyCompleteReadyToStartBattleField, 33023), (NotifyChangeRankingRecordInfo, 33024), (CheckIAPAck, 33025),
          (BuyProductAck, 33026), (NotifyMoneyInfo, 33027), (NotifyDestroySupplyBox, 33028), (NotifyGiftInfo, 33029),
          (RecvGiftAck, 33030), (NotifyEquipInfo, 33031), (NotifyPurchaseEvent, 33032),
          (NotifyEndingBattleFieldInfo, 33033), (NotifyMoveCrown, 33034), (NotifyWinningCrown, 33035))

// -- to the battle server

struct CPData_LoginReq4BS : ProtocolData<C2BSProtocol::LoginReq, Encrypted> {
    int64_t PID = 0;
    std::string AccessKey;
    int64_t BattleFieldID = 0;  // RoomID of CPData_MatchAck
    // Members are listed here a second time, in wire order; a new one has to be added to this list
    // too, at the same place on both peers.
    FIELDS(PID, AccessKey, BattleFieldID)
};

// Carries no player ID, so the server has to know the sender from elsewhere, such as the
// connection. The same holds for the aiming, fire and weapon-change reports below, whose
// counterparts from the server add a PlayerPID.
struct CPData_NotifySyncPos : ProtocolData<C2BSProtocol::NotifySyncPos> {
    CPosition Pos;
    FIELDS(Pos)
};

struct CPData_NotifyAimingInfo : ProtocolData<C2BSProtocol::NotifyAimingInfo> {
    int32_t WeaponID = 0;
    CPosition Pos;
    bool IsFirstAiming = false;
    FIELDS(WeaponID, Pos, IsFirstAiming)
};

// Unlike aiming, firing is not marked UNRESENDABLE in either direction.
struct CPData_NotifyFireInfo : ProtocolData<C2BSProtocol::NotifyFireInfo> {
    int32_t WeaponID = 0;
    CPosition Pos;
    FIELDS(WeaponID, Pos)
};

// States what was hit and with which weapon, but no amount of damage. WeaponID, HitEquipID and
// PartsID occur under the same names in CPData_NotifyDamageInfo.
struct CPData_NotifyHitInfo : ProtocolData<C2BSProtocol::NotifyHitInfo, Encrypted> {
    int32_t WeaponID = 0;
    EHitTarget HitTarget{};
    int64_t VictimPID = 0;
    int32_t HitEquipID = 0;
    CPosition HitPos;  // relative to the shooter for fireworks, to the victim for a new time bomb
    int32_t PartsID = 0;
    FIELDS(WeaponID, HitTarget, VictimPID, HitEquipID, HitPos, PartsID)
};

struct CPData_NotifyActivateShield : ProtocolData<C2BSProtocol::NotifyActivateShield> {
    bool IsActivate = false;
    FIELDS(IsActivate)
};

// The helper is not named here, only in the server's version of the message, which has a HelperPID
// beside the RequesterPID.
struct CPData_NotifyChargingHelpGauge : ProtocolData<C2BSProtocol::NotifyChargingHelpGauage> {
    int64_t RequesterPID = 0;
    EHelpGaugeState HelpGaugeState{};
    FIELDS(RequesterPID, HelpGaugeState)
};

// A consumable is addressed by a weapon ID, as EWeaponType counts Consumable among its kinds.
struct CPData_UseConsumableReq : ProtocolData<C2BSProtocol::UseConsumableReq> {
    int32_t WeaponID = 0;
    FIELDS(WeaponID)
};

struct CPData_OpenReserveWinChestReq : ProtocolData<C2BSProtocol::OpenReserveWinChestReq> {
    // Bit flags: Retry with ReduceOpenTime is sent as 1 | 2 = 3, a number without a name of its
    // own.
    EOpenChestOptions Options{};
    FIELDS(Options)
};

struct CPData_NotifyChangeWeaponInfo : ProtocolData<C2BSProtocol::NotifyChangeWeaponInfo> {
    int32_t WeaponID = 0;
    FIELDS(WeaponID)
};

// The answer, CPData_CheckIAPAck4BS, brings a Token, for which CPData_BuyProductReq4BS has a field
// next to the receipt.
struct CPData_CheckIAPReq4BS : ProtocolData<C2BSProtocol::CheckIAPReq> {
    int32_t ProductID = 0;
    FIELDS(ProductID)
};

struct CPData_BuyProductReq4BS : ProtocolData<C2BSProtocol::BuyProductReq> {
    int32_t ProductID = 0;
    EStoreType StoreType{};
    std::string Token, Receipt;
    FIELDS(ProductID, StoreType, Token, Receipt)
};

// Pos is a place in the client's interface, such as Shop or BattleResult, not a coordinate like
// the CPosition members called Pos in other records.
struct CPData_NotifyClientPosInfo4BS : ProtocolData<C2BSProtocol::NotifyClientPosInfo> {
    EClientPos Pos{};
    FIELDS(Pos)
};

struct CPData_RecvGiftReq4BS : ProtocolData<C2BSProtocol::RecvGiftReq> {
    int64_t GiftID = 0;
    FIELDS(GiftID)
};

// Uses the codes of CPData_NotifyMoveInfo4BS::State, where 0 stands for normal movement; the
// default 0 is therefore no dodge direction.
struct CPData_NotifyUseDodge : ProtocolData<C2BSProtocol::NotifyUseDodge> {
    int16_t State = 0;  // 1 to the left, 2 to the right
    FIELDS(State)
};

// -- from the battle server

struct CPData_LoginAck4BS : ProtocolData<BS2CProtocol::LoginAck, Encrypted> {
    EErrorCode ErrorCode{};
    FIELDS(ErrorCode)
};

struct CPData_NotifyRejectInfo4BS : ProtocolData<BS2CProtocol::NotifyRejectInfo> {
    ERejectReason RejectReason{};
    std::string DetailReason;
    FIELDS(RejectReason, DetailReason)
};

// Besides LoginAck the only record from the battle server with the Encrypted flag. ExpireReadyTime
// is a point in time, not a number of seconds.
struct CPData_NotifyJoinedBattlePlayerInfo : ProtocolData<BS2CProtocol::NotifyJoinedBattlePlayerInfo, Encrypted> {
    DateTime ExpireReadyTime;
    std::vector<CJoinedBattlePlayerInfo> JoinedBattlePlayerInfos;
    FIELDS(ExpireReadyTime, JoinedBattlePlayerInfos)
};

// EndTime is a point in time, so a late message does not lengthen the battle, as a duration
// counted from arrival would.
struct CPData_NotifyStartBattleFieldInfo : ProtocolData<BS2CProtocol::NotifyStartBattleFieldInfo> {
    DateTime EndTime;
    std::vector<int64_t> AIPlayerPIDs;
    FIELDS(EndTime, AIPlayerPIDs)
};

struct CPData_NotifyBattleEquipInfo : ProtocolData<BS2CProtocol::NotifyBattleEquipInfo> {
    int64_t PID = 0;
    std::vector<CBattleEquipInfo> Equips;
    FIELDS(PID, Equips)
};

struct CPData_NotifyEffectEvent : ProtocolData<BS2CProtocol::NotifyEffectEvent> {
    int32_t ID = 0;
    EEffectAction Action{};
    // Value-initialized to 0, which EEffectType does not name, so a sender has to set it.
    EEffectType Type{};
    int32_t Value1 = 0, Value2 = 0;
    // The Fire members describe where the effect comes from, the Hit members whom and what it
    // struck; those not set go out as 0.
    int64_t FirePID = 0;
    int32_t FireWeaponID = 0, FireWeaponLevel = 0;
    int64_t HitPID = 0;
    int32_t HitEquipID = 0, HitEquipLevel = 0;
    float HitX = 0, HitY = 0, HitZ = 0;
    FIELDS(ID, Action, Type, Value1, Value2, FirePID, FireWeaponID, FireWeaponLevel, HitPID, HitEquipID, HitEquipLevel,
           HitX, HitY, HitZ)
};

struct CPData_NotifyMoveInfo4BS : ProtocolData<BS2CProtocol::NotifyMoveInfo> {
    int64_t PlayerPID = 0;
    float PosX = 0;
    // As an int16_t of hundredths, 12.34 is sent as 1234, and the range ends at 327.67. PosX stays
    // a float and must not be scaled.
    int16_t PosZ = 0;   // in hundredths of a unit
    int16_t Gauge = 0;  // the dodge gauge if PlayerPID is the receiver, otherwise unused
    int16_t State = 0;  // 0 normal movement, 1 dodge to the left, 2 to the right
    FIELDS(PlayerPID, PosX, PosZ, Gauge, State)
};

struct CPData_NotifyAimingInfo4BS : ProtocolData<BS2CProtocol::NotifyAimingInfo> {
    int64_t PlayerPID = 0;
    int32_t WeaponID = 0;
    CPosition Pos;
    bool IsFirstAiming = false;
    FIELDS(PlayerPID, WeaponID, Pos, IsFirstAiming)
};

struct CPData_NotifyFireInfo4BS : ProtocolData<BS2CProtocol::NotifyFireInfo> {
    int64_t PlayerPID = 0;
    int32_t WeaponID = 0;
    CPosition Pos;
    FIELDS(PlayerPID, WeaponID, Pos)
};

struct CPData_NotifyDamageInfo : ProtocolData<BS2CProtocol::NotifyDamageInfo> {
    int64_t AttackerPID = 0, VictimPID = 0;
    CPosition DamagePos;
    EBattlePlayerState VictimState{};
    int32_t WeaponID = 0, HitEquipID = 0, PartsID = 0;
    std::vector<int64_t> AssistPIDs;
    FIELDS(AttackerPID, VictimPID, DamagePos, VictimState, WeaponID, HitEquipID, PartsID, AssistPIDs)
};

// The wire format is that of the nested CBattlePlayerStateInfo, so a change to that shared record
// changes this message too.
struct CPData_NotifyBattlePlayerStateInfo : ProtocolData<BS2CProtocol::NotifyBattlePlayerStateInfo> {
    CBattlePlayerStateInfo BattlePlayerStateInfo;
    FIELDS(BattlePlayerStateInfo)
};

struct CPData_NotifyChargingHelpGauage4BS : ProtocolData<BS2CProtocol::NotifyChargingHelpGauage> {
    int64_t HelperPID = 0, RequesterPID = 0;
    EHelpGaugeState HelpGaugeState{};
    int32_t RecoveryHP = 0;
    FIELDS(HelperPID, RequesterPID, HelpGaugeState, RecoveryHP)
};

struct CPData_NotifyBattleFieldScoreInfo : ProtocolData<BS2CProtocol::NotifyBattleFieldScoreInfo> {
    // uint8_t holds scores up to 255. CPData_NotifyEndBattleFieldInfo uses int32_t for its team
    // scores, so the two messages encode them differently and need separate handling.
    Dictionary<ETeam, uint8_t> DicTeamScore;
    FIELDS(DicTeamScore)
};

struct CPData_NotifyEndBattleFieldInfo : ProtocolData<BS2CProtocol::NotifyEndBattleFieldInfo> {
    EErrorCode ErrorCode{};
    int32_t PlayTimeSec = 0;
    ETeam WinningTeam{};
    std::optional<CBattlePlayerResultInfo> ResultInfo;
    std::string ConnectableLobbyServerURL;
    Dictionary<ETeam, int32_t> DictTeamScore;
    // EMatchMode has no None: a value not set reads as CrownMode, which is 0.
    EMatchMode MatchMode{};
    FIELDS(ErrorCode, PlayTimeSec, WinningTeam, ResultInfo, ConnectableLobbyServerURL, DictTeamScore, MatchMode)
};

// Doesn't repeat the WeaponID; the client has to remember which consumable it asked for.
struct CPData_UseConsumableAck : ProtocolData<BS2CProtocol::UseConsumableAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_OpenReserveWinChestAck : ProtocolData<BS2CProtocol::OpenReserveWinChestAck> {
    EErrorCode ErrorCode{};
    // Optional, so a failed request can be answered with the error code alone; readers have to
    // test it before use.
    std::optional<CChestRewardInfo> ChestRewardInfo;
    FIELDS(ErrorCode, ChestRewardInfo)
};

struct CPData_NotifyArenaRecordInfo4BS : ProtocolData<BS2CProtocol::NotifyArenaRecordInfo> {
    int32_t MaxUnlockArenaID = 0;
    std::vector<CArenaRecordInfo> ArenaRecordInfos;
    int32_t BestStreakWinCnt = 0, StreakWinCnt = 0;
    FIELDS(MaxUnlockArenaID, ArenaRecordInfos, BestStreakWinCnt, StreakWinCnt)
};

struct CPData_NotifyChangeWeaponInfo4BS : ProtocolData<BS2CProtocol::NotifyChangeWeaponInfo> {
    int64_t PlayerPID = 0;
    int32_t WeaponID = 0;
    FIELDS(PlayerPID, WeaponID)
};

struct CPData_NotifyActivateShieldInfo : ProtocolData<BS2CProtocol::NotifyActivateShieldInfo> {
    int64_t PID = 0;
    bool IsActivated = false;
    DateTime ExpireTime;
    FIELDS(PID, IsActivated, ExpireTime)
};

// RemainHitCnt counts the hits still to go, not those so far. BoxID identifies the box in
// CPData_NotifyDestroySupplyBox as well, there together with the attacker.
struct CPData_NotifySupplyBoxInfo : ProtocolData<BS2CProtocol::NotifySupplyBoxInfo> {
    int32_t BoxID = 0, RemainHitCnt = 0;
    ESupplyBoxState State{};
    DateTime DisappearTime;
    FIELDS(BoxID, RemainHitCnt, State, DisappearTime)
};

struct CPData_NotifySupplyBoxEffectInfo : ProtocolData<BS2CProtocol::NotifySupplyBoxEffectInfo> {
    int64_t PlayerPID = 0;
    int32_t ID = 0;
    ESupplyBoxEffectType EffectType{};
    int32_t EffectValue = 0;
    DateTime ExpireTime;
    FIELDS(PlayerPID, ID, EffectType, EffectValue, ExpireTime)
};

// The client's message of the same name is a bare header; here PlayerPID says who is ready.
struct CPData_NotifyCompleteReadyToStartBattleField
    : ProtocolData<BS2CProtocol::NotifyCompleteReadyToStartBattleField> {
    int64_t PlayerPID = 0;
    FIELDS(PlayerPID)
};

struct CPData_NotifyChangeRankingRecordInfo4C : ProtocolData<BS2CProtocol::NotifyChangeRankingRecordInfo> {
    std::optional<CSearchRankingRecordInfo> SearchRankingRecordInfo;
    bool IsRegist = false;
    FIELDS(SearchRankingRecordInfo, IsRegist)
};

struct CPData_CheckIAPAck4BS : ProtocolData<BS2CProtocol::CheckIAPAck> {
    EErrorCode Result{};
    std::string Token;
    FIELDS(Result, Token)
};

// Holds the outcome only. Gold, cash and equipment have messages of their own,
// CPData_NotifyMoneyInfo4BS and CPData_NotifyEquipInfo4BS.
struct CPData_BuyProductAck4BS : ProtocolData<BS2CProtocol::BuyProductAck> {
    EErrorCode Result{};
    FIELDS(Result)
};

struct CPData_NotifyMoneyInfo4BS : ProtocolData<BS2CProtocol::NotifyMoneyInfo> {
    int64_t Gold = 0, Cash = 0;
    FIELDS(Gold, Cash)
};

struct CPData_NotifyDestroySupplyBox : ProtocolData<BS2CProtocol::NotifyDestroySupplyBox> {
    int64_t AttackerPID = 0;
    int32_t BoxID = 0;
    FIELDS(AttackerPID, BoxID)
};

struct CPData_NotifyGiftInfo4BS : ProtocolData<BS2CProtocol::NotifyGiftInfo> {
    std::vector<CGiftInfo> GiftInfos;
    FIELDS(GiftInfos)
};

struct CPData_RecvGiftAck4BS : ProtocolData<BS2CProtocol::RecvGiftAck> {
    EErrorCode ErrorCode{};
    int64_t RecvedGiftID = 0;
    FIELDS(ErrorCode, RecvedGiftID)
};

struct CPData_NotifyEquipInfo4BS : ProtocolData<BS2CProtocol::NotifyEquipInfo> {
    std::vector<CEquipInfo> Equips;
    FIELDS(Equips)
};

struct CPData_NotifyPurchaseEvent4BS : ProtocolData<BS2CProtocol::NotifyPurchaseEvent> {
    std::vector<CPurchaseEventInfo> PurchaseEvents;
    FIELDS(PurchaseEvents)
};

// Names just the winner. The full result, with scores, play time and lobby URL, is in
// CPData_NotifyEndBattleFieldInfo, a separate message with its own id.
struct CPData_NotifyEndingBattleFieldInfo : ProtocolData<BS2CProtocol::NotifyEndingBattleFieldInfo> {
    ETeam WinningTeam{};
    FIELDS(WinningTeam)
};

struct CPData_NotifyMoveCrown : ProtocolData<BS2CProtocol::NotifyMoveCrown> {
    int64_t FromPID = 0, ToPID = 0;
    int32_t ToCrownCnt = 0;  // new crown count of the player ToPID
    // The number moved, whereas ToCrownCnt is a total: if ToPID had 2 crowns and gets 3,
    // MoveCrownCnt is 3 and ToCrownCnt 5. The new count of FromPID isn't sent.
    int32_t MoveCrownCnt = 0;
    FIELDS(FromPID, ToPID, ToCrownCnt, MoveCrownCnt)
};

struct CPData_NotifyWinningCrown : ProtocolData<BS2CProtocol::NotifyWinningCrown> {
    ETeam Team{};
    // Seconds left rather than a point in time, so the receiver has to count from arrival.
    int32_t RemainTimeSec = 0;
    FIELDS(Team, RemainTimeSec)
};

}  // namespace Quelto::Protocol
