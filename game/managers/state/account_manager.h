// The logged-in player: identity, money, records, consents, and whether the lobby's data has arrived.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "core/singleton.h"
#include "game/foundation/json_file.h"
#include "game/net/engine/enums.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"

namespace Quelto::Protocol {
struct CPData_InterlockFacebookAck;
struct CPData_LoginAck;
struct CPData_NotifyConfigInfo;
struct CPData_NotifyMoneyInfo;
struct CPData_NotifyMoneyInfo4BS;
struct CPData_NotifyPrivacyPolicyInfo;
struct CPData_UpdateConfigAck;
struct CPData_UpdatePrivacyInfoAck;
struct CPData_UpdatePrivacyPolicyAck;
}  // namespace Quelto::Protocol

class QueltoNetwork;

class AccountManager : public Tracked, public Singleton<AccountManager> {
public:
    AccountManager();
    void Subscribe(QueltoNetwork& network);  // called at QueltoNetwork's start and by ResetDelegates

    // -- identity
    int64_t PID() const { return m_PID; }  // 0: no account yet
    const std::string& AccessKey() const { return m_AccessKey; }
    void Load();
    void Save(int64_t pid, const std::string& accessKey);
    bool SaveIdentity();  // writes PID and key to the device; false if that fails
    bool IsIdentitySaved() const { return m_isIdentitySaved; }
    void ForgetAccount();    // the next login creates a new account
    std::string FacebookID;  // the social user linked to the account
    bool IsFacebookLogin() const { return !FacebookID.empty(); }
    const std::string& CountryCode() const { return m_countryCode; }

    // -- logging in and out
    bool IsLoggedIn() const;  // the login answer and all eight first notifications have arrived
    bool IsOnLoginAck() const { return m_isOnLoginAck; }
    bool IsOnNotifyRouletteInfo() const { return m_isOnNotifyRouletteInfo; }
    bool IsOnNotifyMoneyInfo() const { return m_isOnNotifyMoneyInfo; }
    bool IsOnNotifyArenaRecordInfo() const { return m_isOnNotifyArenaRecordInfo; }
    void LoadLobbyServer();  // call it before joining the lobby again after a battle
    using KeepsAccount = Flag<struct KeepsAccountTag>;
    static constexpr KeepsAccount FOR_ANOTHER_ACCOUNT = false;
    void LogOut(KeepsAccount isLeaverServer = true);  // returns to the title screen
    void SwitchAccount();  // links the social user, or changes to the account that is linked already
    void ChangeAccount(int64_t pid, const std::string& accessKey);

    // -- money, records, offers
    int64_t Gold() const { return m_Gold; }
    int64_t Cash() const { return m_Cash; }
    Event<> OnNotifyMoneyInfoEvent;
    Event<> OnTrophiesChanged;
    bool IsRouletteFreeChance() const { return m_isRouletteFreeChance; }
    DateTime NextRefreshFreeChanceTime() const { return m_nextRefreshFreeChanceTime; }
    int32_t TrophyCollectCount() const { return m_TrophyCollectCount; }
    const std::vector<int32_t>& ListTrophyRewardInfo() const { return m_listTrophyRewardInfo; }  // claimed rewards
    int32_t MaxUnlockArenaID = 0;
    std::vector<CArenaRecordInfo> ArenaRecordInfos;
    int32_t TotalTrophy = 0, TotalPlayCount = 0, TotalWinCount = 0, TotalLoseCount = 0, TotalKillCount = 0,
            TotalDeadCount = 0, TotalHeadShotCount = 0;
    int64_t TotalWinningGold = 0;
    int32_t BestStreakWinCnt = 0, StreakWinCnt = 0;
    int32_t VideoRewardArenaID = 0, VideoRewardCount = 0;
    DateTime VideoRewardResetTime;
    bool IsPU = false;  // the player has paid before

    // -- state passed between screens and scenes
    bool IsAIAttack = true, IsFireButton = false, IsLoaded = false;
    static inline int32_t CurrentArenaIndex = 1;
    static inline CommonDefine::eBoost Boost = CommonDefine::eBoost::SOUL;
    int32_t SelectedArenaID = 0, SelectArenaIndex = 0;
    int32_t RatePopCnt = 0, ConnectWinCnt = 0;  // in this session: rating popups, shown or missed; battles won
    bool IsArenaUnlock = false;                 // a new arena was unlocked, but not yet shown
    bool IsFacebookLike = false, IsWin = false, IsRatePlayPopUp = false;
    EMatchMode MatchMode = EMatchMode::CrownMode;
    std::optional<CBattlePlayerResultInfo> PlayerResultInfo;  // last battle; won gold and trophies are 0 once shown
    std::string ResourceServerURI;                            // the lobby server's address, despite its name
    EServerGroupType ServerGroupType{};
    std::string PrevScene, NextScene;
    void SetNextScene(const std::string& scene);
    const std::string& AVversion() const { return m_AVversion; }
    void AVversion(const std::string& path);  // takes the version from the file name in `path`

