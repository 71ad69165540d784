// All server messages that the game handles: record, handler in CNetworkManager, and the event that the handler raises.
// Two messages of the battle server have no record and are declared in CNetworkManager itself.
//
// The fourth name in BATTLE_NOTICES is the event through which QueltoNetwork forwards the message unchanged.
// For LOBBY_LOGIN_MESSAGES, CNetworkManager does more than raise the event.
#pragma once

// clang-format off
#define BATTLE_NOTICES(M) \
    M(CPData_LoginAck4BS, _OnLoginAck, LoginAck4BSEvent, OnLoginAck4BS) \
    M(CPData_NotifyJoinedBattlePlayerInfo, _OnNotifyJoinedBattlePlayerInfo, NotifyJoinedBattlePlayerInfoEvent, OnNotifyJoinedBattlePlayerInfo) \
    M(CPData_NotifyStartBattleFieldInfo, _OnNotifyStartBattleFieldInfo, NotifyStartBattleFieldInfoEvent, OnNotifyStartBattleFieldInfo) \
    M(CPData_NotifyBattleEquipInfo, _OnNotifyBattleEquipInfo, NotifyBattleEquipInfoEvent, OnNotifyBattleEquipInfo) \
    M(CPData_NotifyEffectEvent, _OnNotifyEffectEvent, NotifyEffectEventEvent, OnNotifyEffectEvent) \
    M(CPData_NotifyMoveInfo4BS, _OnNotifyMoveInfo, NotifyMoveInfoEvent, OnNotifyMoveInfo) \
    M(CPData_NotifyAimingInfo4BS, _OnNotifyAimingInfo, NotifyAimingInfoEvent, OnNotifyAimingInfo) \
    M(CPData_NotifyFireInfo4BS, _OnNotifyFireInfo, NotifyFireInfoEvent, OnNotifyFireInfo) \
    M(CPData_NotifyDamageInfo, _OnNotifyDamageInfo, NotifyDamageInfoEvent, OnNotifyDamageInfo) \
    M(CPData_NotifyBattlePlayerStateInfo, _OnNotifyBattlePlayerStateInfo, NotifyBattlePlayerStateInfoEvent, OnNotifyBattlePlayerStateInfo) \
    M(CPData_NotifyChargingHelpGauage4BS, _OnNotifyChargingHelpGauage, NotifyChargingHelpGauageEvent, OnNotifyChargingHelpGauage) \
    M(CPData_NotifyBattleFieldScoreInfo, _OnNotifyBattleFieldScoreInfo, NotifyBattleFieldScoreInfoEvent, OnNotifyBattleFieldScoreInfo) \
    M(CPData_UseConsumableAck, _OnUseConsumableAck, UseConsumableAckEvent, OnUseConsumableAck) \
    M(CPData_NotifyChangeWeaponInfo4BS, _OnNotifyChangeWeaponInfo, NotifyChangeWeaponInfoEvent, OnNotifyChangeWeaponInfo) \
    M(CPData_NotifyActivateShieldInfo, _OnNotifyActivateShield, NotifyActivateShieldInfoEvent, OnNotifyActivateShieldInfo) \
    M(CPData_NotifySupplyBoxInfo, _OnNotifySupplyBoxInfo, NotifySupplyBoxInfoEvent, OnNotifySupplyBoxInfo) \
    M(CPData_NotifySupplyBoxEffectInfo, _OnNotifySupplyBoxEffectInfo, NotifySupplyBoxEffectInfoEvent, OnNotifySupplyBoxEffectInfo) \
    M(CPData_NotifyCompleteReadyToStartBattleField, _OnNotifyCompleteReadyToStartBattleField, NotifyCompleteReadyToStartBattleFieldEvent, OnNotifyCompleteReadyToStartBattleField) \
    M(CPData_NotifyDestroySupplyBox, _OnNotifyDestroySupplyBox, NotifyDestroySupplyBoxEvent, OnNotifyDestroySupplyBox) \
    M(CPData_NotifyEndingBattleFieldInfo, _OnNotifyEndingBattleFieldInfo, NotifyEndingBattleFieldInfoEvent, OnNotifyEndingBattleFieldInfo) \
    M(CPData_NotifyMoveCrown, _OnNotifyMoveCrown, NotifyMoveCrownEvent, OnNotifyMoveCrown) \
    M(CPData_NotifyWinningCrown, _OnNotifyWinningCrown, NotifyWinningCrownEvent, OnNotifyWinningCrown)

