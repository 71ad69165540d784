// The game's interface to its servers: functions for requests, events for answers and notifications.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "game/net/protocol/battle_enums.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/messages.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "world/component.h"

namespace Quelto::Protocol {
struct CPData_CollectMissionRewardAck;
struct CPData_InterlockFacebookAck;
struct CPData_MatchAck;
struct CPData_NotifyConfigInfo;
struct CPData_NotifyEndBattleFieldInfo;
struct CPData_NotifyHitInfo;
struct CPData_NotifyMatchInfo;
struct CPData_NotifyPrivacyPolicyInfo;
struct CPData_RenewMissionAck;
struct CPData_RewardAdAck;
struct CPData_RewardVideoAdsAck;
struct CPData_SearchInterlockedFacebookPlayerAck;
struct CPData_SearchRankingRecordAck;
struct CPData_UpdateConfigAck;
struct CPData_UpdatePrivacyInfoAck;
struct CPData_UpdatePrivacyPolicyAck;
struct CPData_UpdateTargetedAdAck;
#define NOTICE_RECORD(record, ...) struct record;
BATTLE_NOTICES(NOTICE_RECORD)
#undef NOTICE_RECORD
}  // namespace Quelto::Protocol
struct FacebookFriend;
struct UnitControl;

// Answers and notifications of the servers. `Set` replaces all subscribers of an event, `Add` adds one.
struct ServerAnswers {
    template <class Record>
    using RecordEvent = Event<const Record&>;
    using ChestReward = std::optional<CChestRewardInfo>;
    Event<EErrorCode> OnAttachEquipAck, OnBuyWeaponAck, OnBuyEquipAck, OnUnlockWinChestAck, OnReduceOpenWinChestTimeAck,
        OnEndProduct, OnRewardTrophyCollectAck;
    Event<EErrorCode, int32_t> OnLevelUpEquipAckEvent;  // result, equipment id
    Event<const ChestReward&, EErrorCode> OnOpenChestAck;
    Event<int32_t, const CRewardItem&> OnPlayRouletteAck;  // roulette id, prize
    Event<> OnNonPurchaseAck, OnNotifySocialFriendInfo, OnNotifySocialGiftInfo, OnFacebookLikeRewardAck,
        OnRecvAndSendSocialGiftAck, OnSendSocialGiftAck, OnNotifyGiftInfo;
    Event<EErrorCode, int64_t> OnRecvGiftAck;  // result, gift id
    RecordEvent<CPData_SearchInterlockedFacebookPlayerAck> OnSearchInterlockedFacebookPlayerAck;
    RecordEvent<CPData_InterlockFacebookAck> OnInterlockFacebookAck;
    RecordEvent<CPData_CollectMissionRewardAck> OnCollectMissionReward;
    RecordEvent<CPData_RenewMissionAck> OnRenewMission;
    RecordEvent<CPData_SearchRankingRecordAck> OnSearchRankingRecordAck;
    RecordEvent<CAnotherPlayerProfileInfo> OnAnotherPlayerProfileAck;
    RecordEvent<CPData_NotifyPrivacyPolicyInfo> OnNotifyPrivacyPolicyInfo;
    RecordEvent<CPData_UpdatePrivacyPolicyAck> OnUpdatePrivacyPolicyAck;
    RecordEvent<CPData_UpdateTargetedAdAck> OnUpdateTargetedAdAck;
    RecordEvent<CPData_UpdatePrivacyInfoAck> OnUpdatePrivacyInfoAck;
    RecordEvent<CPData_NotifyConfigInfo> OnNotifyConfigInfo;
    RecordEvent<CPData_UpdateConfigAck> OnUpdateConfigAck;
    RecordEvent<CPData_RewardAdAck> OnRewardAdAck;
    RecordEvent<CPData_RewardVideoAdsAck> OnRewardVideoAdsAck;

    RecordEvent<CPData_MatchAck> OnMatchAck;
    RecordEvent<CPData_NotifyMatchInfo> OnNotifyMatchInfo;
    Event<> OnSessionLost;  // the server has forgotten the session and its requests; the client logs in again
};