    // -- consents and switches
    bool IsEnablePrivacyPolicy() const { return m_isEnablePrivacyPolicy; }
    bool IsCheckPrivacyPolicy() const { return m_isCheckPrivacyPolicy; }
    bool IsEnterTargetedAdEntryPoint() const { return m_isEnterTargetedAdEntryPoint; }
    bool IsUnder16() const { return m_isUnder16; }
    bool IsAllowTargetedAd() const { return m_isAllowTargetedAd; }
    DateTime NextPrivacyInfoUpdateTime() const { return m_nextPrivacyInfoUpdateTime; }
    void CheckPrivacyPolicy(bool value) { m_isCheckPrivacyPolicy = value; }
    void Under16(bool value) { m_isUnder16 = value; }
    void AllowTargetedAd(bool value) { m_isAllowTargetedAd = value; }
    void EnterTargetAdEntryPoint(bool value) { m_isEnterTargetedAdEntryPoint = value; }
    const std::vector<CConfigInfo>& ConfigInfos() const { return m_configInfos; }
    std::optional<bool> Config(EPlayerConfig key) const;  // empty if the server has sent no such setting
    void ChangeConfig(EPlayerConfig key, bool value);     // informs the server; ignores unknown settings

    // -- saved on the device
    int32_t GameConnectCount();
    void GameConnectCount(int32_t count);
    bool FacebookUserNewEquipInit() const;
    void FacebookUserNewEquipInit(bool value);
    bool IsLoginNews() const;  // true unless the player has hidden the news for today
    void IsLoginNews(bool value);
    bool RewardPageGuide() const;
    void RewardPageGuide(bool value);
    bool RatePopup() const;
    void RatePopup(bool value);
    static int32_t LastUnlockArenaIndex();
    static void LastUnlockArenaIndex(int32_t index);
    static std::string Name();
    static void Name(const std::string& name);

    // The reward that the last video has earned is saved until the server answers, in case the session is lost or the
    // game closed before. `number` is its number in the series of rewards that ends at `end`. It is 0 if the video
    // shortens the unlocking of the chest that opens at `end`.
    void SaveDueVideoReward(int32_t number, DateTime end);
    bool IsVideoRewardDue(int32_t number, DateTime end) const;
    static bool HasDueVideoReward();
    static void ForgetDueVideoReward();

    // -- the tutorial, in four steps
    void LoadTutorial();
    bool CompletedTutorial() const;
    bool CompletedTutorial(int step) const;
    void SetTutorial(int step, bool isDone);
    void SetAllCompletedTutorial();

    // -- from the network
    void OnLoginAck(const CPData_LoginAck& data);
    void OnNotifyMoneyInfo(const CPData_NotifyMoneyInfo& data);
    void OnNotifyMoneyInfo4BS(const CPData_NotifyMoneyInfo4BS& data);
    void OnNotifyRouletteInfoEvent(bool isFreeChance, DateTime nextRefreshFreeChanceTime);
    void OnNotifyArenaRecordInfoEvent(int32_t maxUnlockArenaID, const std::vector<CArenaRecordInfo>& arenaRecordInfos,
                                      int32_t bestStreakWinCnt, int32_t streakWinCnt);
    void OnNotifyTrophyCollectEvent(int32_t count);
    void OnNotifyTrophyCollectRewardEvent(const std::vector<int32_t>& rewardIDs);
    void OnNotifySocialRewardHistoryInfo(const std::vector<ESocialRewardType>& rewardTypes);
    void OnInterlockFacebookAck(const CPData_InterlockFacebookAck& data);
    void OnInterlockFacebookGift();
    void OnInterlockFacebookRecvGiftAck(EErrorCode code, int64_t giftID);
    void OnNotifyPrivacyPolicyInfo(const CPData_NotifyPrivacyPolicyInfo& data);
    void OnUpdatePrivacyPolicyAck(const CPData_UpdatePrivacyPolicyAck& data);
    void OnUpdatePrivacyInfoAck(const CPData_UpdatePrivacyInfoAck& data);
    void OnNotifyConfigInfo(const CPData_NotifyConfigInfo& data);
    void OnUpdateConfigAck(const CPData_UpdateConfigAck&) {}

    void GetFacebookFriendList();  // sends the lobby server a list of the social friends who play

private:
    void ResetReceivedFlags();
    void AskForConsent();
    void SaveTutorial();
    void SendFriendList(std::function<void()> then = {});

    JsonFile m_tutorialFile{"tutorial_new"};
    std::array<bool, 4> IsTutoCompleteStep{};
    bool m_isIdentitySaved = true;  // false if PID and key could not be saved
    std::string m_AccessKey, m_countryCode, m_AVversion;
    int64_t m_PID = 0, m_Gold = 0, m_Cash = 0;
    int32_t m_GameConnectCount = 0, m_TrophyCollectCount = 0;
    std::vector<int32_t> m_listTrophyRewardInfo;
    bool m_isRouletteFreeChance = false, m_isFirstLogin = true;
    DateTime m_nextRefreshFreeChanceTime;
    bool m_isOnLoginAck = false, m_isOnNotifyRouletteInfo = false, m_isOnNotifyMoneyInfo = false,
         m_isOnNotifyArenaRecordInfo = false, m_isOnNotifyTrophyCollectEvent = false,
         m_isOnNotifyTrophyCollectRewardEvent = false;
    std::vector<CConfigInfo> m_configInfos;
    bool m_isEnablePrivacyPolicy = false, m_isCheckPrivacyPolicy = false, m_isEnterTargetedAdEntryPoint = false,
         m_isUnder16 = true, m_isAllowTargetedAd = false;
    int64_t m_linkGiftID = 0;  // ID of the requested reward for linking the social network
    SingleSubscription m_onLinkGiftListed, m_onLinkGiftReceived;
    bool m_mustAskForConsent = false;  // ask for consent when the login answer arrives, since it contains the country
    DateTime m_nextPrivacyInfoUpdateTime;
};