// Adds 11 messages to the 22 notices, 33 in all. The notices pass four names and the added ones
// three, so a macro given as M has to accept both, for example by ending its parameters in an
// ellipsis. Eight of the added handlers, such as _OnNotifyMoneyInfo, have the same name as a lobby
// handler; only the record type tells these overloads apart, while the event names differ by 4BS.
// Each line but the last needs its backslash, and a // comment inside the list would swallow all
// entries after it.
#define BATTLE_MESSAGES(M) BATTLE_NOTICES(M) \
    M(CPData_NotifyRejectInfo4BS, _OnNotifyRejectInfo, NotifyRejectInfo4BSEvent) \
    M(CPData_NotifyEndBattleFieldInfo, _OnNotifyEndBattleFieldInfo, NotifyEndBattleFieldInfoEvent) \
    M(CPData_OpenReserveWinChestAck, _OnOpenReserveWinChestAck, OpenReserveWinChestAckEvent) \
    M(CPData_NotifyChangeRankingRecordInfo4C, _OnNotifyChangeRankingRecordInfo, NotifyChangeRankingRecordInfoEvent) \
    M(CPData_CheckIAPAck4BS, _OnCheckIAPAck, CheckIAPAck4BSEvent) \
    M(CPData_BuyProductAck4BS, _OnBuyProductAck, BuyProductAck4BSEvent) \
    M(CPData_NotifyMoneyInfo4BS, _OnNotifyMoneyInfo, NotifyMoneyInfo4BSEvent) \
    M(CPData_NotifyGiftInfo4BS, _OnNotifyGiftInfo, NotifyGiftInfo4BSEvent) \
    M(CPData_RecvGiftAck4BS, _OnRecvGiftAck, RecvGiftAck4BSEvent) \
    M(CPData_NotifyEquipInfo4BS, _OnNotifyEquipInfo, NotifyEquipInfo4BSEvent) \
    M(CPData_NotifyPurchaseEvent4BS, _OnNotifyPurchaseEvent, NotifyPurchaseEvent4BSEvent)

// These two replies open the way to the next step: LoginAck brings the PID, the AccessKey and the
// addresses for measuring latency, MatchAck the room and the address of the battle server. They
// form a list of their own so that code which treats all plain messages alike can leave them out.
// Moving an entry to LOBBY_PLAIN_MESSAGES leaves LOBBY_MESSAGES with the same set, so code built
// on the full list shows no difference, but code built on the plain list gets one more message and
// would treat it like the rest.
#define LOBBY_LOGIN_MESSAGES(M) \
    M(CPData_LoginAck, _OnLoginAck, LoginAckEvent) \
    M(CPData_MatchAck, _OnMatchAck, MatchAckEvent)