// From the battle server. All subscribers are removed when the battle's scene ends.
struct BattleNotices {
#define NOTICE_EVENT(record, handler, event, notice) Event<const record&> notice;
    BATTLE_NOTICES(NOTICE_EVENT)
#undef NOTICE_EVENT
    Event<> OnNotifyReadyToStartBattleField, OnNotifyStartSuddenDeath;
    Event<const CPData_NotifyEndBattleFieldInfo&> OnNotifyEndBattleFieldInfo;
    Event<> OnBattleErrorConfirmed;  // the player has confirmed the notice of an error that ended the battle
    Event<const std::optional<CChestRewardInfo>&, EErrorCode> OnOpenReserveWinChestAck;
};

class QueltoNetwork : public Component, public ServerAnswers, public BattleNotices {
public:
    static QueltoNetwork& Instance();
    void Init();  // called whenever the title scene opens; subscribes to everything again
    void Close();
    void ResetDelegates();  // at log-out: removes all subscribers except AccountManager
    void ResetBattleNotices() { static_cast<BattleNotices&>(*this) = {}; }

    // The current match.
    std::vector<CJoinedBattlePlayerInfo> PlayerList;  // in the order in which the server listed them
    ETeam TEAM = ETeam::A, ENEMY_TEAM = ETeam::B;

    bool IsInit() const { return m_isInit; }
    void IsInit(bool on) { m_isInit = on; }  // the tutorial, which has no server, sets it to false
    bool IsOnline() const { return m_isOnline; }
    bool IsLeaverPopUp() const { return m_isLeaverPopUp; }
    // Informs the player that the server can't be reached. OK leads to the title. The notice stays if the server
    // responds again, because the screens no longer wait for its answers: only a new login shows what it has done.
    void ShowServerLostNotice();
    void WithdrawServerLostNotice();  // for a search, which continues when the server responds again
    int PING() const;                 // milliseconds
    DateTime ServerTime() const;
    EServerType ServerType() const;
    static bool IsSucceeded(EErrorCode code, std::string_view /*method*/ = {}) { return code == EErrorCode::SUCCESS; }
    static TimeSpan GetRemainTime(DateTime expiry);  // negative after `expiry`
    static float GetSeconds(DateTime time);          // the remaining time in whole seconds

    // -- Requests. Many block touches until the answer arrives.
    void AttachEquipReq(EEquipSlot slot, int32_t equipID);
    void LevelUpEquipReq(int32_t equipID);
    bool BuyEquipReq(int32_t equipID, int32_t unlockArenaID, int32_t count);
    void BuyWeaponReq(int32_t weaponID, int32_t count);
    bool PlayRouletteReq(int32_t rouletteID);  // false if the connected server doesn't accept it: no answer will come
    using NoAnswer = Flag<struct NoAnswerTag>;
    static constexpr NoAnswer NO_ANSWER = true;
    void OpenChestReq(EChestType type, uint8_t slot, EOpenChestOptions options, NoAnswer expectsNoAnswer = false);
    void UnlockWinChestReq(uint8_t slot);
    void ReduceOpenWinChestTimeReq(uint8_t slot);
    bool CheckIAPReq(int32_t productID);  // false before the first connection
    using IsRestored = Flag<struct IsRestoredTag>;
    static constexpr IsRestored RESTORED = true, NEWLY_BOUGHT = false;
    bool BuyProductReq(int32_t productID, const std::string& token, const std::string& receipt, IsRestored isRestored);
    void DailyOfferReq();
    void NonPurchase();
    void InterlockFacebookReq();
    void SearchInterlockedFacebookPlayerReq();
    void NotifySocialFriendFacebookInfo(const std::vector<FacebookFriend>& friends);
    void NotifyInviteFacebookFriendInfo(const std::vector<std::string>& facebookUserIDs, const std::string& text);
    void UpdatePrivacyInfoReq(const std::string& firstName, const std::string& lastName);
    void SendSocialGiftReq(const std::vector<int64_t>& friendPIDs);
    void RecvAndSendSocialGiftReq(int64_t friendPID);
    void FacebookLikeRewardReq();
    void RecvGiftReq(int64_t giftID);
    bool SearchRankingRecord(ERankingType type);  // false if the connected server doesn't accept it
    void AnotherPlayerProfile(int64_t playerPID);
    void RefreshDailyMission();
    void CollectMissionReward(int32_t missionID);
    void RenewMission(int32_t missionID);
    void RewardTrophyCollectReq(int32_t rewardID);
    void UpdatePrivacyPolicyReq(bool isUnderAge16, int32_t birthYear, int32_t birthMonth);
    void UpdateTargetedAdReq(bool wasAsked, bool isAllowed);
    void UpdateConfig(EPlayerConfig key, bool value);
    void NotifyTutorialStep(uint8_t step);
    void RewardAdReq();
    void RequestRewardVideoAds();
    void RequestVideoAdsInfo();
    void NotifyClientPosInfo(EClientPos pos);