// The remaining 56 of the 58 messages in LS2CProtocol. All three names are written out because
// they follow no strict pattern: the record NotifyRankingSeasonInfo4C goes with a handler without
// 4C, the event of NotifyPurchaseEvent gets no second Event, and PlayRouletteAckEvenet is spelled
// just so. Code that subscribes must use the names exactly as they stand here. The entries are not
// in the order of their ids, as RecvGiftAck (31005) comes before NotifyMoneyInfo (31003); the id
// comes from the base class of the record and not from the place in the list.
#define LOBBY_PLAIN_MESSAGES(M) \
    M(CPData_NotifyRejectInfo, _OnNotifyRejectInfo, NotifyRejectInfoEvent) \
    M(CPData_RecvGiftAck, _OnRecvGiftAck, RecvGiftAckEvent) \
    M(CPData_NotifyMoneyInfo, _OnNotifyMoneyInfo, NotifyMoneyInfoEvent) \
    M(CPData_AttachEquipAck, _OnAttachEquipAck, AttachEquipAckEvent) \
    M(CPData_LevelUpEquipAck, _OnLevelUpEquipAck, LevelUpEquipAckEvent) \
    M(CPData_NotifyEquipInfo, _OnNotifyEquipInfo, NotifyEquipInfoEvent) \
    M(CPData_OpenChestAck, _OnOpenChestAck, OpenChestAckEvent) \
    M(CPData_NotifyRouletteInfo, _OnNotifyRouletteInfo, NotifyRouletteInfoEvent) \
    M(CPData_PlayRouletteAck, _OnPlayRouletteAck, PlayRouletteAckEvenet) \
    M(CPData_NotifyFreeChestInfo, _OnNotifyFreeChestInfo, NotifyFreeChestInfoEvent) \
    M(CPData_NotifyKillChestInfo, _OnNotifyKillChestInfo, NotifyKillChestInfoEvent) \
    M(CPData_NotifyWinChestInfo, _OnNotifyWinChestInfo, NotifyWinChestInfoEvent) \
    M(CPData_NotifyArenaRecordInfo, _OnNotifyArenaRecordInfo, NotifyArenaRecordInfoEvent) \
    M(CPData_CheckIAPAck, _OnCheckIAPAck, CheckIAPAckEvent) \
    M(CPData_BuyProductAck, _OnBuyProductAck, BuyProductAckEvent) \
    M(CPData_DailyOfferAck, _OnDailyOfferAck, DailyOfferAckEvent) \
    M(CPData_BuyEquipAck, _OnBuyEquipAck, BuyEquipAckEvent) \
    M(CPData_BuyWeaponAck, _OnBuyWeaponAck, BuyWeaponAckEvent) \
    M(CPData_NotifySocialFriendInfo, _OnNotifySocialFriendInfo, NotifySocialFriendInfoEvent) \
    M(CPData_NotifySocialGiftInfo, _OnNotifySocialGiftInfo, NotifySocialGiftInfoEvent) \
    M(CPData_NotifySocialRewardHistoryInfo, _OnNotifySocialRewardHistoryInfo, NotifySocialRewardHistoryInfoEvent) \
    M(CPData_SearchInterlockedFacebookPlayerAck, _OnSearchInterlockedFacebookPlayerAck, SearchInterlockedFacebookPlayerAckEvent) \
    M(CPData_InterlockFacebookAck, _OnInterlockFacebookAck, InterlockFacebookAckEvent) \
    M(CPData_RecvAndSendSocialGiftAck, _OnRecvAndSendSocialGiftAck, RecvAndSendSocialGiftAckEvent) \
    M(CPData_SendSocialGiftAck, _OnSendSocialGiftAck, SendSocialGiftAckEvent) \
    M(CPData_FacebookLikeRewardAck, _OnFacebookLikeRewardAck, FacebookLikeRewardAckEvent) \
    M(CPData_NotifyMatchPlayerList, _OnNotifyMatchPlayerList, NotifyMatchPlayerListEvent) \
    M(CPData_NotifyMatchPlayerJoin, _OnNotifyMatchPlayerJoin, NotifyMatchPlayerJoinEvent) \
    M(CPData_NotifyMatchPlayerLeave, _OnNotifyMatchPlayerLeave, NotifyMatchPlayerLeaveEvent) \
    M(CPData_NotifyRankingSeasonInfo4C, _OnNotifyRankingSeasonInfo, NotifyRankingSeasonInfoEvent) \
    M(CPData_NotifyPrevRankingSeasonResultInfo, _OnNotifyPrevRankingSeasonResultInfo, NotifyPrevRankingSeasonResultInfoEvent) \
    M(CPData_SearchRankingRecordAck, _OnSearchRankingRecordAck, SearchRankingRecordAckEvent) \
    M(CPData_NotifyDailyMissionInfo, _OnNotifyDailyMissionInfo, NotifyDailyMissionInfoEvent) \
    M(CPData_CollectMissionRewardAck, _OnCollectMissionRewardAck, CollectMissionRewardAckEvent) \
    M(CPData_RenewMissionAck, _OnRenewMissionAck, RenewMissionAckEvent) \
    M(CPData_NotifyGiftInfo, _OnNotifyGiftInfo, NotifyGiftInfoEvent) \
    M(CPData_AnotherPlayerProfileAck, _OnAnotherPlayerProfileAck, AnotherPlayerProfileAckEvent) \
    M(CPData_UpdatePrivacyPolicyAck, _OnUpdatePrivacyPolicyAck, UpdatePrivacyPolicyAckEvent) \
    M(CPData_UpdateTargetedAdAck, _OnUpdateTargetedAdAck, UpdateTargetedAdAckEvent) \
    M(CPData_UpdatePrivacyInfoAck, _OnUpdatePrivacyInfoAck, UpdatePrivacyInfoAckEvent) \
    M(CPData_NotifyPrivacyPolicyInfo, _OnNotifyPrivacyPolicyInfo, NotifyPrivacyPolicyInfoEvent) \
    M(CPData_ReduceOpenWinChestTimeAck, _OnReduceOpenWinChestTimeAck, ReduceOpenWinChestTimeAckEvent) \
    M(CPData_UpdateConfigAck, _OnUpdateConfigAck, UpdateConfigAckEvent) \
    M(CPData_NotifyConfigInfo, _OnNotifyConfigInfo, NotifyConfigInfoEvent) \
    M(CPData_RewardAdAck, _OnRewardAdAck, RewardAdAckEvent) \
    M(CPData_NonPurchaseAck, _OnNonPurchaseAck, NonPurchaseAckEvent) \
    M(CPData_NotifyUnlockOfferInfo, _OnNotifyUnlockOfferInfo, NotifyUnlockOfferInfoEvent) \
    M(CPData_UnlockWinChestAck, _OnUnlockWinChestAck, UnlockWinChestAckEvent) \
    M(CPData_RewardVideoAdsAck, _OnRewardVideoAdsAck, RewardVideoAdsAckEvent) \
    M(CPData_NotifyVideoAdsInfo, _OnNotifyVideoAdsInfo, NotifyVideoAdsInfoEvent) \
    M(CPData_NotifyPuInfo, _OnNotifyPuInfo, NotifyPuInfoEvent) \
    M(CPData_NotifyPurchaseEvent, _OnNotifyPurchaseEvent, NotifyPurchaseEvent) \
    M(CPData_NotifyTrophyCollectInfo, _OnNotifyTrophyCollectEvent, NotifyTrophyCollectEvent) \
    M(CPData_NotifyTrophyCollectRewardInfo, _OnNotifyTrophyCollectRewardEvent, NotifyTrophyCollectRewardEvent) \
    M(CPData_RewardTrophyCollectAck, _OnRewardTrophyCollectAckEvent, RewardTrophyCollectAckEvent) \
    M(CPData_NotifyMatchInfo, _OnNotifyMatchInfo, NotifyMatchInfoEvent)

// Passes the name M on to both lists, which works because a function-like macro is not expanded
// until a parenthesis follows its name. LOBBY_MESSAGES(X) thus becomes X(CPData_LoginAck,
// _OnLoginAck, LoginAckEvent), then X for MatchAck, then X for the 56 plain messages. Nothing is
// put between the entries, so X must bring its own semicolon or comma. A new lobby message goes
// into exactly one of the two lists: in both, X would run twice for it and could declare the same
// name twice; in neither, code generated from the lists would not know it.
#define LOBBY_MESSAGES(M) LOBBY_LOGIN_MESSAGES(M) LOBBY_PLAIN_MESSAGES(M)
// clang-format on