    // -- The match and the battle. Callers convert positions and directions to team A's view, except for hits.
    void MatchReq(int32_t arenaID);
    void MatchCancel();
    void CompleteReadyToStartReq();
    void MoveReq(Vector3 position);
    void AimingReq(int64_t playerPID, int32_t weaponID, Vector3 direction, bool isAimStart);
    void FireReq(int64_t playerPID, int32_t weaponID, Vector3 direction);
    void HitReq(int64_t playerPID, int32_t weaponID, EHitTarget target, int64_t victimPID, int32_t hitEquipID,
                int32_t partsID, Vector3 offset);
    void ChangeWeaponInfo(int64_t playerPID, int32_t weaponID);
    void ShieldReq(int64_t playerPID, bool isActive);
    void HelpReq(int64_t requesterPID, EHelpGaugeState state);
    void UseDodgeReq(int16_t state);
    void UseConsumableReq(int32_t weaponID);
    void SendNotifyTouchInStun();
    void OpenReserveWinChestReq(EOpenChestOptions options);

    // -- Records that no server has sent.
    static CPData_NotifyHitInfo NewHit();
    static UnitControl Packet(CommonDefine::ePacket type);
    static std::vector<CBattleEquipInfo> CreateDummyEquipInfos(const std::vector<int32_t>& ids);  // `ids` by EEquipSlot
    static std::vector<CEquipStatInfo> CreateDummyStatInfos(int32_t equipID);

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    using BlocksTouches = Flag<struct BlocksTouchesTag>;
    static constexpr BlocksTouches BLOCKING_TOUCHES = true;
    template <class Request>
    bool Send(const Request& request, BlocksTouches isBlockingTouches = false);  // `request`: record or EProtocolID
    template <class Message, class Call>
    void On(Message& message, Call call) {
        message = {this, std::move(call)};
    }
    template <class Message, class Answer, class Call>
    void OnAnswer(Message& message, const Answer& answer, const Call& call);
    template <class Message, class Answer>
    void Forward(Message& message, Answer& answer) {  // forwards the message unchanged
        On(message, [&answer](const auto&... data) { answer(data...); });
    }
    void SubscribeAccountAnswers();
    void SubscribeEquipmentAnswers();
    void SubscribeChestAnswers();
    void SubscribeShopAnswers();
    void SubscribeSocialAnswers();
    void SubscribeGiftAnswers();
    void SubscribeMissionAnswers();
    void SubscribeRankingAnswers();
    void SubscribeSettingAnswers();
    void SubscribeAdvertAnswers();
    void SubscribeBattleNotices();
    void Login();

    void OnPause(bool isPaused);
    void OnJoinServer();
    void OnOffline();
    void OnOnline();
    void OnLeaveServer();
    void OnRejectedByServer();
    void CancelBadNetworkPopup();  // cancels the pending popup and closes a shown one
    Routine ShowBadNetworkLater();

    bool m_isOnline = true, m_isInit = false, m_isOffline = false;
    bool m_isLeaverPopUp = false, m_isClientNetworkTimeOut = false;
    double m_OnApplication = 0;  // time when the game last went to the background, in seconds since the device started
    int m_serverLostNoticeNumber = 0;  // identifies the notice that WithdrawServerLostNotice closes
    RoutineHandle m_CoOffLineMode;
};
